// How a till that keeps its bills itself closes them.
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "print/PrintMessages.h"
#include "print/devices/Dispenser.h"
#include "print/documents/KitchenOrders.h"
#include "reports/booking/BookBill.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/Payments.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/InHand.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/StoredBill.h"

namespace {

bool IsCooked(const TrackRecord& bill, const DocumentRecord& document) {
    return IsTableBill(bill) || (Setup().PrintingOnCounter && !document.NoFinalize) || bill.ClosedOnce;
}

// Before the guests pay, which may fail. Of a part the stored bill tells.
bool IsMadeFirst(const TrackRecord& bill, const DocumentRecord& document) {
    const bool isMade = IsCooked(bill, document) || bill.CreditMode == Dispensed::Due;
    const bool hasNews = bill.Changed || AnyRow(bill, [](const TrackRow& row) { return LineRows(row) && !row.Saved; });
    return isMade && hasNews && !IsPartOfBill(bill);
}

// The guest may still take it back.
bool IsTypedIn(const TrackRow& row) { return Is(row, RowType::Payment) && !row.Saved; }

// For a sale at the counter there is one place for each waiter: what waits there already is not lost for it.
bool StoreUnpaid(TrackRecord bill, bool isAtPrinters = false) {
    if (isAtPrinters) KitchenOrders_NoteCut(bill);
    const BillKey place = Bill_PlaceOf(bill);
    TrackHeader there;
    const bool isTaken = bill.Number == 0 && Track_LoadHeader(place.Kind, place.Number, there) && there.RowCount;
    if (isTaken && !IsSameBill(there, bill)) return true;
    Track_DropAdded(bill);
    if (DropRows(bill, IsTypedIn)) Track_Recompute(bill);
    bill.Number = place.Number;
    return Track_Save(place.Kind, place.Number, bill);
}

// What was made for one seat of a stored bill.
void StoreMade(const TrackRecord& ofSeat) {
    TrackRecord open{};
    if (!Track_Load(ofSeat.Kind, ofSeat.Number, open) || !IsSameBill(open, ofSeat)) return;
    Track_TakeMade(open, ofSeat);
    Track_Save(open.Kind, open.Number, open);
}

// The guests still have to pay for what was made.
void StayOpen(TrackRecord& bill) {
    if (IsPartOfBill(bill) || !Bill_IsStillOpen(bill)) return;
    Track_DropAdded(bill);
    bill.Number = Bill_PlaceOf(bill).Number;
    bill.State = BillState::Recalled;
    bill.SavedRowCount = 0;
    for (TrackRow& row : Rows(bill)) {
        row.Saved = !IsTypedIn(row);
        bill.SavedRowCount += row.Saved;
    }
}

// The bill is on the disk before anybody begins to make something, and once more with what they have begun.
bool TellKitchen(TrackRecord& bill, const DocumentRecord& document) {
    if (!document.NoFinalize) Track_OrderHeld(bill);
    const bool isStored = IsMadeFirst(bill, document), isSeat = bill.SeatFilter != 0;
    const bool isCooked = IsCooked(bill, document);
    if (isStored && !StoreUnpaid(bill, isCooked && bill.OrderDue)) return Tell(CloseSays::NotStored), false;
    PrintOutcome kitchen;
    if (isCooked) {
        const WaitBox wait(CloseSays::Executing, {Word("KP Printing")});
        kitchen = Kitchen_SendNews(bill);
    }
    if (WasPrinted(kitchen.Result)) Dispenser_Serve(bill);
    if (isStored) StoreUnpaid(bill);
    if (isSeat) StoreMade(bill);
    return Kitchen_Tell(kitchen);
}

bool PrinterIsReady(const DocumentRecord& document) {
    const PrintOutcome printer = Document_Probe(document);
    if (printer.Why != PrinterState::ClosureDue) return Print_Tell(printer);
    Tell(CloseSays::ClosureDue);
    return false;
}

bool TellResult(const CloseResult& result, const Stringx& document) {
    if (result.Reached == CloseStep::Refused)
        Tell(CloseSays::NotStored, {document});
    else
        Print_Tell(result.Paper);
    if (result.Reached == CloseStep::NotBookedYet)
        Tell(SaleSays::Failure, {Word("Journal")}); // the queue goes on trying
    return result.IsClosed();
}

bool CloseWhole(TrackRecord& bill, const CDocumentCursor& document, TrackRecord open) {
    const WaitBox wait(CloseSays::Executing, {document.Name});
    const CloseResult result = Bill_CloseHere(bill);
    if (!result.IsClosed() && !open.SeatFilter) { // the power may go while the waiter reads why
        StayOpen(open);
        InHand_Keep(open);
    }
    return TellResult(result, document.Name);
}

// The guest sees what is to be paid, and the bill stays open as it was before.
bool HandOut(TrackRecord& bill, const CDocumentCursor& document, TrackRecord open) {
    const WaitBox wait(CloseSays::Executing, {document.Name});
    if (!TellResult(Bill_HandOut(bill, open), document.Name)) return false;
    const uint32_t number = bill.CloseStamp;
    bill = open;
    bill.CloseStamp = number; // by which it is found for a mail
    return true;
}

} // namespace

bool OwnBillDesk::BooksAreReady(const TrackRecord& bill) { return Books_AreReady(bill); }

bool OwnBillDesk::GetReady(TrackRecord& bill, const DocumentRecord& document) {
    // The queue's printer may be at the sale before.
    if (!TrackQueue_Takes(bill, document) && !PrinterIsReady(document)) return false;
    if (!BooksAreReady(bill)) return false;
    const bool isTold = [&] {
        const PartAtItsTable place(bill);
        return TellKitchen(bill, document);
    }();
    if (isTold) return true;
    StayOpen(bill);
    return false;
}

CloseAnswer OwnBillDesk::Close(TrackRecord& bill, const CDocumentCursor& document) {
    const TrackRecord before = bill;
    if (!document.Record.NoFinalize) Bill_AddTruncationRows(bill);
    const bool isDone =
        document.Record.NoFinalize ? HandOut(bill, document, before) : CloseWhole(bill, document, before);
    if (isDone) return CloseAnswer::Closed;
    bill = before;
    StayOpen(bill);
    return CloseAnswer::Refused;
}

bool OwnBillDesk::ClosePart(TrackRecord part, const CDocumentCursor& document) {
    PrintOutcome paper;
    const SettledCheck result = [&] {
        const WaitBox wait(CloseSays::Executing, {document.Name});
        return Bill_CloseSettled(part, {.Paper = &paper});
    }();
    Print_Tell(paper);
    return result == SettledCheck::Fine;
}

bool OwnBillDesk::CloseRefund(TrackRecord& refund) {
    CDocumentCursor document;
    if (document.Read(refund.DocumentType) && !PrinterIsReady(document.Record)) return false;
    if (!TellResult(Bill_CloseHere(refund), Word("Refund"))) return false;
    Dispenser_Serve(refund);
    return true;
}

// The bar makes what the guest who pays next has ordered. His bill finds the stored one by its opening time.
bool OwnBillDesk::StoreSeats(TrackRecord& bill) {
    Track_StampOpening(bill);
    TrackRecord unpaid = bill;
    unpaid.LastSeat = 0; // before it has paid
    Track_DropAdded(unpaid);
    if (Store(unpaid)) return true;
    Tell(CloseSays::NotStored);
    return false;
}

// The kitchen was told guest by guest.
bool OwnBillDesk::EndSeats(TrackRecord& bill) { return Statistics_BookTakenBack(bill) && Drop(bill); }

void OwnBillDesk::CountCounterSale() { ++SystemData.CounterSales; }
