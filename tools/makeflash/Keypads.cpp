/*
 * Reads each page source in the keypads folder, completes its keys and tables, and registers the
 * files made from it: a binary record of the layout and pictures in up to three folders. The work
 * is put into callbacks that run when the disk is written. They share one page, which is no longer
 * changed by then, so the places in the record and those in the pictures agree. They also hold the
 * sources by reference, so these must live until the disk has been written.
 */
#include "Tables.h"

#include "core/Checksum.h"
#include "data/keys/KeypadLayout.h"

#include <algorithm>
#include <memory>

// The usual icon and caption of a command, where the key has none of its own.
static void AddUsualLook(Page& page, const Names& names) {
    for (Element& key : page.Elements) {
        const Statement* command = key.Kind == "key" ? names.Command(key.Get("command")) : nullptr;
        // An icon or a text of its own keeps the key as it is: a key with only an icon doesn't get
        // the command's usual caption as well.
        if (!command || key.Find("icon") || key.Find("text")) continue;
        key.Settings.insert(key.Settings.end(), command->Settings.begin(), command->Settings.end());
    }
}

// Builds the record of one page. It keeps only references, so the page and the sources must
// outlive it; Make_Keypads uses it as a temporary inside the callback that owns a share of the
// page.
class KeypadMaker {
public:
    KeypadMaker(const Page& page, const Sources& from) : Source(page), From(from) {}

    Buffer Record() {
        KeypadLayoutRecord pad{};
        const Statement& head = Source.Head;
        const std::string name = Source.Name();
        // One byte of the field is kept back for the closing zero, so a longer name is cut.
        std::copy_n(name.begin(), std::min(name.size(), sizeof pad.Name - 1), pad.Name);
        pad.PageNo = static_cast<uint16_t>(From.Numbers.Page(name));
        pad.Kind = static_cast<PageKind>(Number("kind"));
        pad.GroupNo = Number("room");
        pad.WaiterMenus = static_cast<uint8_t>(Number("menus"));
        pad.Menu = pad.Kind == PageKind::Rooms ? 1 : 0; // the first kind of track
        pad.PictureWidth = static_cast<uint16_t>(Source.Area.Width());
        pad.PictureHeight = static_cast<uint16_t>(Source.Area.Height());
        // "base" names the page whose picture is taken. Without it a room uses its own picture,
        // and a page of another kind that of "Sale".
        pad.PictureNo =
            static_cast<uint16_t>(From.Numbers.Page(head.Get("base", pad.Kind == PageKind::Rooms ? name : "Sale")));
        pad.KeyTextColour = Ink("white");
        pad.VisibleRect = Area("slots");
        PutOrderView(pad);
        PutEntryFields(pad);
        PutKeys(pad);
        // These settings in the head name elements. The record stores their index in Keys instead,
        // or NoKey where the head doesn't have the setting.
        pad.BarBackKey = KeyCalled("back-groups");
        pad.BarNextKey = KeyCalled("next-groups");
        pad.BackKeyIndex = KeyCalled("back");
        pad.NextKeyIndex = KeyCalled("next");
        if (head.Find("entries")) { // keys that the till fills while the page is shown
            pad.FirstGroupKey = KeyCalled("entries");
            pad.GroupKeyCount = Number("entry-keys");
            pad.DocumentKeyCount = static_cast<uint8_t>(Number("document-keys"));
        }
        // Must stay behind the last change to the record, since the sum covers all bytes before
        // Crc. It also counts on Crc being the last field: a field added behind it would shift
        // what is left out.
        pad.Crc = Crc16(BytesOf(pad).first(sizeof pad - sizeof pad.Crc));
        const Bytes bytes = BytesOf(pad);
        return {bytes.begin(), bytes.end()};
    }

private:
    // The value is cut to 16 bits here, and to 8 by callers that fill a byte, so a setting has to
    // stay within the range of its field.
    uint16_t Number(const char* setting, int otherwise = 0) const {
        return static_cast<uint16_t>(From.Numbers.Number(Source.Head, setting, otherwise));
    }
    Colour Ink(const char* name) const { return From.Paint.Look.ColourOf(Source.Head.At, name); }

    // An empty setting is allowed and gives the default rectangle. A text that can't be read, or
    // that has a corner but no size, is complained about.
    KeyRect Area(const char* setting) const {
        const std::string text = Source.Head.Get(setting);
        const auto places = text.empty() ? std::nullopt : Places_In(text);
        if (!text.empty() && (!places || !places->HaveSize)) Complain(Source.Head.At, text + " is no area");
        return places && places->HaveSize ? RectOf(places->All[0]) : KeyRect{};
    }
    // X1 and Y1 are the last column and row inside the area, not the first ones outside it, as
    // PutTables reckons them too.
    static KeyRect RectOf(const Rect& area) {
        return {static_cast<uint16_t>(area.X0), static_cast<uint16_t>(area.Y0), static_cast<uint16_t>(area.X1),
                static_cast<uint16_t>(area.Y1)};
    }
    Point Corner(const char* setting, const char* otherwise) const {
        const auto places = Places_In(Source.Head.Get(setting, otherwise));
        if (!places) Complain(Source.Head.At, std::string(setting) + " is no place");
        return places ? Point{places->All[0].X0, places->All[0].Y0} : Point{};
    }

