/*
 * Takes the bill of the sales screen, or that of one seat, from the chosen document to whatever
 * comes next. Bill_Finalise checks rows, document and practice mode, stamps the bill and lets a
 * desk get ready; this till's own desk sees to printer, books and kitchen there. Only then does
 * the bill go to the queue or to Sales(), and both ways go on through Closed_GoOn. A bill that
 * could not be closed gets its owner back and keeps what the kitchen has already heard of.
 */
#include "sale/close/Finalise.h"

#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/SalesDesk.h"
#include "bill/TrackTotals.h"
#include "customers/Slip.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/files/IdentityChecks.h"
#include "gui/input/Touch.h"
#include "gui/screen/EventRecord.h"
#include "print/PrintMessages.h"
#include "print/documents/PaperNote.h"
#include "print/documents/PrintDocument.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/AfterClose.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/SaleStatus.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/SplitOff.h"
#include "sale/table/split/TableSplitScreen.h"

namespace {

// An empty bill is refused without a message. Dropping a leading subtotal changes the row count,
// and only then are the totals worked out again, before the amounts are checked.
bool IsWhole(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.RowCount == 0) return false;
    const int rows = bill.RowCount;
    Track_DropLeadingSubtotal(bill);
    if (bill.RowCount != rows) Track_Recompute(bill);
    if (Track_CheckAmounts(bill)) return true;
    OrderView_Refresh(sale); // the line is marked
    Tell(bill.RunningTotal < 0 ? KeySays::SubtotalInTheWay : SaleSays::ValueRefused);
    return false;
}

// For NoDocument nothing is read: the record only gets DisablePrinting, so that TellMissingPrinter
// stays silent and the closing goes on without paper.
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
void TellMissingPrinter(const DocumentRecord& document) {
    CPrinterCursor printer;
    if (printer.Read(document.Printer) || document.Printer == 0 || document.DisablePrinting) return;
    Tell(CloseSays::NotFound, {Stringx("|t #|i", {Word("Printer"), document.Printer})});
}

// A pre-bill needs a table: a counter sale gets one only if it has a room text or was closed once
// before. Whether pre-bills are enabled at all is asked next, and practice last.
bool MayClose(const TrackRecord& bill, const DocumentRecord& document) {
    if (document.NoFinalize && IsCounterSale(bill) && bill.RoomText[0] == 0 && !bill.ClosedOnce) {
        Tell(SaleSays::NotNow, {Word("only tables have it")});
        return false;
    }
    if (document.NoFinalize && !Document_PreBillsAreOn()) {
        Tell(NotEnabled);
        return false;
    }
    return Document_FitsPractice(bill, document);
}

void Stamp(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    sale.Event.ClosedTotal = sale.Event.ClosedChange = 0;
    Track_StampOpening(bill);
    // A bill that has its counter number keeps it; only one with 0 draws the next.
    if (IsCounterSale(bill) && Setup().PrintingOnCounter && bill.DocumentNumber == 0) {
        SystemData_NextDocumentNumber();
        bill.DocumentNumber = SystemData_GetDocumentNumber();
    }
    bill.DocumentType = document.Number;
    bill.Training = document.Record.TrainingDocument;
    bill.EntryTerminal = Setup().PosNumber;
    // Document_Sign draws a new number only for a bill whose CloseStamp is 0, so a stamp left from
    // an earlier pre-bill has to go.
    bill.CloseStamp = 0;
    bill.ShortSignature[0] = 0;
    bill.DocumentPrinted = 0;
    // With waiter 3 and operator 5, a receipt goes to 5 as long as ReportToOwner is below 2. From
    // 2 on, or for a pre-bill, it stays with 3. A bill without a waiter gets the operator in any
    // case.
    const bool ownerKeepsBill = document.Record.NoFinalize || Setup().ReportToOwner >= 2;
    if (bill.Waiter == 0 || !ownerKeepsBill) bill.Waiter = bill.CurrentOperator;
    Track_RegisterOrderRound(bill, bill.SavedRowCount, false);
}

bool HasCustomer(Sale& sale, const CDocumentCursor& document) {
    TrackRecord& bill = sale.Bill;
    if (bill.Customer == 0) {
        if (!Bill_AskCustomer(sale, document.Number)) return false;
        // Bill_AskCustomer also agrees when the document needs nobody, so Customer may still be 0
        // here.
        if (bill.Customer && bill.AskEmployee) Track_EnterEmployeeName(bill);
    }
    if (bill.Customer && document.Number && !NF525_DocumentNeedsCompany(document.Number, bill.Customer)) {
        Tell(CloseSays::DataIncomplete);
        return false;
    }
    return !document.Record.Suspended || Customer_CheckSpendingLimit(bill.Customer, bill.RunningTotal);
}

