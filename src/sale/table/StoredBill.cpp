/*
 * Finds the place of a bill on the disk and tells whether the one lying there is still the same. A
 * bill without a number lies under its operator's waiting sale; the moment of opening, not the
 * place, tells two bills apart.
 */
#include "sale/table/StoredBill.h"

#include "bill/TrackStore.h"
#include "data/bill/BillNumbers.h"
#include "sale/table/SplitOff.h"

BillKey Bill_PlaceOf(const TrackRecord& bill) {
    return {bill.Kind, bill.Number ? bill.Number : WaitingSaleOf(bill.CurrentOperator)};
}

bool IsSameBill(const TrackHeader& one, const TrackHeader& other) {
    return one.OpenDate == other.OpenDate && one.OpenTime == other.OpenTime;
}

bool Bill_IsStillOpen(const TrackRecord& bill) {
    const BillKey key = Bill_PlaceOf(bill);
    TrackHeader open;
    return Track_LoadHeader(key.Kind, key.Number, open) && IsSameBill(open, bill);
}

bool IsPartOfBill(const TrackHeader& bill) { return bill.SeatFilter || bill.PaysByParts || SplitOff_Rest(bill); }
