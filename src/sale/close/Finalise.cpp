#include "sale/close/Finalise.h"

#include "bill/BillDesk.h"
#include "data/bill/BillNumbers.h"
#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/accounts/Accounts.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/files/IdentityChecks.h"
#include "gui/screen/EventRecord.h"
#include "net/client/ClosedBills.h"
#include "net/client/LogOn.h"
#include "print/PrintMessages.h"
#include "print/devices/Dispenser.h"
#include "print/documents/PrintDocument.h"
#include "print/documents/SmallTickets.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/AfterClose.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"

namespace {

bool IsWhole(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.RowCount == 0) return false;
    const int rows = bill.RowCount;
    Track_DropLeadingSubtotal(bill);
    if (bill.RowCount != rows) Track_Recompute(bill);
    if (Track_CheckAmounts(bill)) return true;
    OrderView_Refresh(sale); // the line is marked
    Tell(SaleSays::ValueRefused);
    return false;
}

bool ReadDocument(CDocumentCursor& document, uint16_t number) {
    if (number == NoDocument) {
        document.Record.DisablePrinting = 1;
        return true;
    }
    if (document.Read(number)) return true;
    Tell(CloseSays::NotFound, {Stringx("|t #|i", {Word("Document"), number})});
    return false;
}

// Whoever erased the printer of the receipts sells on, but not without a word.
void ReadPrinter(CPrinterCursor& printer, const DocumentRecord& document) {
    if (printer.Read(document.Printer) || document.Printer == 0 || document.DisablePrinting) return;
    Tell(CloseSays::NotFound, {Stringx("|t #|i", {Word("Printer"), document.Printer})});
}

bool MayClose(const TrackRecord& bill, const DocumentRecord& document) {
    if (document.NoFinalize && IsCounterSale(bill) && bill.RoomText[0] == 0 && !bill.ClosedOnce) return false;
    if (document.NoFinalize && !Document_PreBillsAreOn()) {
        Tell(NotEnabled);
        return false;
    }
    CWaiterCursor waiter;
    waiter.Read(bill.CurrentOperator);
    const bool learns = waiter.Record.Training || bill.Training;
    const bool fits = learns == document.TrainingDocument; // who learns prints nothing else
    if (fits && (!learns || Document_PrintsTraining(document))) return true;
    Tell(CloseSays::NotAllowed, {waiter.Name});
    return false;
}

void Stamp(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    sale.Event.ClosedTotal = sale.Event.ClosedChange = 0;
    if (bill.OpenDate == 0) {
        bill.OpenDate = bill.StampDate = Date_TodayYYMMDD();
        bill.OpenTime = bill.StampTime = Time_NowHHMMSS();
    }
    if (IsCounterSale(bill) && Setup().PrintingOnCounter && bill.DocumentNumber == 0) {
        SystemData_NextDocumentNumber();
        bill.DocumentNumber = SystemData_GetDocumentNumber();
    }
    bill.DocumentType = document.Number;
    bill.Training = document.Record.TrainingDocument;
    bill.EntryTerminal = Setup().PosNumber;
    bill.CloseStamp = 0;
    bill.ShortSignature[0] = 0;
    bill.DocumentPrinted = 0;
    const bool ownerKeepsBill = document.Record.NoFinalize || Setup().ReportToOwner >= 2;
    if (bill.Waiter == 0 || !ownerKeepsBill) bill.Waiter = bill.CurrentOperator;
    Track_RegisterOrderRound(bill, bill.SavedRowCount, false);
}

bool TellKitchen(TrackRecord& bill, const DocumentRecord& document) {
    const bool cooksForCounter = Setup().PrintingOnCounter && !document.NoFinalize;
    if (!IsTableBill(bill) && !cooksForCounter && !bill.ClosedOnce) return true;
    const WaitBox wait(CloseSays::Executing, {"KP Printing"});
    return Kitchen_Tell(SendToKitchen(bill, KitchenTicket::TakenBack)) &&
           Kitchen_Tell(SendToKitchen(bill, KitchenTicket::Order));
}

