/*
 * Keeps a short summary of each open bill in memory, in one map per kind that is sorted by number,
 * so that counts, totals and lists are answered without reading bills. TrackIndex_Put,
 * TrackIndex_Remove and TrackIndex_Clear change the maps and take a Held, as proof that the caller
 * has the lock of Track_Lock. The queries take that lock themselves and hand out copies, which may
 * be out of date once they return.
 */
#include "bill/TrackIndex.h"

#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/system/SystemData.h"

#include <algorithm>
#include <array>
#include <map>

namespace {

struct Listed : TrackSummary {
    bool IsBase;     // its parts hold its covers and its money
    bool IsEmpty;    // tables that were joined before anybody ordered
    bool IsPractice; // which nobody owes
};
using Index = std::map<uint16_t, Listed>; // by number
// The place in the array is the kind. A kind beyond it, such as QueueKind, is ignored on writing
// and finds nothing on reading.
std::array<Index, CompanionKind + 1> Indexes;

// A mask of 5 has the kinds 0 and 2.
bool HasKind(uint8_t mask, int kind) { return mask >> kind & 1; }

// A bill without covers that comes to nothing isn't open, although it stands in the index.
bool IsOpen(const TrackSummary& bill) { return bill.Covers || bill.RunningTotal || bill.SecondTotal; }

template<class P> bool AnyBill(uint8_t kind, P fits) {
    const Held held(Track_Lock());
    return kind < Indexes.size() &&
           std::ranges::any_of(Indexes[kind], [&](const auto& entry) { return fits(entry.second); });
}

// Visits by kind, then by number, so the lists made from it are in that order. The lock is held
// until the last visit, so they show one moment. Kinds from TrackKinds on, such as companions, are
// left out whatever the mask says.
template<class F> void ForKinds(uint8_t kindMask, F visit) {
    const Held held(Track_Lock());
    for (int kind = 0; kind < TrackKinds; ++kind) {
        if (!HasKind(kindMask, kind)) continue;
        for (const auto& [number, bill] : Indexes[kind]) visit(bill);
    }
}

} // namespace

Lock& Track_Lock() {
    static Lock lock;
    return lock;
}

uint16_t TrackIndex_Count(uint8_t kind) {
    const Held held(Track_Lock());
    return kind < Indexes.size() ? static_cast<uint16_t>(Indexes[kind].size()) : 0;
}

bool TrackIndex_Contains(uint8_t kind, uint16_t number) {
    const Held held(Track_Lock());
    return kind < Indexes.size() && Indexes[kind].contains(number);
}

// They soon begin again, and a bill that was left open days ago would get a stranger's order.
static uint16_t NextCounterSale() {
    constexpr int ofEachTill = 999;
    // Each try draws a further number; after one full round, or when none can be drawn, the answer
    // is 0.
    for (int tried = 0; tried < ofEachTill && SystemData_NextNumber(HotelKind); ++tried)
        if (const uint16_t next = SystemData_GetNumber(HotelKind); !TrackIndex_Contains(HotelKind, next)) return next;
    return 0;
}

// Behind the last number that can be typed it begins again.
uint16_t Track_NextNumber(uint8_t kind) {
    if (kind == HotelKind) return NextCounterSale();
    // The stored number may lie above LastTable.
    uint16_t next = std::min(SystemData_GetNumber(kind), LastTable);
    for (int tried = 0; tried < LastTable; ++tried) {
        // Gives 1 to LastTable and never 0: after LastTable comes 1, after 5 comes 6.
        next = next % LastTable + 1;
        // A number that can't be stored isn't given out. It counts as used only when
        // TrackIndex_Put enters the bill.
        if (!TrackIndex_Contains(kind, next)) return SystemData_SetNumber(kind, next) ? next : uint16_t{0};
    }
    return 0;
}

