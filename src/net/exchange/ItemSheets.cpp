/*
 * Stores lines of departments, items, combo menus and menus in the item table, and writes both
 * kinds of composition out again as text. Each line has a mask of what it gives; the rest comes
 * from the stored record or, for a new item, from the first item of its department. Departments
 * must be stored before Depts_TakeItemsAlong compares them with their former records, items before
 * the compositions that name them, and lists before Items_NoteListKinds.
 */
#include "net/exchange/ItemSheets.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "data/items/Composition.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemChanges.h"
#include "data/items/ItemFields.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "gui/draw/PictureWriter.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/keys/KeyStyle.h"
#include "net/exchange/Sheets.h"

#include <set>

namespace {

// Its own number, else the one that it was found under, else a free one. 0: the table is full.
uint16_t PlaceOfLine(const BoundLine& line, uint16_t found, uint16_t& from) {
    // A line that appends uses its number only as the start of the search. With 500 on the line
    // and 500 to 502 taken, it goes to 503, and the next search begins at 504.
    if (line.Appends && line.Number) from = line.Number;
    uint16_t n = line.Number && !line.Appends ? line.Number : found;
    if (CPluCursor free; n == 0 && free.FindFree(from)) n = free.Number;
    if (n) from = n + 1;
    return n;
}

void TakeLinks(PluRecord& record, const PluRecord& from) {
    std::ranges::copy(from.Links, record.Links);
    std::ranges::copy(from.LinkBytes, record.LinkBytes);
}

// The first item of the department is the model for what the line leaves open. The line is laid
// over it last, so the resets below give way to what the line says.
PluRecord NewItemOfLine(const BoundLine& line) {
    CPluCursor first, model;
    if (!first.Read(Dept_FirstItemOf(Line_Record<PluRecord>(line)))) {
        auto plain = Line_Record<PluRecord>(line); // with the profile's defaults, or it had no key
        plain.PrinterMask = 1;                     // and no cook would hear of it
        Dept_TakeVat(plain);
        return Line_Record(line, plain);
    }
    model.CopyAsNew(first);
    // The links of other types are places in the slot map, which would be wrong in a record that
    // becomes an Item.
    if (first.Record.Type == PluType::Item) TakeLinks(model.Record, first.Record);
    model.Record.Type = PluType::Item;
    model.Record.Disabled = model.Record.StockLock = 0; // or nobody could sell it
    model.Record.Favorite = 0;                          // a star is given to one item
    return Line_Record(line, model.Record);
}

// Another item's prices and rates at the tables don't belong beside this one's at the counter. What is taken away may
// have a rate of its own, which stays.
void FollowFirstPrice(PluRecord& item, const BoundLine& line, const PluRecord& before) {
    // The mask is read as if it were a record: a field that isn't zero in it is given by the line,
    // even if its value there is 0.
    PluRecord given;
    std::ranges::copy(line.Mask, RoomOf(given).begin());
    const bool newPrice = given.Prices[0] != 0 && !ItemFields_HasPrice(before), newTax = given.TaxIndex(0) != 0;
    if (newTax && !given.TaxFree && !before.TaxFree) item.TaxFree = 0; // though its department bears no VAT
    for (int level = 1; level < PriceLevels; level++) {
        // Only an item that had no price passes its first one on to the other levels; a later
        // change of Prices[0] leaves them alone.
        if (newPrice && level != SupplementLevel && given.Prices[level] == 0) item.Prices[level] = item.Prices[0];
        // A level that shared the rate of level 0 goes on sharing it. Stored rates 1, 1, 2 and a
        // line that gives only 3 for level 0 make 3, 3, 2.
        const bool wasEqual = before.TaxIndex(level) == before.TaxIndex(0);
        if (newTax && wasEqual && given.TaxIndex(level) == 0) item.SetTaxIndex(level, item.TaxIndex(0));
    }
}

// The size is that of the photo area in the first key style of the item's group, so the item must
// be stored with its group before its picture is fitted.
Point Item_KeyPictureSize(uint16_t item) {
    CPluCursor cursor;
    CGroupCursor group;
    KeyStyle style;
    if (cursor.Read(item) && group.Read(cursor.Record.GroupIndex)) style.Take(group.Record.KeyStyles[0], 0, false);
    const KeyArea photo = style.Places ? style.Places->Photo : KeyArea{};
    return {photo.X1 - photo.X0, photo.Y1 - photo.Y0};
}

// The name comes with the import, so one that leads out of the folder is passed over. The target's
// folder is made only once the picture has loaded.
void FitDeliveredPicture(const Path& folder, const Stringx& name, const Path& target, Point size) {
    if (!Path_StaysBelow(name.View())) return;
    const CImage picture(folder + "\\PLU\\" + name.View());
    if (picture && Folder_CreatePath(target.FolderPart()))
        Display_DrawImageFit(target, size.X, size.Y, picture, 0xFFFFFF);
}

// All lines of an owner make one composition, also one that somebody has added further down. An item of another type
// stays as it is, and so does one of which a part is unknown.
template<class L> void EachComposition(std::span<const BoundLine> lines, PluType type, auto ownerOf, auto addTo) {
    // The owners are gathered before anything is stored, since a later line may add to an earlier
    // one. Owners 12, 0, 15, 12 on four lines give three parts to 12 and one to 15.
    std::vector<std::pair<uint16_t, std::vector<L>>> owners;
    uint16_t owner = 0;
    for (const BoundLine& bound : lines) {
        const L line = Line_Record<L>(bound);
        if (ownerOf(line) != 0) owner = ownerOf(line); // else that of the line before
        auto known = std::ranges::find(owners, owner, [](const auto& one) { return one.first; });
        if (known == owners.end()) known = owners.insert(known, {owner, {}});
        known->second.push_back(line);
    }
    for (const auto& [n, parts] : owners) {
        CPluCursor cursor;
        if (!cursor.Read(n) || cursor.Record.Type != type) continue;
        // Storing only the known parts would replace the old composition with an incomplete one.
        if (std::ranges::any_of(parts, [](const L& part) { return part.Item == UnknownItem; })) continue;
        Composition composition;
        for (const L& part : parts) addTo(composition, part);
        Composition_Store(cursor, composition);
    }
}

// Two levels may have the same name: the guest chooses twice. Their places tell them apart.
class ComboLines {
public:
    explicit ComboLines(const SheetRecords& before) : Before(before) {}