bool HasCustomer(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    if (bill.Customer == 0) {
        if (!Bill_AskCustomer(sale, document.Number)) return false;
        if (bill.Customer && bill.AskEmployee) Track_EnterEmployeeName(bill);
    }
    if (bill.Customer && !NF525_DocumentNeedsCompany(document.Number, bill.Customer)) {
        Tell(CloseSays::DataIncomplete);
        return false;
    }
    if (!document.Record.Suspended) return true;
    const auto account = CustomerAccount_Find(bill.Customer);
    const auto balance = account ? std::optional(account->Balance) : std::nullopt;
    return Customer_CheckSpendingLimit(bill.Customer, bill.RunningTotal, balance);
}

bool PrinterIsReady(const DocumentRecord& document) {
    const PrintOutcome printer = Document_Probe(document);
    if (printer.Why != PrinterState::ClosureDue) return Print_Tell(printer);
    Tell(CloseSays::ClosureDue);
    return false;
}

bool TellResult(const CloseResult& result, const CDocumentCursor& document) {
    if (result.Reached == CloseStep::Refused)
        Tell(CloseSays::NotStored, {document.Name});
    else
        Print_Tell(result.Paper);
    if (result.Reached == CloseStep::NotBookedYet) Tell(SaleSays::Failure, {"Journal"}); // the queue goes on trying
    return result.IsClosed();
}

bool Close(TrackRecord& bill, const CDocumentCursor& document) {
    const WaitBox wait(CloseSays::Executing, {document.Name});
    if (Setup().DovovoTicket && IsCounterSale(bill)) {
        const PrintOutcome ticket = Print_Document(bill, DocumentCode::CounterTicket);
        if (!WasPrinted(ticket.Result)) return TellResult({CloseStep::NotPrinted, ticket}, document);
    }
    return TellResult(Bill_CloseHere(bill), document);
}

// The guest sees what is to be paid, and the bill stays open as it was before.
bool HandOut(TrackRecord& bill, const CDocumentCursor& document, TrackRecord open) {
    const WaitBox wait(CloseSays::Executing, {document.Name});
    if (!TellResult(Bill_HandOut(bill, open), document)) return false;
    bill = open;
    return true;
}

Finalised CloseAtServer(TrackRecord& bill, const CDocumentCursor& document) {
    const WaitBox wait(CloseSays::Executing, {document.Name});
    switch (Client_CloseBill(bill, document.Number)) {
    case ServerClose::Closed:
        if (bill.HasCardPayment && document.Record.DisablePrinting) CardSlip_Print(bill, Setup().TicketPrinter);
        PrintChangeSlip(bill, document.Record);
        return Finalised::Yes;
    case ServerClose::AskSeat: return Finalised::AskSeat;
    case ServerClose::NotPrinted:
    case ServerClose::InUse: break;
    case ServerClose::NoStock: Tell(CloseSays::NoStock); break;
    case ServerClose::NoAnswer: Tell(CloseSays::NotNow, {document.Name}); break;
    }
    return Finalised::No;
}

// All that can refuse the document comes before the kitchen begins to cook.
bool GetReady(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    Track_GroupRowsByCourse(bill);
    Track_StopPartlySentPrinting(bill);
    OpenDrawerFor(bill, document.Record, DrawerMoment::OnRequest);
    if (!HasCustomer(sale, document)) return false;
    if (Till_AsksServer()) return true; // the server prints and books
    if (!PrinterIsReady(document.Record) || !Books_AreReady(bill)) return false;
    if (!TellKitchen(bill, document.Record)) return false;
    Dispenser_Serve(bill);
    return true;
}

Finalised CloseOrHandOut(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    if (!document.Record.NoFinalize) Bill_ComputeChange(sale);
    const TrackRecord before = bill;
    const bool isStoredAsPrinted = Till_AsksServer() && document.Record.NoFinalize;
    if (!isStoredAsPrinted) Bill_AddTruncationRows(bill);
    if (Till_AsksServer()) return CloseAtServer(bill, document);
    const bool done = document.Record.NoFinalize ? HandOut(bill, document, before) : Close(bill, document);
    return done ? Finalised::Yes : Finalised::No;
}

