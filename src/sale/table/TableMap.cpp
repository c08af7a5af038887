/*
 * Goes once over the keys of a page and draws on top of them: a stock badge on items, a mark on
 * the key of the given waiter, and the state of each table. The states are looked up anew at each
 * call; only the settings of the picture sets are kept. For a table the picture comes first, since
 * its corner is where the marks are placed. Drawing may also switch keys off, so the page is
 * changed for the caller.
 */
#include "sale/table/TableMap.h"

#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/items/PluCursor.h"
#include "data/records/Reservations.h"
#include "data/records/TrackSetups.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "sale/table/TablePictures.h"
#include "sale/table/TableState.h"
#include "zones/Theme.h"

#include <map>

namespace {

enum KeyType : uint8_t { TableKey = 1, WaiterKey = 3 };
constexpr Colour Black = 0, White = 0xFFFFFF;

struct [[gnu::packed]] TableSetSettings { // "TblSetting.bin" of a set of table pictures
    uint8_t ShowsCourses;
    uint8_t Unnamed1[125];
    uint16_t Crc;
};
// The file is read straight into this record: 1 + 125 + 2 bytes, without padding.
static_assert(sizeof(TableSetSettings) == 128 && alignof(TableSetSettings) == 1);

// Each set is read once and then kept until the program ends, so a changed file shows only after a
// restart. A new entry starts as zeroes, which means no courses, and a file that failed to load is
// not tried again.
bool ShowsCourses(uint8_t set) {
    static std::map<uint8_t, TableSetSettings> known;
    const auto [settings, isNew] = known.try_emplace(set);
    if (isNew) Record_Load(Path("|t\\|3#\\TblSetting.bin", {TableSets_Folder(), set}), settings->second);
    return settings->second.ShowsCourses == 1;
}

// One table of the map.
class TableOnMap {
public:
    // The top byte of the key's value is the set of pictures, the next one the kind of table:
    // 0x02010000 gives set 2, kind 1. The key's right and lower edges lie outside it, those of Box
    // inside: a key from 100 to 180 has a box from 100 to 179.
    TableOnMap(const KeypadKey& key, uint16_t pictures, const TableState& state)
        : Key(key), Set(static_cast<uint8_t>(key.Value >> 24)), Kind(static_cast<uint8_t>(key.Value >> 16)),
          Pictures(pictures), State(state), Box{key.Place.X0, key.Place.Y0, key.Place.X1 - 1, key.Place.Y1 - 1} {}
    void Draw();

private:
    Path OfSet(const Stringx& name) const { return TableSet_Picture(Set, name); }
    Path StatePicture() const;
    void DrawMark(const Stringx& name) const {
        App.DrawImageTransparent(0, CImage(OfSet(name), PictureKey::White), Corner.X, Corner.Y);
    }
    void Write(const Rect& box, const Stringx& text, const TextStyle& style) const {
        DrawInBox(0, box, text.View(), style, Breaks::Never);
    }
    void DrawCovers() const;
    void DrawGuest() const;
    void DrawCourses() const;

