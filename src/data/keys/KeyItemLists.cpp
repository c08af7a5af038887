/*
 * Builds the two lists of items and departments that handhelds load, from the generated sales
 * pages and the item records. Pages are read first, as they give real places; then the records
 * fill in what has no key, combo menus add their parts, and records that stand in both lists are
 * dropped from one. The work is done in a local catalogue, keyed by record number, and sorted into
 * the shared KeyItems while its guard is held exclusively. The order of the steps matters, because
 * the first entry put for a record wins.
 */
#include "data/keys/KeyItemLists.h"

#include "core/store/SlotMap.h"
#include "data/items/PluCursor.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Groups.h"
#include "data/system/SystemData.h"

#include <map>
#include <set>
#include <tuple>

namespace {

// BehindDepartment is added to a page index, so real indexes have to stay below 100 to be told
// apart.
constexpr uint8_t NoPage = 255, BehindDepartment = 100;

class Catalogue {
public:
    void AddPages();
    void AddRecords();
    void AddParts();
    void DropDoubles();
    static std::vector<KeyItemEntry> Sorted(const std::map<uint16_t, KeyItemEntry>&);

    std::map<uint16_t, KeyItemEntry> Placed, Extra; // by record; the first place of one counts

private:
    void AddPage(const KeypadLayoutRecord&);
    void AddItemKey(const KeypadLayoutRecord&, KeyItemEntry);
    void AddItem(const CPluCursor&);
    void AddPartsOf(const CPluCursor& combo);
    uint8_t PagesOf(uint16_t group) const {
        const auto count = PageCounts.find(group);
        return count == PageCounts.end() ? 0 : count->second;
    }

