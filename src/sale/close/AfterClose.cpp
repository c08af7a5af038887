#include "sale/close/AfterClose.h"

#include "bill/SalesDesk.h"
#include "bill/TrackTotals.h"
#include "customers/DocumentMail.h"
#include "customers/mail/MailQueue.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/Documents.h"
#include "data/records/EmailSettings.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusBar.h"
#include "print/devices/CustomerDisplay.h"
#include "sale/pay/Payments.h"
#include "sale/screen/OrderView.h"
#include "zones/Screens.h"

namespace {

struct {
    int32_t Last = 0, BeforeLast = 0;
} Totals;

Stringx MoneyLine(const char* what, int32_t money) { return {"|12a|8E", {Word(what), money}}; }

void ShowToCustomer(int32_t total, const Stringx& change) {
    CustomerDisplay_ShowLines(Stringx("|12a|8E", {Stringx("|t |t", {Word("Total"), Currency_Text()}), total}), change);
}

} // namespace

void Closed_Show(EventRecord& event, const TrackRecord& bill, const DocumentRecord& document) {
    const int32_t change = bill.HotelOrderNumber ? 0 : Bill_MoneyBack(bill); // what is on a room is not owed here
    const bool isPaidBack = change > 0 && !document.NoFinalize;
    if (bill.ServiceMode != BillOffer::Whole || isPaidBack) {
        event.ClosedTotal = bill.RunningTotal;
        event.ClosedChange = change;
        if (!document.NoFinalize) SaleView().ShowChange(bill.RunningTotal, change); // with what his customer got off
    }
    Totals = {bill.RunningTotal, Totals.Last};
    if (IsCounterSale(bill) && !document.NoFinalize) Sales().CountCounterSale();
    if (!CustomerDisplay_ShowsSales()) return;
    if (bill.Training) return CustomerDisplay_ShowIdle();
    ShowToCustomer(Bill_Payable(bill), document.NoFinalize ? Stringx() : MoneyLine("Change  ", change));
}

void Refund_Show(const TrackRecord& refund) {
    const int32_t total = -refund.RunningTotal;
    int32_t change = refund.RunningTotal, credit = 0;
    for (const TrackRow& row : Rows(refund)) { // but what goes back to his card or his account
        if (!Is(row, RowType::Payment) || row.Sent) continue;
        change -= static_cast<int32_t>(row.Amount);
        if (row.Item == PaymentAccount) credit += static_cast<int32_t>(row.Amount);
    }
    change = std::max(change, 0);
    // Else who has only read a member's card pays him out of the drawer, too.
    credit ? SaleView().ShowCredit(total, credit) : SaleView().ShowChange(total, change);
    if (!CustomerDisplay_ShowsSales() || refund.Training) return;
    ShowToCustomer(total, credit ? MoneyLine("Sospesi", credit) : MoneyLine("Change  ", change));
}

void Void_Show(const TrackRecord& bill, int32_t voided, int32_t left) {
    if (!CustomerDisplay_ShowsSales() || bill.Training) return;
    CustomerDisplay_ShowLines(Stringx("|t|12_|8E", {Word("Void/refund"), voided}),
                              Stringx("|t|12_|8E", {Word("Total "), left}));
}

void Closed_GoOn(Sale& sale, const CDocumentCursor& closedBy, bool newBill) {
    EventRecord& event = sale.Event;
    const DocumentRecord& document = closedBy.Record;
    event.CounterAfterBill = Setup().CounterModeWindow && IsCounterSale(sale.Bill) && !document.NoFinalize;
    // By itself. Where the shop has no mail account, the waiter reads that it has failed.
    const bool isSent = !document.NoFinalize && Customer_GetsDocumentsByMail(sale.Bill.Customer) &&
                        (Till_IsClient() || EmailSettings_Read());
    if (newBill && event.SendByMail && !document.TrainingDocument && !isSent) {
        sale.Bill.DocumentType = closedBy.Number; // a server has opened the table again after its pre-bill
        Customer_SendDocByEmail(sale.Bill);
    }
    if (document.NoFinalize) sale.Bill.CloseStamp = 0; // what closes it has a number of its own
    if (newBill) Reg_LeaveTable(event, sale.Bill, sale.Entry);
    if (SystemData.PendingTable != 0) Screen_GoTo(event, Screens::TableSplit);
    SaleView().Show(sale.Bill, false); // who has paid still reads his change
}

void Bill_ShowLastTotals(int32_t amount) {
    if (!CustomerDisplay_ShowsSales()) return;
    CustomerDisplay_ShowLines(Stringx("|20A", {"Total (I + II)"}), Stringx("|t|12_|8E", {Currency_Text(), amount}));
}

int32_t Bill_LastTotals() { return Totals.Last + Totals.BeforeLast; }
