/*
 * Compares the stored and the next state of a record to find out which key pages and which data of
 * the tills are outdated by a change. The comparisons give a mask with one bit for each menu set,
 * and the groups concerned lose those bits from RenderedMenus. Departments and combo levels are
 * compared by other fields than items, since their records use the same bytes differently. Storing
 * an item also moves it from the item chain of its old department to that of the new one.
 */
#include "data/items/ItemChanges.h"

#include "data/items/DeptCursor.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"

namespace {

bool SameBytes(const auto& a, const auto& b) { return std::ranges::equal(BytesOf(a), BytesOf(b)); }

bool SameOnKeys(const PluRecord& a, const PluRecord& b) {
    return a.Priority == b.Priority && a.KeySize == b.KeySize && a.KeyLook == b.KeyLook && a.Type == b.Type &&
           a.GroupIndex == b.GroupIndex && a.Disabled == b.Disabled && Text(a.Description) == Text(b.Description);
}

// With the same look only the sets that gained or lost the key count, otherwise those that had or
// have it. From flags 0b0011 to 0b0110 that is 0b0101 with the same look, and 0b0111 with another.
uint8_t MenusToRefresh(const PluRecord& stored, const PluRecord& next, bool looksTheSame) {
    return looksTheSame ? stored.MenuFlags ^ next.MenuFlags : stored.MenuFlags | next.MenuFlags;
}

// Keys may show prices.
uint8_t OutdatedMenus(const PluRecord& stored, const PluRecord& next) {
    // Decided first, because the bytes of the last two prices hold key styles in a department.
    if (!PluList_IsItem(stored) || !PluList_IsItem(next)) return Items_KeyChange(stored, next);
    return PluRecord_KeyRefreshMask(stored, next) | (SameBytes(stored.Prices, next.Prices) ? 0 : next.MenuFlags);
}

} // namespace

PluRecord PluRecord_MakeDefault(uint16_t n) {
    PluRecord item{};
    item.Priority = item.NoKitchenSplit = 1;
    item.GroupIndex = item.PrinterMask = item.MenuFlags = 1;
    Stringx("|t |5l", {Word("PLU"), n}).CopyTo(item.Description, '\0');
    return item;
}

uint8_t PluRecord_KeyRefreshMask(const PluRecord& a, const PluRecord& b) {
    return MenusToRefresh(a, b,
                          SameOnKeys(a, b) && a.DeptIndex == b.DeptIndex && a.Favorite == b.Favorite &&
                              SameBytes(a.KeyIndex, b.KeyIndex) && SameBytes(a.KeyPlacement, b.KeyPlacement));
}

uint8_t Items_KeyChange(const PluRecord& a, const PluRecord& b) {
    return MenusToRefresh(a, b,
                          SameOnKeys(a, b) && a.DeptNameSort == b.DeptNameSort &&
                              a.NoKitchenSplit == b.NoKitchenSplit && SameBytes(a.DeptKeyStyles, b.DeptKeyStyles) &&
                              SameBytes(a.DeptKeyColours, b.DeptKeyColours));
}

bool PluRecord_TerminalDataChanged(const PluRecord& a, const PluRecord& b) {
    // A department's number and a combo level's course need no entries of their own: they share
    // their bits with TaxIndexes and with TaxFree, Weight and ShareOnBill. PresetRound lies on
    // Favorite, StockAutoReset and Tare, so it counts for departments only. Of the timer just on
    // or off matters: going from mode 1 to 2 is no change.
    const auto known = [](const PluRecord& r) {
        return std::to_array<int64_t>({static_cast<int>(r.Type),
                                       r.TaxIndexes,
                                       r.Disabled,
                                       r.TaxFree,
                                       r.Weight,
                                       r.ShareOnBill,
                                       r.EndOfMeal,
                                       r.NotOnHandhelds,
                                       r.GroupIndex,
                                       r.DeptIndex,
                                       r.OpenPrice,
                                       r.NoZeroPrice,
                                       r.Stock,
                                       r.Favorite,
                                       r.StockLock,
                                       r.Type == PluType::Department ? +r.PresetRound : 0,
                                       r.TimerMode != 0,
                                       r.Priority,
                                       r.Links[0],
                                       r.Links[1],
                                       r.Links[2],
                                       r.LinkBytes[0],
                                       r.LinkBytes[1],
                                       r.LinkBytes[2]});
    };
    // Only the first 19 characters count, though the field has room for 20.
    return known(a) != known(b) || !SameBytes(a.Prices, b.Prices) ||
           Text(a.Description).Mid(0, 19) != Text(b.Description).Mid(0, 19);
}

ChangeMarks MarksOf(const PluRecord& stored, const PluRecord& next) {
    return {.MasterData = PluRecord_TerminalDataChanged(stored, next),
            .KeyPages = OutdatedMenus(stored, next) ? uint8_t{SalesPages} : uint8_t{0}};
}

void Group_OutdatePages(uint16_t n, uint8_t menus) {
    CGroupCursor group;
    // Without a bit to clear, the group isn't written. This also makes a second call for the same
    // group cheap.
    if (!group.Read(n) || !(group.Record.RenderedMenus & menus)) return;
    group.Record.RenderedMenus &= ~menus;
    group.Write();
}

void Master::OutdatePages(const PluRecord& stored, const PluRecord& next) {
    const uint8_t menus = OutdatedMenus(stored, next);
    // Both states, because an item that changes its group leaves a key on the pages of the old one
    // and needs one on those of the new. The same goes for an item that becomes or stops being a
    // favourite.
    for (const PluRecord* record : {&stored, &next}) {
        Group_OutdatePages(record->GroupIndex, menus);
        if (record->Favorite) Group_OutdatePages(FavouritesGroup, menus);
    }
}

// Its places on the pages of the other group stay behind; those on the department's own go with it.
void Dept_TakeAlong(const PluRecord& department, CPluCursor& item) {
    item.Record.GroupIndex = department.GroupIndex;
    // Such a department shows the items themselves on its keys, so all their places are given up,
    // not just the separate ones.
    if (department.NoKitchenSplit) return void(item.ClearLocalBlocks());
    for (int menu = 0; menu < MenuSets; menu++) {
        if (!item.Record.KeyPlacement[menu].Separate) continue;
        item.Record.KeyPlacement[menu] = {};
        item.Record.KeyIndex[menu] = 0;
    }
}

// The answer tells only whether the record was stored, not whether the chains of the departments
// could be changed.
bool Item_Store(uint16_t n, PluRecord item) {
    CPluCursor stored;
    // Has to be read before the store below, which replaces the old department in the table.
    const uint16_t oldDepartment = stored.Read(n) ? stored.Record.DeptIndex : uint16_t{0};
    CDeptCursor department;
    const bool hasDepartment = department.Read(item.DeptIndex);
    // Only a change of department brings its group along; otherwise the group passed in stays.
    if (hasDepartment && item.DeptIndex != oldDepartment) item.GroupIndex = department.Record.GroupIndex;
    // Stored before any chain is touched, so that a failure here leaves both departments as they
    // were.
    if (!MasterEdit<PluRecord>::Store(n, item)) return false;
    // A department's first item gives it a key.
    if (hasDepartment && department.AddItem(n) == CDeptCursor::FirstMember) SystemData_SetStatusBits(AllPages);
    // The cursor is used again for the old department, so the new one must be finished with by
    // now.
    if (item.DeptIndex != oldDepartment && department.Read(oldDepartment)) department.RemoveItem(n);
    return true;
}
