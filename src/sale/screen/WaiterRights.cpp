#include "sale/screen/WaiterRights.h"

#include "data/bill/TrackRecord.h"
#include "sale/screen/SaleMessages.h"

WaiterRecord CurrentWaiter(const TrackRecord& bill) {
    CWaiterCursor waiter;
    return waiter.Read(bill.CurrentOperator) ? waiter.Record : WaiterRecord{};
}

bool MayOrTell(const Sale& sale, Right right) {
    if (May(CurrentWaiter(sale.Bill), right)) return true;
    TellNotAllowed(sale);
    return false;
}

void TellNotAllowed(const Sale& sale) {
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);
    Tell(SaleSays::NotAllowed, {waiter.Name});
}
