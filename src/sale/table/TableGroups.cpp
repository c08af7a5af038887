#include "sale/table/TableGroups.h"

#include "bill/TrackStore.h"
#include "link/protocol/LockList.h"
#include "sale/screen/RegEntry.h"

namespace {

bool HasRows(uint16_t table) {
    TrackHeader bill;
    return Track_LoadHeader(TableKind, table, bill) && bill.RowCount;
}

// Somebody else may have joined it, or taken an order there, since it was chosen.
bool CanJoin(uint16_t table, uint16_t head) {
    TrackHeader bill;
    if (!Track_LoadHeader(TableKind, table, bill)) return true;
    if (table == head) return bill.Owner == 0 || bill.Owner == HeadOfGroup;
    return bill.RowCount == 0 && (bill.Owner == 0 || bill.Owner == head);
}

// Of nobody yet: whoever takes their first order serves them.
TrackRecord EmptyBill(uint16_t table) {
    TrackRecord bill{};
    Track_New(bill);
    bill.Training = 0; // true guests sit down there, too
    Track_StampIntoKind(TableKind, table, bill);
    return bill;
}

} // namespace

// The head first: a member never names a table that doesn't know of it.
bool Tables_Link(std::span<const uint16_t> tables) {
    if (tables.size() < 2) return false;
    const uint16_t head = tables.front();
    if (!std::ranges::all_of(tables, [=](uint16_t table) { return CanJoin(table, head); })) return false;
    TrackRecord bill = EmptyBill(head);
    if (HasRows(head) && !Track_Load(TableKind, head, bill)) return false;
    bill.Owner = HeadOfGroup;
    if (!Track_Save(TableKind, head, bill)) return false;
    return std::ranges::all_of(tables.subspan(1), [=](uint16_t table) {
        TrackRecord member = EmptyBill(table);
        member.Owner = head;
        return Track_Save(TableKind, table, member);
    });
}

bool Tables_Release(std::span<const uint16_t> tables) {
    return std::all_of(tables.rbegin(), tables.rend(), [](uint16_t table) {
        TrackRecord bill{};
        if (!Track_Load(TableKind, table, bill) || bill.RowCount == 0) {
            Track_DeleteForGood(TableKind, table);
            return true;
        }
        bill.Owner = 0;
        return Track_Save(TableKind, table, bill);
    });
}

bool Tables_DissolveEmpty() {
    std::vector<OwnedTrack> linked = TrackIndex_ListOwned(1 << TableKind);
    std::erase_if(linked, [](OwnedTrack table) { return TableLocks.IsHeld({TableKind, table.Number}); });
    for (const OwnedTrack& table : linked)
        if (table.Member && !HasRows(table.Number)) Track_Delete(TableKind, table.Member);
    return Track_DeleteEmptyListed(linked);
}