    void PutOrderView(KeypadLayoutRecord& pad) const {
        const Point list = Corner("list", "10,35");
        pad.OriginX = static_cast<uint16_t>(list.X);
        pad.OriginY = static_cast<uint16_t>(list.Y);
        pad.VisibleRows = Number("rows", 11);
        pad.RowHeight = Number("row-height", 28);
        pad.OrderViewColours[0] = Ink("night");
        pad.OrderViewColours[1] = Ink("row-second");
    }

    void PutEntryFields(KeypadLayoutRecord& pad) const {
        const Point field = Corner("field", "18,434");
        // Both pairs of fields get the same corner, so one "field" setting moves them together.
        pad.FieldX = pad.PayFieldX = static_cast<uint16_t>(field.X);
        pad.FieldY = pad.PayFieldY = static_cast<uint16_t>(field.Y);
        pad.FieldLength = static_cast<uint8_t>(Number("field-length", 13));
        pad.FieldSize = static_cast<uint8_t>(Number("field-size", 25));
        pad.FieldBackColour = Ink("night");
        pad.FieldTextColour = Ink("white");
    }

    // Only named elements become keys, in the order of the page. KeyCalled counts in the same way,
    // so a change to what is skipped here has to be made there too.
    void PutKeys(KeypadLayoutRecord& pad) const {
        for (const Element& element : Source.Elements) {
            if (element.Name.empty()) continue;
            // Checked before the key is stored, so that KeyCount never indexes behind the end of
            // Keys.
            if (pad.KeyCount == KeypadLayoutRecord::MostKeys) return Complain(element.At, "is one key too many");
            PutKey(pad.Keys[pad.KeyCount++], element);
        }
    }

    // A slot is filled by the till; a turn key is switched on while there is a page to turn to; the rest is fixed.
    void PutKey(KeypadKey& key, const Element& element) const {
        // An element of another kind starts switched on only if it has a command. A waiter's slot
        // without one starts with On, Reserved and Hidden all off.
        const bool isFixed = element.Kind == "key" || element.Kind == "touch";
        key.On = isFixed || element.Find("command");
        key.Reserved = key.Hidden = isFixed;
        key.Place = RectOf(element.Place);
        key.Kind = static_cast<Command>(From.Numbers.Number(element, "command"));
        // "page" wins where an element has both settings.
        const char* value = element.Find("page") ? "page" : "value";
        key.Value = static_cast<uint32_t>(From.Numbers.Number(element, value));
        // Comes after the general settings because it replaces the Kind that was read from
        // "command"; Value stays as read.
        if (element.Kind == "waiter") {
            constexpr uint8_t namesOne = 3;
            key.Type = namesOne;
            key.Kind = Command::Operator;
        }
        if (element.Kind == "table") {
            key.On = key.Reserved = 1;
            key.Param = 0xFFFF;
            key.Type = 1;
            key.Kind = Command::Track;
            const int number = From.Numbers.Number(element, "number"), set = From.Numbers.Number(element, "set");
            // The set goes into the top byte and the number into the lower three: table 12 of set
            // 2 becomes 0x0200000C. A number must therefore stay below 2 to the 24th, or it would
            // change the set.
            key.Value = static_cast<uint32_t>(number | set << 24);
        }
    }

    // Finds the index that PutKeys gives to the key named by the setting. If two elements share
    // the name, the first one counts.
    uint8_t KeyCalled(const char* setting) const {
        const std::string* name = Source.Head.Find(setting);
        if (!name) return KeypadLayoutRecord::NoKey;
        uint8_t index = 0;
        for (const Element& element : Source.Elements) {
            if (element.Name == *name) return index;
            // Nameless elements get no key and so don't count: after a nameless card, a key "a"
            // and a nameless line, "back" has index 1.
            index += !element.Name.empty();
        }
        Complain(Source.Head.At, "no key is called " + *name);
        return KeypadLayoutRecord::NoKey;
    }

    const Page& Source;
    const Sources& From;
};

// A table is as large as its picture, which the page shows as free.
static void PutTables(Page& page, const Sources& from) {
    const auto sets = Source_Read(from.Flash / "tables.txt");
    for (Element& element : page.Elements) {
        if (element.Kind != "table") continue;
        const auto set = static_cast<size_t>(from.Numbers.Number(element, "set"));
        // A negative number turns into a huge one in the cast to size_t, so this one comparison
        // rejects it as well.
        if (set >= sets.size()) return Complain(element.At, "there is no such set of tables");
        const Point size = SizeIn(sets[set]);
        // The last column belongs to the table: one that is 74 wide and starts at 100 ends at 173.
        element.Place.X1 = element.Place.X0 + size.X - 1;
        element.Place.Y1 = element.Place.Y0 + size.Y - 1;
    }
}

