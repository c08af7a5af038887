#include "sale/close/Drawer.h"

#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "sale/close/CloseMessages.h"

namespace {

constexpr uint8_t SecondDrawer = 3; // waiters' modes from here on

bool LiesInDrawer(const TrackRow& row) {
    CPaymentCursor payment;
    return Is(row, RowType::Payment) && payment.Read(row.Item) && (payment.Record.IsCash || payment.Record.OpenDrawer);
}

void OpenOwn(const WaiterRecord& waiter) { Drawer_OpenOrTell(waiter.DrawerMode < SecondDrawer ? 1 : 2); }

} // namespace

bool Drawer_OpenOrTell(int drawer) {
    const DrawerResult result = Drawer_Open(drawer);
    if (result == DrawerResult::NoAnswer) Tell(CloseSays::NoReply, {"DK            "});
    return result == DrawerResult::Done;
}

void Drawer_OpenOf(const WaiterRecord& waiter) {
    if (waiter.DrawerTerminal == 0 || waiter.DrawerTerminal == Setup().PosNumber) OpenOwn(waiter);
}

void Drawer_OpenForRefund(const WaiterRecord& waiter) {
    if (waiter.Manager)
        OpenOwn(waiter);
    else if (waiter.DrawerMode)
        Drawer_OpenOf(waiter);
}

void OpenDrawerFor(const TrackRecord& bill, const DocumentRecord& document, DrawerMoment moment) {
    if (document.NoFinalize || document.OpenDrawer != static_cast<uint8_t>(moment)) return;
    CWaiterCursor waiter;
    if (!waiter.Read(bill.CurrentOperator) || waiter.Record.DrawerMode == 0) return;
    if (AnyRow(bill, LiesInDrawer)) Drawer_OpenOf(waiter.Record);
}