    // Counts the pages that were read, also those without a usable key. AddItem depends on the
    // final counts, so AddPages has to be finished before it.
    std::map<uint16_t, uint8_t> PageCounts; // by group
};

// emplace leaves an entry that is already there as it is. The plus makes a copy of the number,
// because a field of a packed struct can't be bound to a reference.
void Put(std::map<uint16_t, KeyItemEntry>& list, const KeyItemEntry& entry) { list.emplace(+entry.Record, entry); }

uint8_t Behind(uint8_t page) { return static_cast<uint8_t>(page + BehindDepartment); }

void Catalogue::AddPages() {
    for (const KeypadSummary& page : Keypad_Summaries()) {
        // Favourites and pages of other menus than 0 are left out here; items found nowhere else
        // may still come in through AddRecords.
        if (page.Kind != PageKind::Sales || !page.IsGenerated || page.Group == FavouritesGroup || page.Menu != 0)
            continue;
        KeypadLayoutRecord layout;
        if (Keypad_Read(layout, page.Number)) AddPage(layout);
    }
}

void Catalogue::AddPage(const KeypadLayoutRecord& page) {
    // The summaries come by page number, so the index follows that order within the group: its
    // second page gets 2, whatever the page's place in a chain.
    const uint8_t index = ++PageCounts[page.GroupNo];
    for (const KeypadKey& key : page.Own()) {
        if (!key.On || key.Value == 0) continue;
        KeyItemEntry entry{0,
                           page.GroupNo,
                           index,
                           page.PageSeq,
                           static_cast<int16_t>(key.Place.X0),
                           static_cast<int16_t>(key.Place.Y0),
                           key.LowValue()};
        // The entry is passed by value, so the department and page index set in there don't change
        // the one used below.
        if (key.Kind == Command::Item) AddItemKey(page, entry);
        // An item key has its record in the low half of the value, a link to a department in the
        // high half.
        entry.Record = key.HighValue();
        if (key.Kind == Command::LinkPage && entry.Record != 0) Put(Placed, entry);
    }
}

// Places the item of a key. On a department's page it goes to Extra under that department, with a
// page index from 101 up, unless it has a place of its own. On a page of the group it goes to
// Placed and leaves Extra, whichever page came first.
void Catalogue::AddItemKey(const KeypadLayoutRecord& page, KeyItemEntry entry) {
    CPluCursor item;
    if (!item.Read(entry.Record) || item.Record.Disabled) return;
    if (page.DeptNo != 0) {
        entry.Group = page.DeptNo;
        entry.PageIndex = Behind(entry.PageIndex);
        if (!Placed.contains(item.Number)) Put(Extra, entry);
        return;
    }
    Put(Placed, entry);
    Extra.erase(item.Number);
    CPluCursor department;
    if (!department.Read(item.Record.DeptIndex)) return;
    entry.Record = department.Number;
    // The department gets the place of this item's key, unless an earlier key has given it one.
    if (!department.Record.NotOnHandhelds && department.Record.NoKitchenSplit) Put(Placed, entry);
}

// A department that all tills know stands for the items on its pages, which are there already.
bool IsOfPages(const PluRecord& record) { return record.Type == PluType::Department && record.DeptNumber != 0; }

void Catalogue::AddRecords() {
    for (const auto& record : Table<CPluCursor>()) {
        const PluType type = record.Record.Type;
        if (type <= PluType::ComboMenu && !record.Record.Disabled) AddItem(record);
        if ((type == PluType::Department || type == PluType::OptionalLevel) && !IsOfPages(record.Record))
            Put(Extra, {0, record.Record.GroupIndex, NoPage, 0, 0, 0, record.Number});
    }
}

// Decides where an item goes once the pages are known. One with a key normally keeps its place;
// one without goes to a page after the last of its group, behind its department, among the
// favourites, or into neither list. With 3 pages in the group the next page is 4 and behind the
// department is 103.
void Catalogue::AddItem(const CPluCursor& item) {
    CPluCursor owner;
    owner.Read(item.Record.DeptIndex);
    const PluRecord& department = owner.Record;
    const uint16_t n = item.Number, group = item.Record.GroupIndex;
    const bool isHidden = item.Record.NotOnHandhelds, isAlone = department.NotOnHandhelds;
    const KeyItemEntry onNextPage{0, group, static_cast<uint8_t>(PagesOf(group) + 1), 0, 0, 0, n};
    KeyItemEntry behind{0, item.Record.DeptIndex, Behind(PagesOf(group)), 0, 0, 0, n};

    if (const auto placed = Placed.find(n); placed != Placed.end()) {
        // A hidden item moves behind its department, unless the department is kept off handhelds
        // too: then the place stays.
        if (!isHidden || isAlone) return;
        // The place has to be copied before the erase, which makes the iterator invalid.
        behind.X = placed->second.X;
        behind.Y = placed->second.Y;
        Placed.erase(placed);
        Put(Extra, behind);
        // The department takes over with page index 0 and Y -1, which sorts it before the keys of
        // the group's pages. If it has a place already, that one stays.
        Put(Placed, {0, group, 0, 0, 0, -1, item.Record.DeptIndex});
    } else if (department.Priority == 0 && isHidden) {
        if (!isAlone && department.NoKitchenSplit)
            Put(Extra, behind);
        else
            Extra.erase(n);
    } else if (department.Priority == 0) {
        // The item may be in Extra as well, from a department's page; DropDoubles settles that.
        Put(Placed, onNextPage);
    } else if (!isHidden && isAlone) {
        Put(Placed, onNextPage);
        Extra.erase(n);
    } else {
        Put(Extra, {0, FavouritesGroup, NoPage, 0, 0, 0, n});
    }
}

void Catalogue::AddParts() {
    for (const auto& record : Table<CPluCursor>())
        if (record.Record.Type == PluType::ComboMenu) AddPartsOf(record);
}

// The first slot of each level names the next one; the others are what it offers.
void Catalogue::AddPartsOf(const CPluCursor& combo) {
    std::set<uint16_t> seen;
    CPluCursor level = combo;
    // Ends at a level without a list, or at one seen before, so levels that name each other in a
    // circle don't keep it running.
    while (level.GetListItem(0) != 0 && seen.insert(level.Number).second) {
        const std::vector<Slot> slots = SlotChain_Read(level.GetListItem(0));
        // Starts at 1 because slot 0 is the next level: slots 50, 7, 8 offer the records 7 and 8
        // and go on with level 50.
        for (size_t i = 1; i < slots.size(); i++) {
            CPluCursor part;
            if (part.Read(slots[i].Value) && !Placed.contains(part.Number))
                Put(Extra, {0, FavouritesGroup, 0, 0, 0, 0, part.Number});
        }
        if (slots.empty() || !level.Read(slots[0].Value)) return;
    }
}

// Settles records that are in both lists by their department: with NoKitchenSplit the entry in
// Placed stays, otherwise the one in Extra. Departments that stand for their pages may remain in
// both.
void Catalogue::DropDoubles() {
    for (auto placed = Placed.begin(); placed != Placed.end();) {
        // Taken before a possible erase, after which the old iterator can't be advanced.
        const auto next = std::next(placed);
        CPluCursor record;
        if (Extra.contains(placed->first) && record.Read(placed->first) && !IsOfPages(record.Record)) {
            CPluCursor department;
            department.Read(record.Record.DeptIndex);
            if (department.Record.NoKitchenSplit)
                Extra.erase(placed->first);
            else
                Placed.erase(placed);
        }
        placed = next;
    }
}

std::vector<KeyItemEntry> Catalogue::Sorted(const std::map<uint16_t, KeyItemEntry>& list) {
    std::vector<KeyItemEntry> entries;
    for (const auto& [record, entry] : list) entries.push_back(entry);
    // Sorts by page and then row by row, so Y comes before X. The map delivers the entries by
    // record number, and the stable sort keeps that order for equal places.
    std::ranges::stable_sort(entries, {}, [](const KeyItemEntry& e) {
        return std::tuple(+e.Menu, +e.Group, +e.PageIndex, +e.Page, +e.Y, +e.X);
    });
    return entries;
}

void Build() {
    Catalogue catalogue;
    catalogue.AddPages();
    catalogue.AddRecords();
    catalogue.AddParts();
    catalogue.DropDoubles();
    KeyItems.Placed = Catalogue::Sorted(catalogue.Placed);
    KeyItems.Extra = Catalogue::Sorted(catalogue.Extra);
}

} // namespace

void KeyItemLists_Build() {
    // Waits for handhelds that are loading. A caller must not hold the guard itself, shared or
    // not, as the mutex isn't recursive.
    const std::unique_lock lock(KeyItems.Guard);
    Build();
}

// What changes while the lists are made marks the data again, and they are made once more.
void KeyItemLists_Refresh() {
    // Taken before the version goes up, so that a handheld which sees the new version and then
    // loads waits for the new lists.
    const std::unique_lock lock(KeyItems.Guard);
    SystemData_Change([](SystemDataRecord& data) {
        data.State = DataState::UpToDate;
        data.DataVersion++;
    });
    Build();
}