// Paints the page and then lays each table on it as a picture of its own. PutTables must have gone
// over the page before, because it checks the set numbers that serve as index here.
static Buffer PagePicture(const Page& page, const Sources& from) {
    Canvas canvas = Page_Paint(page, from.Paint);
    const auto sets = Source_Read(from.Flash / "tables.txt");
    for (const Element& element : page.Elements) {
        if (element.Kind != "table") continue;
        const Statement& set = sets[static_cast<size_t>(from.Numbers.Number(element, "set"))];
        canvas.Put(Table_Free(set, element.Get("number"), from.Paint), element.Place.X0, element.Place.Y0);
    }
    return canvas.Opaque(0);
}

// The till puts a waiter's photo and name on each key, and an arrow where there is a page to turn to.
static void AddWaiterKeys(const std::shared_ptr<Page>& page, const std::string& start, const Sources& from,
                          FlashDisk& disk) {
    const std::string text = SourceText(*page);
    // The capture copies the shared pointer, which keeps the page alive until the callback runs,
    // long after the loop in Make_Keypads has gone on to the next page.
    disk.Add(start + "WaiterKey.bin", text, [=] {
        KeyGeometry places{};
        places.Caption = AreaIn(page->Head, "caption");
        places.Photo = AreaIn(page->Head, "photo");
        Buffer file;
        Append(file, places);
        return file;
    });
    for (const auto& [file, turn] : {std::pair("LFreccia.bmp", "back"), {"RFreccia.bmp", "next"}}) {
        disk.Add(start + file, text, [=, &from] {
            // Looks up the same two settings that Record stores as BackKeyIndex and NextKeyIndex,
            // so each arrow has the size of the key it belongs to. The head of a page with waiters
            // has to name both keys.
            const auto arrow = std::ranges::find(page->Elements, page->Head.Get(turn), &Element::Name);
            const int width = arrow->Place.Width(), height = arrow->Place.Height();
            Canvas canvas(width, height);
            // The ground of the page is filled in first because the key painted over it has
            // rounded corners, where this colour stays visible.
            canvas.Fill({0, 0, width - 1, height - 1}, from.Paint.Look.ColourOf(arrow->At, "page"));
            from.Paint.Key(canvas, {0, 0, width - 1, height - 1}, {.Face = "panel", .Icon = arrow->Get("icon")},
                           arrow->At);
            return canvas.Opaque(0);
        });
    }
}

void Make_Keypads(const Sources& from, FlashDisk& disk) {
    for (const auto& path : SourcesIn(from.Flash / "keypads")) {
        const auto page = std::make_shared<Page>(Page_Read(path, from.Flash / "parts"));
        // This and PutTables have to come before the callbacks are added: the record needs the
        // tables' final places, and the pictures the added icons and captions.
        AddUsualLook(*page, from.Numbers);
        PutTables(*page, from);
        const int number = from.Numbers.Page(page->Name());
        if (number < 0) Complain(page->Head.At, "pages.txt has no " + page->Name());
        const std::string name = ThreeDigits(number), text = SourceText(*page);
        disk.Add("Layer/" + name + "/" + name + "_Layer.bin", text,
                 [=, &from] { return KeypadMaker(*page, from).Record(); });

        // An owner's own page or room keeps its picture as it keeps its keys.
        const bool isOwners = disk.IsPaintedByTill("Menu/" + name + "_Layer.bmp");
        // Page_Paint alone gives the room without the free tables that PagePicture lays on top.
        if (!isOwners && std::ranges::count(page->Elements, "table", &Element::Kind)) // stays when its tables are moved
            disk.Add("Menu/" + name + "_RoomBkg.bmp", text,
                     [=, &from] { return Page_Paint(*page, from.Paint).Opaque(0); });

        // The till takes the picture of a page from three folders: as a template, as the ground on which it draws a
        // page beforehand, and as the ground under keys that it draws live.
        const bool isModel = std::ranges::count(page->Elements, "waiter", &Element::Kind);
        if (isModel) AddWaiterKeys(page, "Layer/" + name + "/" + name + "_", from, disk);
        for (const std::string& folder : {"Layer/" + name, std::string("Menu"), std::string("Menu/DOZIVUZ")}) {
            // Both Menu folders are skipped, so such a page gets only the picture next to its
            // record. Another page 123 gets Layer/123/123_Layer.bmp, Menu/123_Layer.bmp and
            // Menu/DOZIVUZ/123_Layer.bmp.
            if ((isModel || isOwners) && folder.starts_with("Menu")) continue;
            disk.Add(folder + "/" + name + "_Layer.bmp", text, [=, &from] { return PagePicture(*page, from); });
        }
    }
}
