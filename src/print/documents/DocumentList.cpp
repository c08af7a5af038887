/*
 * Gathers bills on a paper in memory and sends it to the printer in pieces. The constructor finds
 * the printer and starts the paper, Add() writes one bill in the chosen form and adds it to Count
 * and Sum, and Finish() writes the total and sends what is left. Outcome holds the state of the
 * printing between these calls, so Finish() has to come last and gives the result for the whole
 * list.
 */
#include "print/documents/DocumentList.h"

#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/system/Dictionary.h"
#include "print/documents/DocumentText.h"

namespace {

// What somebody gave away: the owner finds his name above it.
bool LowersBill(const TrackRow& row) { return SubtractingRows(row) || Is(row, RowType::Promotion); }

} // namespace

DocumentList::DocumentList(ListForm form, uint16_t printer) : Form(form) {
    if (!Printer.Read(printer) || !Printer.Record.IsConnected())
        Outcome = {PrintResult::NotPrinted, PrinterState::NotConnected, Printer.Name};
    // There is no paper yet, so this prints nothing and only starts the first one.
    Flush();
}

bool DocumentList::Flush() {
    // After a failure nothing more is sent, and Outcome keeps that failure to the end.
    if (Paper && WasPrinted(Outcome.Result)) Outcome = Printer_PrintOrStandIn(Printer.Record, Paper->Bytes());
    // A new paper is started even after a failure, because Add() and Finish() write to it without
    // asking.
    Paper.emplace(Printer.Record.Type, Paper_Width()).Start();
    return WasPrinted(Outcome.Result);
}

bool DocumentList::Add(const TrackRecord& bill, bool takesBack) {
    constexpr size_t piece = 2048; // of a long list, that goes to the printer at a time
    const DocumentCode back = Document_TakingBack(bill);
    PrintModel model(bill, takesBack ? back : static_cast<DocumentCode>(bill.DocumentType));
    model.TakeFromJournal();
    const Stringx number("(|C|i) |l/|2#|s|t",
                         {model.Kind, bill.DocumentType & 0xFF, bill.CloseStamp, bill.Terminal, takesBack ? " " : "",
                          takesBack ? Word(back == DocumentCode::Refund ? "Refund" : "Canceled") : ""});
    const Stringx total("|E", {model.Total});
    if (Form == ListForm::Lines) {
        const Stringx rest("|s |s|9E", {model.Date.Left(5), model.Time.Left(5), model.Total});
        Paper->Words("", number.View(), rest.View());
    } else {
        // The place gets what the number leaves, less one column between them: 21 of 42 after a
        // number of 20.
        Paper->Pair(number.View(), model.Place(Paper->Width() - number.Length() - 1).View());
        Paper->Pair(Stringx("|s |s", {model.Date, model.Time}).View(), Stringx("|t", {model.Operator.Name}).View());
        if (Form == ListForm::Whole) {
            Document_PrintBody(*Paper, model);
        } else {
            if (model.Customer.Number) Paper->Line("  |t", {model.Customer.Name});
            // Only rows that lower the bill are shown in this form, and the total below still
            // covers all rows.
            for (const PrintedRow& row : model.Rows)
                if (row.ShowsAmount && LowersBill(*row.Source))
                    Paper->Pair(Stringx("  |t", {row.Text}).View(), Stringx("|E", {row.Amount}).View());
            for (const PrintedPayment& payment : model.Payments)
                Paper->Pair(Stringx("  |t", {payment.Name}).View(), Stringx("|E", {payment.Amount}).View());
            Paper->Pair(Word("Total ").View(), total.View());
        }
        Paper->Rule();
    }
    Count++;
    Sum += model.Total;
    // Checked after a whole bill, so a piece can be larger than 2048 bytes but never splits a
    // bill. False tells the caller that printing has failed.
    return Paper->Bytes().size() < piece ? WasPrinted(Outcome.Result) : Flush();
}

PrintOutcome DocumentList::Finish() {
    if (Form == ListForm::Lines) Paper->Rule();
    if (Form == ListForm::Whole) Paper->Pair(Word("Documents").View(), Stringx(Count).View());
    Paper->Mode(DoubleHeight);
    Paper->Pair(Stringx("|t |t", {Word("Total "), Currency_Text()}).View(), Stringx("|e", {Sum}).View());
    Paper->Mode(NormalPrint);
    Paper->End(Form == ListForm::Whole ? 5 : 3, true);
    Flush();
    return Outcome;
}