// Fiscal printers are slow: what is sold over the counter is printed while the next guest is served.
bool Enqueue(Sale& sale, const CDocumentCursor& document) {
    const bool givesSlip = !document.Record.NoFinalize && Bill_ComputeChange(sale);
    TrackRecord closed = sale.Bill;
    closed.Waiter = closed.CurrentOperator;
    closed.State = BillState::Recalled;
    closed.KeepBill = document.Record.NoFinalize;
    const bool isSale = closed.RunningTotal != 0 || AnyRow(closed, LineRows); // offered items cost nothing
    if (isSale && !TrackQueue_Put(closed)) return false;

    sale.Bill = closed;
    if (givesSlip) PrintChangeSlip(closed, document.Record);
    if (closed.RunningTotal != 0)
        Closed_Show(sale.Event, closed, document.Record);
    else
        Bill_ShowLastTotals(Bill_LastTotals());
    Closed_GoOn(sale, document.Record, !closed.KeepBill);
    if (document.Record.OpenDrawer)
        OpenDrawerFor(closed, document.Record, static_cast<DrawerMoment>(document.Record.OpenDrawer));
    return true;
}

// The server keeps what is still to be paid. For it no seat is the last one before that has paid. False also when it
// tells that this seat has paid already.
bool StoreSeats(TrackRecord& bill) {
    const int seat = bill.SeatFilter;
    const bool isLast = bill.LastSeat;
    bill.LastSeat = 0;
    const bool isStored = Bills().Store(bill);
    bill.LastSeat = isLast;
    return isStored && bill.SeatFilter == seat;
}

bool IsQueued(const TrackRecord& bill, const CPrinterCursor& printer) {
    return !Till_IsClient() && bill.Number == 0 && printer.Record.Type == PrinterType::FiscalA &&
           TrackQueue_IsRunning();
}

} // namespace

bool Bill_AskCustomer(Sale& sale, uint16_t number) {
    CDocumentCursor document;
    if (sale.Bill.Customer || !document.Read(number) || !document.Record.AlwaysCustomer) return true;
    Tell(CloseSays::CustomerNeeded);
    const uint16_t key = std::exchange(sale.Event.KeyId, 0);
    const RegEntry typed = sale.Entry; // what the guest gives
    Reg_ResetEntry(sale.Event, sale.Entry);
    const Assigned assigned = Reg_AssignCustomer(sale);
    sale.Event.KeyId = key;
    sale.Entry = typed;
    OrderView_Refresh(sale); // his discount
    return assigned == Assigned::Yes && sale.Bill.Customer != 0;
}

Finalised Bill_Finalise(Sale& shown, uint16_t number, bool keepBill) {
    if (shown.Bill.PromotionCard && !Fidelity_OfferDiscount(shown)) return Finalised::No;
    TrackRecord ofSeat;
    const bool isSeat = shown.Bill.SeatFilter != 0;
    if (isSeat && Till_AsksServer() && !StoreSeats(shown.Bill)) return Finalised::No;
    if (isSeat && !Track_CopySeat(ofSeat, shown.Bill)) return Finalised::No;
    Sale sale{shown.Event, isSeat ? ofSeat : shown.Bill, shown.Entry};
    TrackRecord& bill = sale.Bill;

    CDocumentCursor document;
    if (!IsWhole(sale) || !ReadDocument(document, number) || !MayClose(bill, document.Record)) return Finalised::No;
    Stamp(sale, document);
    CPrinterCursor printer;
    ReadPrinter(printer, document.Record);
    if (IsQueued(bill, printer) && Enqueue(sale, document)) return Finalised::No;
    if (!GetReady(sale, document)) return Finalised::No;
    const Finalised result = CloseOrHandOut(sale, document);
    if (result != Finalised::Yes) return result;

    const TrackRecord closed = bill;
    Closed_Show(shown.Event, bill, document.Record);
    const bool goesOn = keepBill || isSeat || (document.Record.NoFinalize && bill.ClosedOnce);
    Closed_GoOn(shown, document.Record, !goesOn);
    if (isSeat) {
        Track_NextSeatBill(shown.Bill);
        Track_Recompute(shown.Bill);
        Reg_ResetEntry(shown.Entry);
        OrderView_Refresh(shown);
    }
    OpenDrawerFor(closed, document.Record, DrawerMoment::OnFinalize);
    return Finalised::Yes;
}
