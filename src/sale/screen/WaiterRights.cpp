/*
 * Reads the bill's current operator and checks his rights; MayOrTell puts a message only when the
 * right is missing.
 */
#include "sale/screen/WaiterRights.h"

#include "data/bill/TrackRecord.h"
#include "sale/screen/SaleMessages.h"

WaiterRecord CurrentWaiter(const TrackRecord& bill) {
    CWaiterCursor waiter;
    return waiter.Read(bill.CurrentOperator) ? waiter.Record : WaiterRecord{};
}

bool MayOrTell(const Sale& sale, Right right) {
    return May(CurrentWaiter(sale.Bill), right) || TellNotAllowed(sale, right);
}

bool TellNotAllowed(const Sale& sale, std::optional<Right> missing) {
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);
    // He has the right, so something else stands in the way. Without a named right, NotAllowed is
    // told.
    if (missing && May(waiter.Record, *missing)) return Tell(SaleSays::NotNow), false; // nobody can
    Tell(SaleSays::NotAllowed, {Waiter_Lacking(waiter, missing)});
    return false;
}
