/*
 * Counts what waiters have sold, offered or wasted on bills that are still open, and adds it to
 * the counters of the reports. OpenBills_Count picks the open bills of a list and books their rows
 * into one batch. The other two public functions add that batch to the waiters' StatFile, either
 * one for all or one for each waiter.
 */
#include "reports/sections/waiters/OpenBillSums.h"

#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/Rows.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/BookItems.h"
#include "reports/sections/waiters/WaiterCounters.h"

#include <algorithm>

namespace {

// The first part that is paid brings what the whole bill has sold and taken back.
bool IsBooked(const TrackRecord& bill) { return bill.PaysByParts && bill.PartsClosed > 1; }

// Nobody sells what he gives away, also while its guests still sit there.
WaiterItem CounterOf(const TrackRecord& bill, const TrackRow& line) {
    // A reason goes before everything else, so a wasted row isn't counted as offered.
    if (line.OfferReason != 0) return Wasted_As(line.OfferReason);
    if (!line.SecondTotal) return WaiterItem::Sold;
    return Track_HasOneGiver(bill) ? WaiterItem::BillsOffered : WaiterItem::RowsOffered;
}

// Waiter, item and counter are set by a line and kept for the rows after it, so additions and
// deductions go to whoever has the line above. The order of the rows must be kept.
void CountLines(StatBatch& open, const TrackRecord& bill) {
    constexpr RowTypes lines = LineRows + RowTypes{RowType::Covers}, items = ItemRows - RowTypes{RowType::DayMenu};
    uint16_t waiter = 0, item = 0;
    WaiterItem counter = WaiterItem::Sold;
    bool isFirst = true;
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::Covers) && !row.SecondTotal) continue; // nobody sells them, but they can be given away
        if (lines(row)) {
            const uint8_t slot = Row_BookedSlot(bill, row);
            waiter = slot < WaiterRoom ? +bill.WaiterSlots[slot] : 0;
            counter = CounterOf(bill, row);
            item = items(row) ? row.Item : uint16_t{0};
        }
        // Waiter 0 means that the line has no usable slot; its following rows are skipped with it.
        if (waiter == 0 || IsSeatPaid(bill, row)) continue; // which is counted already
        if (AdjustmentRows(row)) continue;                  // of a closed bill, too, he has sold what it cost before
        const bool isSoldForLess = Row_IsOfPromotion(row) && LowersTotal(row.Promo);
        // Takes the reduction off what was sold, without changing the number of pieces.
        if (isSoldForLess && counter == WaiterItem::Sold)
            open.Add(StatOf(waiter, counter), 0, -static_cast<int32_t>(row.Amount));
        if (!(lines + AddingRows + SubtractingRows)(row)) continue;
        int32_t pieces = lines(row) && counter != WaiterItem::Sold ? Row_Pieces(row) : 0;
        if (counter == WaiterItem::RowsOffered || counter == WaiterItem::BillsOffered)
            open.Add({StatKind::WaiterOffered, waiter, item}, pieces, SignedWorth(row));
        // A bill offered as a whole counts once: three rows give 1, 0 and 0. WaiterOffered above
        // has already taken the real pieces by item.
        if (counter == WaiterItem::BillsOffered) pieces = std::exchange(isFirst, false);
        open.Add(StatOf(waiter, counter), pieces, SignedWorth(row));
    }
}

} // namespace

StatBatch OpenBills_Count(const CSetupList& list) {
    const CSetupList all = CSetupList::Of(list.IsTraining);
    const auto isOfItsTills = [&](uint8_t till) { // a client has copies of all bills of its shop
        const std::vector<Path> folders = all.FoldersOf(till);
        return Till_IsClient() ? till == Setup().PosNumber : std::ranges::find(folders, list.Folder) != folders.end();
    };
    StatBatch open;
    for (TrackRecord& bill : Track_LoadAllOpen()) {
        // Training bills and real ones never mix, and bills whose sales a paid part has brought in
        // are left out.
        if (bill.Training != list.IsTraining || IsBooked(bill) || !isOfItsTills(bill.Terminal)) continue;
        // Comes before the counting, which reads the rows of the bill.
        Track_TellLateDiscounts(bill);
        CountLines(open, bill);
        BookTakenBack(open, bill);
    }
    return open;
}

StatFile Waiters_WithOpenBills(const CSetupList& list) {
    StatFile waiters(list.Folder, StatKind::Waiter);
    waiters.Add(OpenBills_Count(list));
    return waiters;
}

std::map<uint16_t, StatFile> WaiterFiles_WithOpenBills(const CSetupList& list, StatKind kind) {
    const StatBatch open = OpenBills_Count(list);
    // Joins waiters with open bills and those with counters, so somebody whose first bill is still
    // open gets a file, too.
    std::set<uint16_t> waiters = open.WaitersOf(kind);
    for (const uint16_t waiter : Waiters_Counted(list.Folder, kind)) waiters.insert(waiter);
    std::map<uint16_t, StatFile> files;
    for (const uint16_t waiter : waiters) files.try_emplace(waiter, list.Folder, kind, waiter).first->second.Add(open);
    return files;
}