bool GetReady(Sale& sale, const CDocumentCursor& document, SalesDesk& desk) {
    TrackRecord& bill = sale.Bill;
    // The rows get their final order before the desk sees them, since getting ready may already
    // send them to the kitchen.
    Track_JoinMenus(bill);
    Track_GroupRowsByCourse(bill);
    OpenDrawerFor(bill, document.Record, DrawerMoment::OnRequest);
    return HasCustomer(sale, document) && desk.GetReady(bill, document.Record);
}

// Fiscal printers are slow: what is sold over the counter is printed while the next guest is served.
bool Enqueue(Sale& sale, const CDocumentCursor& document) {
    const bool givesSlip = !document.Record.NoFinalize && Bill_ComputeChange(sale);
    if (!document.Record.NoFinalize) Bill_AddTruncationRows(sale.Bill);
    // The queue gets a copy that belongs to the operator. The bill on the screen takes over these
    // changes only once the copy is stored.
    TrackRecord closed = sale.Bill;
    closed.Waiter = closed.CurrentOperator;
    closed.State = BillState::Recalled;
    closed.KeepBill = document.Record.NoFinalize;
    // A total of 0 with an offered item still goes to the queue. Without any such row there is
    // nothing to book, and the screen just goes on.
    const bool isSale = closed.RunningTotal != 0 || AnyRow(closed, LineRows); // offered items cost nothing
    // After false, Bill_Finalise closes the bill at once through Sales().
    if (isSale && !TrackQueue_Put(closed)) return false;

    sale.Bill = closed;
    if (givesSlip) Print_Tell(PrintChangeSlip(closed, document.Record));
    if (closed.RunningTotal != 0)
        Closed_Show(sale.Event, closed, document.Record);
    else
        Bill_ShowLastTotals(Bill_LastTotals());
    Closed_GoOn(sale, document, !closed.KeepBill);
    OpenDrawerFor(closed, document.Record, DrawerMoment::OnFinalize);
    return true;
}

// What was added to a part of a table isn't stored, but the kitchen may have it, and hears of each change from now on.
void KeepMade(TrackRecord& open) {
    const int made = FindRowBack(open, [](const TrackRow& row) { return LineRows(row) && row.Sent; });
    // An index becomes a count: if the last row that was sent has index 4, at least 5 rows count
    // as saved, and a higher count stays. The unary plus makes an int of the count, as std::max
    // wants both of one type.
    if (SplitOff_Rest(open)) open.SavedRowCount = static_cast<uint8_t>(std::max(made + 1, +open.SavedRowCount));
}

bool TakeSeat(TrackRecord& ofSeat, TrackRecord& bill) {
    // Storing comes first. This till's own desk stamps the opening time there, by which a seat's
    // bill finds the stored one, so the copy must be taken afterwards.
    if (!Sales().StoreSeats(bill) || !Track_CopySeat(ofSeat, bill)) return false;
    Bill_KeepTips(ofSeat, bill.VoucherExcess);
    return true;
}

void ShowNextSeat(Sale& sale) {
    Track_NextSeatBill(sale.Bill);
    // The bill now stands at another seat, so the totals have to follow before it is shown.
    Track_Recompute(sale.Bill);
    SaleStatus::ShowCustomer("");
    Reg_ResetEntry(sale.Entry);
    SaleView().Show(sale.Bill, false);
    Touch_ChangeScreen(); // a second tap on "Receipt" would close his bill, too
}

} // namespace

bool Document_FitsPractice(const TrackRecord& bill, const DocumentRecord& document) {
    // Both must be practice or neither. For practice the printer must also be one that doesn't
    // count it as a sale.
    const bool fits = bill.Training == document.TrainingDocument;
    if (fits && (!bill.Training || Document_PrintsTraining(document))) return true;
    CWaiterCursor waiter;
    waiter.Read(bill.CurrentOperator);
    CDocumentCursor practice;
    // A trainee who chose an ordinary document is told which one he needs, if there is one. In the
    // other cases the message only names the waiter and the training.
    if (bill.Training && !fits && practice.Read(Document_For(bill, 0)))
        Tell(CloseSays::NotAllowed, {Stringx("|t (|t: |t)", {waiter.Name, Word("needs"), practice.Name})});
    else
        Tell(CloseSays::NotAllowed, {Stringx("|t (|t)", {waiter.Name, Word("Training")})});
    return false;
}

// There is room for a few only. A pre-bill is that of the whole table.
bool Document_HasKeyFor(const TrackRecord& bill, const DocumentRecord& document) {
    // A trainee still gets the keys of ordinary documents here; Document_FitsPractice decides when
    // one is used.
    const bool isRefused = document.TrainingDocument && !bill.Training;
    return !document.Invisible && !document.NoFinalize && !isRefused;
}