TrackTotals TrackIndex_Totals(uint8_t kind) {
    TrackTotals totals;
    // An unknown kind gives an empty mask and so totals of 0.
    const uint8_t mask = kind == AllKinds ? AllKinds : kind < TrackKinds ? 1 << kind : 0;
    ForKinds(mask, [&](const Listed& bill) {
        if (bill.IsBase || bill.IsPractice) return;
        // A head with two joined tables counts once, and not at all while it has no rows. Covers
        // and money are added for the joined tables too.
        totals.Count += bill.Owner == 0 || (bill.Owner == HeadOfGroup && !bill.IsEmpty);
        totals.Covers += bill.Covers;
        totals.Total += bill.RunningTotal;
    });
    return totals;
}

bool TrackIndex_HasOpenBills(uint8_t kind) {
    return AnyBill(kind,
                   [](const Listed& bill) { return IsTableNumber(bill.Number) && IsOpen(bill) && !bill.IsPractice; });
}

bool TrackIndex_HasOpenHigh(bool alsoPractice) {
    return AnyBill(0, [=](const Listed& bill) {
        return IsWaitingSale(bill.Number) && (bill.Covers || bill.RunningTotal) && (alsoPractice || !bill.IsPractice);
    });
}

// Practice bills and companions count here as well.
bool TrackIndex_AnyOpen() {
    for (uint8_t kind = 0; kind < Indexes.size(); ++kind) {
        if (AnyBill(kind, IsOpen)) return true;
    }
    return false;
}

std::vector<TrackSummary> TrackIndex_CollectKinds(uint8_t kindMask) {
    std::vector<TrackSummary> bills;
    // The copy cuts off the marks of Listed. Bases and practice bills are included, unlike in
    // TrackIndex_CollectOwed.
    ForKinds(kindMask, [&](const TrackSummary& bill) { bills.push_back(bill); });
    return bills;
}

std::vector<TrackSummary> TrackIndex_CollectOwed(uint8_t kindMask) {
    std::vector<TrackSummary> bills;
    ForKinds(kindMask, [&](const Listed& bill) {
        if (!bill.IsBase && !bill.IsPractice) bills.push_back(bill);
    });
    return bills;
}

std::vector<OwnedTrack> TrackIndex_ListOwned(uint8_t kindMask) {
    std::vector<OwnedTrack> owned;
    // For a joined table Number is its head and Member the table itself; tables without an owner
    // are left out.
    ForKinds(kindMask, [&](const TrackSummary& bill) {
        const uint8_t kind = bill.Kind;
        if (bill.Owner == HeadOfGroup)
            owned.push_back({bill.Number, kind, 0});
        else if (bill.Owner != 0)
            owned.push_back({bill.Owner, kind, bill.Number});
    });
    return owned;
}

std::vector<uint16_t> TrackIndex_Members(uint8_t kind, uint16_t head) {
    std::vector<uint16_t> members;
    for (const OwnedTrack& table : TrackIndex_ListOwned(static_cast<uint8_t>(1 << kind)))
        if (table.Member && table.Number == head) members.push_back(table.Member);
    return members;
}

// An entry of the same number is replaced.
void TrackIndex_Put(const Held&, uint8_t kind, uint16_t number, const TrackHeader& bill) {
    if (kind >= Indexes.size()) return;
    TrackSummary summary{};
    summary.Number = number;
    summary.Waiter = bill.Waiter;
    summary.Kind = kind;
    summary.OpenDate = summary.Date = bill.OpenDate ? bill.OpenDate : Date_TodayYYMMDD();
    summary.OpenTime = summary.Time = bill.OpenTime ? bill.OpenTime : Time_NowHHMMSS();
    summary.Covers = bill.Covers;
    // The totals and the tests for open bills work on this value, so they follow what Track_Unpaid
    // leaves.
    summary.RunningTotal = Track_Unpaid(bill);
    summary.SecondTotal = bill.SecondTotal;
    summary.Owner = bill.Owner;
    Indexes[kind][number] = {summary, IsSplitBase(bill), bill.RowCount == 0, bill.Training != 0};
}

void TrackIndex_Remove(const Held&, uint8_t kind, uint16_t number) {
    if (kind < Indexes.size()) Indexes[kind].erase(number);
}

void TrackIndex_Clear(const Held&, uint8_t kind) {
    if (kind < Indexes.size()) Indexes[kind].clear();
}
