/*
 * Closes a bill whose payments are already on it, whether its document is printed here or has been
 * printed before. The document, customer and payment are checked first. The work then goes on in a
 * ClosedBill copy, which is saved and signed, then printed, and withdrawn when one of these steps
 * fails. After success the caller's bill is overwritten from the copy.
 */
#include "bill/TrackPayments.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/system/SetupRecord.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Drawer.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"
#include "sale/table/SplitOff.h"

namespace {

// French guests see on each part what VAT it bears: the bill's own totals then follow from the parts.
void TakePartVat(TrackRecord& bill) {
    // Clearing HasPartVat at the end keeps a second call from correcting the totals twice.
    if (!bill.HasPartVat || Setup().Country != Region::France) return;
    for (int i = 0; i < 8; ++i) {
        const int32_t gross = bill.PartGross[i], net = bill.PartNet[i];
        // The total moves by what the parts differ from the old base and VAT: gross 1200 against
        // 999 + 200 adds 1. This has to come before both are overwritten.
        bill.RunningTotal += gross - bill.VatBase[i] - bill.VatAmount[i];
        bill.VatBase[i] = net;
        bill.VatAmount[i] = gross - net;
    }
    for (TrackRow& row : Rows(bill)) {
        // VatCode indexes PartGross, which is read for codes 0 to 7 here, so rows with a higher
        // code keep their amount.
        if (Is(row, RowType::FixedText) && row.VatCode < 8) row.Amount = RowAmount(bill.PartGross[row.VatCode]);
    }
    bill.HasPartVat = 0;
}

} // namespace

SettledCheck SettledClose_CheckDocument(const TrackRecord& bill) {
    CDocumentCursor document;
    if (!document.Read(bill.DocumentType)) return SettledCheck::NotPrinted;
    if (document.Record.AlwaysCustomer && !bill.Customer) return SettledCheck::NeedsCustomer;
    // An unpaid rest passes with a suspended document and a customer: total 1000 with 600 paid is
    // Fine for customer 12, but NeedsCustomer without one.
    if (bill.RunningTotal == 0 || bill.PaidTotal >= bill.RunningTotal) return SettledCheck::Fine;
    if (!document.Record.Suspended) return SettledCheck::NotPaid;
    return bill.Customer ? SettledCheck::Fine : SettledCheck::NeedsCustomer;
}

SettledCheck Bill_CloseSettled(TrackRecord& bill, const SettledClose& how) {
    const SettledCheck check = SettledClose_CheckDocument(bill);
    // When the paper is already out, the result of the check no longer stops the close.
    if (how.Prints && check != SettledCheck::Fine) return check;
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    // Without printing, the caller's own outcome is judged below, so it must come in filled.
    PrintOutcome unheard, &paper = how.Paper ? *how.Paper : unheard;
    if (how.Prints) paper = Document_Probe(document.Record, bill.Training);
    if (!WasPrinted(paper.Result)) return SettledCheck::NotPrinted;
    if (bill.EntryTerminal == Setup().PosNumber) OpenDrawerFor(bill, document.Record, DrawerMoment::OnRequest);

    ClosedBill closed(bill);
    if (const auto table = SplitOff_Rest(bill)) closed.Bill.Number = table->Number;
    closed.Bill.DocumentPrinted = !how.Prints;
    TakePartVat(closed.Bill);
    const bool signs = how.Prints && !document.Record.NoFinalize; // else the till that printed it has
    const auto keep = [&] { return document.Record.NoFinalize || closed.Save(); };
    if (!(signs ? Document_Sign(closed.Bill, keep) : keep())) {
        closed.Withdraw();
        paper = {PrintResult::NotPrinted, PrinterState::Ready, document.Name};
        return SettledCheck::NotPrinted;
    }
    if (how.Prints) paper = Document_Print(closed.Bill);
    if (!WasPrinted(paper.Result)) {
        if (signs) Document_Cancel(closed.Bill);
        closed.Withdraw();
        return SettledCheck::NotPrinted;
    }
    if (!document.Record.NoFinalize) {
        closed.SavePrinted();
        closed.ReplaceOpen();
        OpenDrawerFor(bill, document.Record, DrawerMoment::OnFinalize);
        closed.Book(); // or the queue does it
        // Copied before the number is set back, so the caller gets the bill as it was booked.
        if (how.Booked && !bill.Training) *how.Booked = closed.Bill;
    }
    closed.Bill.Number = bill.Number;
    bill = closed.Bill;
    bill.HasPartVat = 0;
    bill.Customer = 0;
    bill.TaxIdentifier[0] = '\0';
    Track_DropPaymentRows(bill);
    return SettledCheck::Fine;
}
