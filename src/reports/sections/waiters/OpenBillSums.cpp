#include "reports/sections/waiters/OpenBillSums.h"

#include "bill/TrackStore.h"
#include "data/bill/Rows.h"
#include "reports/booking/BookItems.h"

namespace {

// The first part that is paid brings what the whole bill has sold and taken back.
bool IsBooked(const TrackRecord& bill) { return bill.PaysByParts && bill.PartsClosed > 1; }

void CountSold(StatBatch& open, const TrackRecord& bill) {
    uint16_t waiter = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (LineRows(row)) waiter = row.WaiterSlot < WaiterRoom ? +bill.WaiterSlots[row.WaiterSlot] : 0;
        if (waiter == 0 || IsSeatPaid(bill, row)) continue; // which is counted already
        if (AdjustmentRows(row)) continue;                  // of a closed bill, too, he has sold what it cost before
        if ((LineRows + AddingRows + SubtractingRows)(row))
            open.Add(StatOf(waiter, WaiterItem::Sold), 0, SignedWorth(row));
    }
}

} // namespace

StatBatch OpenBills_Count(bool training) {
    StatBatch open;
    for (const TrackRecord& bill : Track_LoadAllOpen()) {
        if (bill.Training != training || IsBooked(bill)) continue;
        CountSold(open, bill);
        BookTakenBack(open, bill);
    }
    return open;
}
