#include "sale/close/Closing.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "data/bill/BillNumbers.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Documents.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Issue.h"
#include "sale/table/SplitOff.h"

namespace {

bool SaveOpen(TrackRecord& bill) {
    if (bill.Number == 0) bill.Number = WaitingSaleOf(bill.CurrentOperator);
    return Track_Save(bill.Kind, bill.Number, bill);
}

} // namespace

// From the moment the queue holds the bill it is closed: whatever happens to the till, it comes out of there booked.
CloseResult Bill_CloseHere(TrackRecord& bill, TrackRecord* rest) {
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    ClosedBill closed(bill);
    if (const auto table = SplitOff_Rest(bill)) closed.Bill.Number = table->Number; // its sale, also of added items
    closed.Bill.KeepBill = 0;                                                       // a pre-bill was printed before
    if (rest) closed.Bill.OpenTime ^= 1; // a bill of its own, or the queue would take the open one away
    const auto withdraw = [&](const CloseResult& why) {
        closed.Withdraw();
        if (rest) SplitOff_Forget(closed.Bill);
        return why;
    };
    if (rest && !SplitOff_Begin(closed.Bill, *rest, ForHandheld)) return {CloseStep::Refused};
    if (!Document_Sign(closed.Bill, [&] { return closed.Save(); })) return withdraw({CloseStep::Refused});
    const PrintOutcome paper = Document_Print(closed.Bill);
    if (!WasPrinted(paper.Result)) {
        Document_Cancel(closed.Bill);
        return withdraw({CloseStep::NotPrinted, paper});
    }
    closed.SavePrinted();
    Chrono_DocumentIssued(closed.Bill);
    Chrono_SavePending(closed.Bill);
    closed.ReplaceOpen();
    const bool isBooked = closed.Book();
    closed.Bill.Number = bill.Number;
    bill = closed.Bill;
    const PrintOutcome slip = PrintChangeSlip(bill, document.Record);
    return {isBooked ? CloseStep::Done : CloseStep::NotBookedYet, WasPrinted(slip.Result) ? paper : slip};
}

void Bill_SetTold(TrackRecord& open, const TrackRecord& printed) {
    Track_SetTold(open, printed);
    if (printed.ShortSignature[0]) NF525_MarkTakenBack(open);
}

CloseResult Bill_HandOut(TrackRecord& printed, TrackRecord& open) {
    if (!Document_Sign(printed, [&] { return SaveOpen(open); })) return {CloseStep::Refused};
    const TrackRecord before = open;
    open.DocumentType = printed.DocumentType;
    Bill_SetTold(open, printed);
    SaveOpen(open); // first: its guests may have the paper when the power goes
    const PrintOutcome paper = Document_Print(printed);
    if (!WasPrinted(paper.Result)) {
        Document_Cancel(printed);
        open = before;
        SaveOpen(open);
        return {CloseStep::NotPrinted, paper};
    }
    Chrono_DocumentIssued(printed);
    Chrono_SavePending(open);
    return {CloseStep::Done, paper};
}