    void Add(Composition& combo, const ComboPartLine& line) {
        // An empty composition means that the next combo begins. This relies on EachComposition
        // handing over all parts of one owner in a row; Places must stay as long as combo.Levels.
        if (combo.Levels.empty()) Places.clear();
        MenuLevel* level = LevelOf(combo, line);
        if (!level) return;
        level->Parts.push_back({line.Item});
        CPluCursor part;
        // If the supplement was 100, the sheet of items made it 150 and this line still says 100,
        // then 150 stays. If this line says 120, that is written to the item.
        const bool isNew = line.Supplement != 0 && line.Supplement != SupplementBefore(line.Item);
        if (!isNew || !part.Read(line.Item) || part.Record.Prices[SupplementLevel] == line.Supplement) return;
        part.Record.Prices[SupplementLevel] = line.Supplement;
        part.Write();
    }

private:
    MenuLevel* LevelOf(Composition& combo, const ComboPartLine& line) {
        const Stringx name = Text(line.Level);
        // A level without a place takes parts only while it is the last. Side, Drink, Side without
        // places become three levels; with places 1, 2, 1 they become two. The line that opens a
        // level sets its course and whether it is automatic.
        for (size_t n = combo.Levels.size(); n-- > 0;) {
            const bool fits = Places[n] == 0 || line.Place == 0 || line.Place == Places[n];
            const bool isLast = n + 1 == combo.Levels.size();
            if (fits && (isLast || Places[n] != 0) && combo.Levels[n].Name.IsSame(name.View())) return &combo.Levels[n];
        }
        if (combo.Levels.size() == ComboLevels) return nullptr;
        Places.push_back(line.Place);
        return &combo.Levels.emplace_back(
            MenuLevel{.Name = name, .Course = line.Course, .Automatic = line.IsAutomatic == 1});
    }

