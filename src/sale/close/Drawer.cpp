/*
 * Opens the drawer of the operator who closes the bill, if the document wants it at this moment
 * and a payment other than by card belongs there.
 */
#include "sale/close/Drawer.h"

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "print/devices/CashDrawer.h"

namespace {

bool LiesInDrawer(const TrackRow& row) {
    CPaymentCursor payment;
    if (!Is(row, RowType::Payment) || Payment_IsCard(row) || !payment.Read(row.Item)) return false;
    return payment.Record.IsCash || payment.Record.OpenDrawer;
}

} // namespace

void OpenDrawerFor(const TrackRecord& bill, const DocumentRecord& document, DrawerMoment moment) {
    // Bits are compared: a document set to 3 opens it at both moments, one set to 1 not at
    // OnFinalize.
    if (document.NoFinalize || !(document.OpenDrawer & static_cast<uint8_t>(moment))) return;
    CWaiterCursor waiter;
    if (!waiter.Read(bill.CurrentOperator) || waiter.Record.DrawerMode == 0) return;
    if (AnyRow(bill, LiesInDrawer)) Drawer_OpenOf(waiter.Record);
}