    // Key and State are only referred to, so both must outlive this object.
    const KeypadKey& Key;
    const uint8_t Set, Kind;
    const uint16_t Pictures; // number of the folder with the other kinds' pictures
    const TableState& State;
    const Rect Box;
    // Set by Draw from the size of the picture; DrawMark and DrawCourses rely on it.
    Point Corner;
};

Path TableOnMap::StatePicture() const {
    // A locked table has pictures of its own: BUSY becomes LOCKBUSY.
    const Stringx name((State.IsLocked ? "LOCK" : "") + std::string(State.Picture.View()));
    // Tables of kind 0 use their set; other kinds have pictures in the page's layer folder, except
    // for a reservation, which comes from the set for all.
    if (Kind == 0 || State.Picture == "Reserved") return OfSet(name);
    return Path("|s\\|3#\\|3#_|i_|t.bmp", {DataFolder(DataFolders::Layer), Pictures, Pictures, Kind, name});
}

void TableOnMap::Draw() {
    const CImage picture(StatePicture(), PictureKey::White);
    // Centred on the key: a picture of 60 on a key of 100 starts 20 in. One that is larger than
    // the key starts at its edge, not before it.
    Corner = {Key.Place.X0 + std::max(Key.Place.X1 - Key.Place.X0 - picture.Width(), 0) / 2,
              Key.Place.Y0 + std::max(Key.Place.Y1 - Key.Place.Y0 - picture.Height(), 0) / 2};
    App.DrawImageTransparent(0, picture, Corner.X, Corner.Y);
    if (State.IsLate) DrawMark("Danger");
    DrawCovers();
    if (State.Group) Table_DrawGroupNumbers(Box, Key.LowValue(), State.Group);
    DrawGuest();
    if (ShowsCourses(Set)) DrawCourses();
}

void TableOnMap::DrawCovers() const {
    if (State.Covers == 0 || !TrackSetup_Of(Kind).Record.ShowCovers) return;
    DrawMark("Cover");
    Write({Box.X0, Box.Y0 + 10, Box.X1, Box.Y1}, Stringx("|i", {State.Covers}),
          {{Face::Impact, 14}, Black, NoColour, 'C', 'T'});
}

void TableOnMap::DrawGuest() const {
    constexpr int height = 18, numberPlate = 36, headNumber = 28, margin = 3, largest = 14;
    if (State.Guest.IsEmpty()) return;
    const int table = Key.Place.X1 - Key.Place.X0, y = Key.Place.Y1 - height;
    // Leaves the table's number in sight. A key of 90 gives min(60, 54) = 54; in a group the
    // head's number stands in the middle, so the name gets (90 - 28) / 2 = 31.
    const int width = State.Group ? (table - headNumber) / 2 : std::min(2 * table / 3, table - numberPlate);
    const Rect plate{Box.X0, y, Box.X0 + width - 1, y + height - 1};
    App.FillRect(0, plate, Theme::TableSeated); // as that of the number
    const int size = FitSize(State.Guest.View(), Face::ArialNarrow, 400, width - 2 * margin, height, largest);
    Write({plate.X0 + margin, plate.Y0, plate.X1, plate.Y1}, State.Guest,
          {{Face::ArialNarrow, std::max(size, 10)}, Theme::Inkt, NoColour, 'L', 'C'});
}

void TableOnMap::DrawCourses() const {
    constexpr int most = 6, step = 14;
    // The largest of the three counts, six at most. With 1 ended, 2 sent and 4 in all there is one
    // RoundEnd, one RoundGo and two RoundOff, each 14 below the last. Without courses nothing is
    // drawn.
    const int count = std::min<int>(std::max({State.CoursesEnded, State.CoursesSent, State.Courses}), most);
    for (int i = 0; State.Courses && i < count; i++) {
        const char* mark = i < State.CoursesEnded ? "RoundEnd" : i < State.CoursesSent ? "RoundGo" : "RoundOff";
        const CImage picture(Path("|t\\|s.bmp", {TableSets_Folder(), mark}), PictureKey::White);
        App.DrawImageTransparent(0, picture, Corner.X, Corner.Y + i * step);
    }
}

// How many are left of an item that runs short. Nothing more can be sold of one that is locked by its stock.
void DrawStock(KeypadKey& key, const CImage& badge) {
    const StockEntry stock = StockControl_GetLevel(key.LowValue());
    // A key that is already off is left alone, so it isn't shaded a second time. An entry with
    // item 0 is no stock entry.
    if (!key.On || stock.Item == 0 || !stock.IsLow()) return;
    CPluCursor item;
    // The item is read only when nothing is left, and one without a stock lock can still be sold
    // below zero.
    if (stock.Available <= 0 && item.Read(stock.Item) && item.Record.StockLock) {
        App.ShadeArea(0, key.Place, true, 0);
        key.On = 0;
    }
    const int x = key.Place.X1 - badge.Width(), y = key.Place.Y0;
    App.DrawImageTransparent(0, badge, x, y);
    DrawInBox(0, {x, y, x + badge.Width() - 1, y + badge.Height() - 1}, Stringx(+stock.Available).View(),
              {{Face::Impact, 16}, White, NoColour, 'C', 'C'}, Breaks::Never);
}

void DrawWaiterMark(const KeypadKey& key, uint16_t pictures, uint16_t waiter) {
    const Path mark("|s\\|3#\\|3#_|3#_Waiter.bmp", {DataFolder(DataFolders::Layer), pictures, pictures, waiter});
    App.DrawImage(0, CImage(mark), key.Place.X0, key.Place.Y0);
}

} // namespace

void TableMap_DrawPage(KeypadLayoutRecord& page, uint16_t waiter) {
    const CImage badge(DataFolder(DataFolders::Icons) + "\\StockIcon.bmp", PictureKey::Corner);
    std::optional<DayBook> today; // one look at the folder for all tables
    for (size_t i = 0; i < page.All().size(); i++) {
        KeypadKey& key = page.Keys[i];
        if (key.Kind == Command::Item && key.LowValue() != 0) DrawStock(key, badge);
        if (key.Type == WaiterKey && waiter != 0 && key.LowValue() == waiter)
            DrawWaiterMark(key, page.PictureNo, waiter);
        if (key.Type != TableKey || key.Kind != Command::Track || key.LowValue() == 0) continue;
        // Read at the first table key, so a page without tables never asks for the reservations.
        if (!today) today = DayBook::Expected();
        const TableState state = TableState_Of({static_cast<uint8_t>(key.Value >> 16), key.LowValue()}, *today);
        // No picture means neither a bill nor a guest who is due: the key stays as the page drew
        // it.
        if (!state.Picture.IsEmpty()) TableOnMap(key, page.PictureNo, state).Draw();
    }
}