    // It stands on the sheet of items, too, and with each menu: the one that was changed there counts.
    int32_t SupplementBefore(uint16_t item) const {
        const auto stored = Before.find(item);
        if (stored == Before.end()) return 0;
        return reinterpret_cast<const PluRecord*>(stored->second.data())->Prices[SupplementLevel];
    }

    const SheetRecords& Before;
    std::vector<uint8_t> Places; // of the levels
};

void AddMenuPart(Composition& menu, const MenuPartLine& line) {
    menu.Levels.resize(1);
    menu.Levels[0].Parts.push_back({line.Item, line.Course});
}

// One line for each part that is still there
std::string CompositionLines(PluType type, auto lineOf) {
    std::string text;
    for (const auto& owner : Table<CPluCursor>()) {
        if (owner.Record.Type != type) continue;
        // Places count from 1, as 0 means no place when the lines are read back. A level counts
        // even if none of its items can be read.
        int place = 0;
        for (const MenuLevel& level : Composition_Read(owner).Levels) {
            place++;
            for (const Component& part : level.Parts)
                if (CPluCursor item; item.Read(part.Item))
                    text += lineOf(owner.Number, level, place, part, item).View();
        }
    }
    return text + "\n\n";
}

} // namespace

void Depts_Import(std::span<const BoundLine> lines, ImportLog& log) {
    constexpr uint16_t lastNumber = 1023, ownPlaces = 200;
    std::set<uint16_t> used;
    for (const auto& one : Table<PluRecord>())
        if (one.Record.Type == PluType::Department) used.insert(one.Record.DeptNumber);
    // Numbers on the lines are noted before any is given out, or a department could get one that a
    // line further down brings.
    for (const BoundLine& line : lines) used.insert(Line_Record<PluRecord>(line).DeptNumber);

    // The search begins at the last 200 places: at 4800 for a capacity of 5000.
    // Sheet_HighestNumber ends the items at 4799.
    auto from = static_cast<uint16_t>(std::max(Table_Capacity<PluRecord>() - ownPlaces, 1));
    uint16_t unused = 1;
    for (const BoundLine& line : lines) {
        const uint16_t n = PlaceOfLine(line, CDeptCursor::FindByName(Line_Record<PluRecord>(line)), from);
        CPluCursor cursor;
        const PluRecord stored = cursor.Read(n) ? cursor.Record : PluRecord{};
        cursor.Record = stored.Type == PluType::Department ? Line_Record(line, stored) : Line_Record<PluRecord>(line);
        cursor.Record.Type = PluType::Department;
        TakeLinks(cursor.Record, stored);
        if (cursor.Record.DeptNumber == 0) cursor.Record.DeptNumber = stored.DeptNumber;
        // Takes the lowest number that is neither stored nor on a line: with 1 and 2 in use it
        // gives 3, and the next search begins at 4. Once 1023 has been tried, the number stays 0.
        while (cursor.Record.DeptNumber == 0 && unused <= lastNumber)
            if (used.insert(unused++).second) cursor.Record.DeptNumber = (unused - 1) & lastNumber;
        if (n == 0) log.FullSheet = static_cast<int>(Sheet::Departments);
        if (n != 0 && cursor.Write(n)) log.Add(line.Label, static_cast<int>(Sheet::Departments), n);
    }
}

// To another group, unless the sheet of items names one of their own.
void Depts_TakeItemsAlong(const SheetRecords& before) {
    // An item counts as following its department if it still has the department's former group.
    // When that goes from 2 to 5, items in group 2 go along and one in group 3 stays. The new
    // group is read from the table.
    for (auto& item : Table<CPluCursor>()) {
        const auto former = before.find(item.Record.DeptIndex);
        CDeptCursor department;
        if (item.Record.Type == PluType::Department || former == before.end()) continue;
        const uint16_t group = reinterpret_cast<const PluRecord*>(former->second.data())->GroupIndex;
        if (item.Record.GroupIndex != group || !department.Read(item.Record.DeptIndex)) continue;
        if (department.Record.GroupIndex == group) continue;
        Dept_TakeAlong(department.Record, item);
        item.Write();
    }
}

