/*
 * Keeps one entry per table, sorted by kind and number, and decides from these who is kept from a
 * bill. Put and Take insert at the sorted place; Release only frees an entry, while Remove drops
 * it. Parts of a split bill are first mapped to their whole table, so they share one lock.
 */
#include "link/protocol/LockList.h"

#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Waiters.h"

#include <algorithm>

namespace {

std::pair<uint8_t, uint16_t> OrderOf(const TrackLockEntry& entry) { return {entry.Kind, entry.Number}; }
bool IsOf(const TrackLockEntry& entry, BillKey table) {
    return entry.Kind == table.Kind && entry.Number == table.Number;
}

TrackLockEntry NewEntry(BillKey table, const Holder& holder) {
    const PackedClock now = Clock_ReadPacked();
    TrackLockEntry entry{};
    entry.Letter = holder.Letter;
    entry.Kind = table.Kind;
    entry.Number = table.Number;
    entry.Day = now.Day;
    entry.Month = now.Month;
    entry.Year = now.Year;
    // The low 17 bits hold the time of day; the date has its own fields.
    entry.Clock = now.Word() & 0x1FFFF;
    return entry;
}

} // namespace

BillKey WholeTable(BillKey bill) {
    if (IsTableNumber(bill.Number)) bill.Number = TableOfPart(bill.Number);
    return bill;
}

void TrackLockList::Put(const TrackLockEntry& entry) {
    // The binary search relies on the sorting, so nothing may be appended at the end.
    const auto place = std::ranges::lower_bound(Entries, OrderOf(entry), {}, OrderOf);
    if (place != Entries.end() && OrderOf(*place) == OrderOf(entry))
        *place = entry;
    else
        Entries.insert(place, entry);
}

void TrackLockList::SetLink(BillKey table, uint16_t owner) {
    for (TrackLockEntry& entry : Entries)
        if (IsOf(entry, table)) entry.Link = owner;
}

void TrackLockList::Take(BillKey bill, const Holder& holder, bool signsOn) {
    const BillKey table = WholeTable(bill);
    auto entry = std::ranges::lower_bound(Entries, std::pair(table.Kind, table.Number), {}, OrderOf);
    // Only a new entry gets its letter and date from this holder; later locks leave both alone.
    if (entry == Entries.end() || !IsOf(*entry, table)) entry = Entries.insert(entry, NewEntry(table, holder));
    const PackedClock now = Clock_ReadPacked();
    const bool isHandheld = std::string_view("ncCs").find(holder.Letter) != std::string_view::npos;
    // Must run before IsHeld is set. While a lock lasts, the handheld mark can be gained but not
    // lost: taken by 'n' and then by 'G' it stays 1, but after a Release 'G' sets it to 0.
    if (!entry->IsHeld || !entry->ByHandheld) entry->ByHandheld = isHandheld;
    entry->IsHeld = 1;
    // Set but not cleared here, so a later ordinary lock leaves the place marked.
    if (signsOn) entry->IsPlace = 1;
    entry->Terminal = holder.Terminal;
    entry->Waiter = holder.Waiter;
    entry->Node = holder.Node;
    entry->Hour = now.Hour;
    entry->Minute = now.Minute;
}

// The pointer leads into the vector: adding or removing entries can make it invalid.
const TrackLockEntry* TrackLockList::Of(BillKey bill) const {
    const BillKey table = WholeTable(bill);
    const auto entry = std::ranges::find_if(Entries, [&](const auto& e) { return IsOf(e, table); });
    return entry == Entries.end() ? nullptr : &*entry;
}

void TrackLockList::Release(BillKey bill) {
    const BillKey table = WholeTable(bill);
    for (TrackLockEntry& entry : Entries)
        if (IsOf(entry, table)) entry.IsHeld = 0;
}

void TrackLockList::Remove(BillKey bill) {
    const BillKey table = WholeTable(bill);
    std::erase_if(Entries, [&](const TrackLockEntry& entry) {
        return entry.Kind == table.Kind && (bill.Number == 0 || entry.Number == table.Number);
    });
}

uint16_t TrackLockList::HolderAgainst(BillKey bill, const Holder& asking) const {
    const TrackLockEntry* entry = Of(bill);
    const bool isOfPerson = IsWaitingSale(bill.Number) && !Waiter_IsEverybody(asking.Waiter);
    const bool isHisPlace = entry && entry->IsPlace && entry->Node == asking.Node; // a handheld may have a table, too
    // Here the waiter counts rather than the bill: the entry is replaced by the first one he
    // holds, whatever its kind. The number returned is then his own.
    if (isOfPerson && !isHisPlace) {
        const auto isOfWaiter = [&](const TrackLockEntry& e) { return e.IsHeld && e.Waiter == asking.Waiter; };
        const auto found = std::ranges::find_if(Entries, isOfWaiter);
        entry = found == Entries.end() ? nullptr : &*found;
    }
    // A lock from the asking node itself does not stand in the way.
    return entry && entry->IsHeld && entry->Node != asking.Node ? entry->Waiter : uint16_t{0};
}