// True means that the closing may go on, not that there is a customer: a document that can't be
// read or doesn't ask for one passes as well.
bool Bill_AskCustomer(Sale& sale, uint16_t number) {
    CDocumentCursor document;
    if (!document.Read(number) || !document.Record.AlwaysCustomer) return true;
    if (sale.Bill.RowCount == 0) // it was paid before: who is chosen would be the next guest
        return Bill_TellPayments(PaymentCheck::NothingToPay), false;
    if (sale.Bill.Customer) return true;
    Tell(CloseSays::CustomerNeeded);
    // Key and entry are put aside because choosing a customer uses both. If 50 was typed as the
    // guest's money, it comes back only when somebody was chosen and the document isn't Suspended.
    const uint16_t key = std::exchange(sale.Event.KeyId, 0);
    const RegEntry typed = sale.Entry; // what the guest gives
    Reg_ResetEntry(sale.Event, sale.Entry);
    const Assigned assigned = Reg_AssignCustomer(sale);
    const bool isChosen = assigned == Assigned::Yes && sale.Bill.Customer != 0;
    if (assigned != Assigned::OpensAccount) sale.Event.KeyId = key; // else it names whose
    // Else the page no longer shows it, and the next key would take it. An account takes no money.
    if (isChosen && !document.Record.Suspended) sale.Entry = typed;
    OrderView_Refresh(sale); // his discount
    return isChosen;
}

uint16_t Document_For(const TrackRecord& bill, uint16_t named) {
    if (!bill.Training) return named;
    // The first practice document in the table that isn't a pre-bill wins, whatever was named. 0
    // means that there is none.
    for (const auto& document : Table<DocumentRecord>())
        if (document.Record.TrainingDocument && !document.Record.NoFinalize) return document.Number;
    return 0;
}

Finalised Bill_Finalise(Sale& shown, uint16_t number, bool keepBill) {
    // The discount has to be on the bill before a seat is copied from it and the amounts are
    // checked.
    if (shown.Bill.PromotionCard && !Fidelity_OfferDiscount(shown)) return Finalised::No;
    TrackRecord ofSeat;
    const bool isSeat = shown.Bill.SeatFilter != 0;
    if (isSeat && !TakeSeat(ofSeat, shown.Bill)) return Finalised::No;
    Sale sale{shown.Event, isSeat ? ofSeat : shown.Bill, shown.Entry};
    TrackRecord& bill = sale.Bill;

    CDocumentCursor document;
    if (!IsWhole(sale) || !ReadDocument(document, number) || !MayClose(bill, document.Record)) return Finalised::No;
    // The owner is remembered here, before Stamp may put the operator in his place.
    const auto staysOpen = [&, owner = +bill.Waiter] { // whose table it is, whoever was to take the money
        if (owner) bill.Waiter = owner;
        KeepMade(bill);
    };
    Stamp(sale, document);
    TellMissingPrinter(document.Record);
    // By this till itself, whatever its role is. Who gets a mail waits for the number of his receipt.
    const bool isQueued = !shown.Event.SendByMail && TrackQueue_Takes(bill, document.Record);
    OwnBillDesk own;
    const bool isReady = GetReady(sale, document, isQueued ? own : Sales());
    // This comes before isReady is looked at: even if getting ready failed, the kitchen may have
    // begun on this seat, and the whole table's bill must know.
    if (isSeat) Track_TakeMade(shown.Bill, bill);
    if (!isReady) return staysOpen(), Finalised::No;
    if (!TableScreen_NotePaid(bill)) return Tell(KeySays::NoMemory), Finalised::No;
    if (isQueued && Enqueue(sale, document)) return Finalised::No;
    if (!document.Record.NoFinalize) Bill_ComputeChange(sale);
    const bool hasTicket = Setup().DovovoTicket && IsCounterSale(bill) && !document.Record.NoFinalize;
    std::optional<PaperNote> ticket;
    if (hasTicket) ticket.emplace(Stringx("|t |t", {Word("Counter Mode"), Money_Text(bill.RunningTotal, 0)}));
    const CloseAnswer answer = Sales().Close(bill, document);
    if (answer != CloseAnswer::Closed) {
        staysOpen();
        return answer == CloseAnswer::AskSeat ? Finalised::AskSeat : Finalised::No;
    }

    if (hasTicket) Print_Tell(Print_Document(bill, DocumentCode::CounterTicket)); // he has paid for it by now
    // Closed_GoOn may clear the bill, but the drawer still depends on its payments, so a copy is
    // kept for the end.
    const TrackRecord closed = bill;
    Closed_Show(shown.Event, bill, document.Record);
    // The bill isn't finished on the screen if the caller keeps it, if other seats follow, or if a
    // pre-bill was printed for one that was closed before.
    const bool goesOn = keepBill || isSeat || (document.Record.NoFinalize && bill.ClosedOnce);
    Closed_GoOn(shown, document, !goesOn);
    if (isSeat) ShowNextSeat(shown);
    OpenDrawerFor(closed, document.Record, DrawerMoment::OnFinalize);
    return Finalised::Yes;
}
