#include "reports/sections/waiters/OpenBillSums.h"

#include "bill/TrackStore.h"
#include "data/bill/Rows.h"
#include "reports/booking/BookItems.h"

namespace {

// The first part that is paid brings what the whole bill has sold and taken back.
std::vector<TrackRecord> NotBooked(bool training) {
    std::vector<TrackRecord> bills = Track_LoadAllOpen();
    std::erase_if(bills, [&](const TrackRecord& bill) {
        return bill.Training != training || (bill.PaysByParts && bill.PartsClosed > 1);
    });
    return bills;
}

std::map<uint16_t, int32_t> SumByWaiter(std::span<const TrackRecord> bills) {
    std::map<uint16_t, int32_t> sums;
    for (const TrackRecord& bill : bills) {
        uint16_t waiter = 0;
        for (const TrackRow& row : Rows(bill)) {
            if (LineRows(row)) waiter = row.WaiterSlot < WaiterRoom ? +bill.WaiterSlots[row.WaiterSlot] : 0;
            const int32_t amount = row.OfferReason ? +row.OfferedAmount : static_cast<int32_t>(row.Amount);
            if (waiter == 0 || IsSeatPaid(bill, row)) continue; // which is counted already
            if (AdjustmentRows(row)) continue; // of a closed bill, too, he has sold what it cost before
            if (LineRows(row) || AddingRows(row)) sums[waiter] += amount;
            if (SubtractingRows(row)) sums[waiter] -= amount;
        }
    }
    return sums;
}

} // namespace

std::map<uint16_t, int32_t> OpenBills_SumByWaiter(bool training) { return SumByWaiter(NotBooked(training)); }

StatBatch OpenBills_Count(bool training) {
    const std::vector<TrackRecord> bills = NotBooked(training);
    StatBatch open;
    for (const auto& [waiter, amount] : SumByWaiter(bills)) open.Add(StatOf(waiter, WaiterItem::Sold), 0, amount);
    for (const TrackRecord& bill : bills) BookTakenBack(open, bill);
    return open;
}