uint16_t Items_ImportRow(const BoundLine& line, uint16_t& from) {
    const uint16_t n = PlaceOfLine(line, 0, from);
    if (n == 0) return 0;
    CPluCursor item;
    const bool isNew = !item.Read(n);
    if (isNew) {
        item.Record = {};
    } else if (Line_Record(line, item.Record).Type != item.Record.Type) {
        // The type is compared after merging, so a line that gives none changes nothing. Links of
        // the old type must go before TakeLinks below could carry them over.
        item.ClearLinks();
    }
    PluRecord next = isNew ? NewItemOfLine(line) : Line_Record(line, item.Record);
    FollowFirstPrice(next, line, item.Record);
    if (!Item_LinksNumbers(next.Type)) TakeLinks(next, item.Record);

    // Kept before the record is overwritten, as the item must still be removed from this
    // department.
    const uint16_t formerDepartment = item.Record.DeptIndex;
    item.Record = next;
    if (isNew || next.DeptIndex != formerDepartment) {
        if (CDeptCursor former; former.Read(formerDepartment)) former.RemoveItem(n);
        if (CDeptCursor().Read(next.DeptIndex)) Dept_PlaceItem(item, n, next);
    }
    return item.Write(n) ? n : 0;
}

void Items_NoteListKinds() {
    for (auto& item : Table<CPluCursor>()) {
        bool hasChanged = false;
        for (int link = 0; link < ItemLinks; link++) {
            CListCursor list;
            if (!list.Read(item.GetLink(link))) continue;
            const auto kind = static_cast<uint8_t>(list.Record.Kind);
            // The exchange stores the new kind and returns the old one, so only items with a
            // changed byte are written.
            hasChanged |= std::exchange(item.Record.LinkBytes[link], kind) != kind;
        }
        if (hasChanged) item.Write();
    }
}

void Item_ImportPictures(uint16_t item, const Path& folder, const Stringx& keyPicture, const Stringx& photo) {
    if (!keyPicture.IsEmpty()) {
        FitDeliveredPicture(folder, keyPicture[0] == '-' ? Stringx("|i.jpg", {item}) : keyPicture,
                            {"|t\\PLU|5#.bmp", {DataFolder(DataFolders::Items), item}}, Item_KeyPictureSize(item));
    }
    if (!photo.IsEmpty()) FitDeliveredPicture(folder, photo, ItemPhoto_File(item), ItemPhotoSize);
}

void Combos_Import(std::span<const BoundLine> lines, const SheetRecords& before) {
    const auto ownerOf = [](const ComboPartLine& line) -> uint16_t { return line.Combo; };
    ComboLines combos(before);
    const auto add = [&](Composition& combo, const ComboPartLine& line) { combos.Add(combo, line); };
    EachComposition<ComboPartLine>(lines, PluType::ComboMenu, ownerOf, add);
}

void Menus_Import(std::span<const BoundLine> lines) {
    const auto ownerOf = [](const MenuPartLine& line) -> uint16_t { return line.Menu; };
    EachComposition<MenuPartLine>(lines, PluType::Menu, ownerOf, AddMenuPart);
}

std::string Combos_Export() {
    return CompositionLines(
        PluType::ComboMenu, [](uint16_t combo, const MenuLevel& level, int place, Component, const CPluCursor& item) {
            // Semicolons separate the columns; one within the name would shift those behind it.
            Stringx name = level.Name;
            name.ReplaceChar(';', ' ');
            const std::string course = level.Course < NoLevelCourse ? std::to_string(level.Course) : "";
            return Stringx(";|i;|t;|i;|s;|i;|E;|i;\n", {combo, name, +level.Automatic, std::string_view(course),
                                                        item.Number, +item.Record.Prices[SupplementLevel], place});
        });
}

std::string Menus_Export() {
    return CompositionLines(PluType::Menu, [](uint16_t menu, const MenuLevel&, int, Component part, const CPluCursor&) {
        return Stringx(";|i;|i;|i;\n", {menu, part.Course, part.Item});
    });
}
