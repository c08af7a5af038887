/*
 * Prints closed documents on the report printer, either one as a duplicate or several as a list
 * with their sum. Both ways ask TextPrinter first whether it is ready, then fill a PaperText and
 * send its bytes in one go. Printer trouble is told to the user by TextPrinter itself, so callers
 * only pass the false on.
 */
#include "journal/browser/DocumentPaper.h"

#include "data/bill/RowLook.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/Audit.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/paper/DuplicateText.h"
#include "print/ports/Printing.h"
#include "sale/screen/CardLines.h"
#include "sale/screen/KeyMessages.h"

namespace {

class TextPrinter {
public:
    TextPrinter() { Printer.Read(Setup().ReportPrinter); }

    bool IsReady() const {
        const PrinterType type = Printer.Record.Type;
        const bool takesText =
            type == PrinterType::Thermal || type == PrinterType::Impact || type == PrinterType::Maker;
        // Fails runs only when the left side is false, and it returns false itself: the message is
        // shown and the result stays false. A printer of another type is not even asked.
        return (takesText && Printer_Answers(Setup().ReportPrinter)) || Fails();
    }
    PaperText Paper() const { return {Printer.Record.Type, Paper_Width()}; }
    bool Print(std::string_view text) const {
        return WasPrinted(Printer_Print(Printer.Record, text).Result) || Fails();
    }

private:
    bool Fails() const {
        Tell(KeySays::PrintingError, {Printer.Name});
        return false;
    }
    CPrinterCursor Printer;
};

void ListDocument(PaperText& paper, const TrackRecord& bill, int sign, ListForm form) {
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    // The division drops the last two digits of the time: 143025 becomes 1430.
    const Stringx head("|1D |O |t |l/|i",
                       {+bill.OpenDate, bill.OpenTime / 100, document.Name.Left(8), bill.CloseStamp, bill.Terminal});
    paper.Pair(head.View(), Stringx("|E", {sign * bill.RunningTotal}).View());
    if (form == ListForm::Lines) return;
    if (CWaiterCursor waiter; waiter.Read(bill.Waiter)) paper.Line("|t", {waiter.Name});
    const auto isListed = [=](const TrackRow& row) { return form == ListForm::Rows || Is(row, RowType::Payment); };
    for (const TrackRow& row : Rows(bill)) {
        if (!isListed(row)) continue;
        const RowLook look = Row_Look(bill, row);
        // The four blanks take the place of a three-digit quantity and its blank, so that the
        // names line up.
        const Stringx name =
            LineRows(row) ? Stringx("|3i |t", {row.Quantity, look.Name}) : Stringx("    |t", {look.Name});
        // Two minus signs cancel out: a row of 500 that is taken off stands as -500 in a sale and
        // as 500 in its cancellation.
        paper.Pair(name.View(),
                   Stringx("|E", {sign * (look.Sign < 0 ? -1 : 1) * static_cast<int32_t>(row.Amount)}).View());
    }
    paper.Rule();
}

} // namespace

bool Printer_Answers(uint8_t number) {
    CPrinterCursor printer;
    if (!printer.Read(number) || !printer.Record.IsConnected()) return false;
    // Such a printer counts as answering without being asked for its state.
    if (printer.Record.NoCheck) return true;
    const PrinterState state = Printer_CheckReady(printer.Record);
    return state == PrinterState::Ready || state == PrinterState::PaperLow;
}

bool JournalBrowser_PrintDuplicate(const TrackRecord& bill, uint16_t waiter) {
    const TextPrinter printer;
    if (!printer.IsReady()) { // before a duplicate is signed
        Audit({AuditType::PrinterUnavailable,
               AuditCode::None,
               Stringx(int{waiter}),
               {"|i|||2#", {Setup().ReportPrinter, Setup().PosNumber}}});
        return false;
    }
    // The bill only gives the key here; what is printed comes from the registered duplicate. The
    // registration comes before the printing, so it stands even when the paper fails.
    const auto duplicate = NF525_RegisterDuplicate({bill.DocumentType, bill.CloseStamp, bill.Terminal}, waiter);
    if (!duplicate) {
        Tell(KeySays::NoData);
        return false;
    }
    PaperText paper = printer.Paper();
    Duplicate_Print(paper, *duplicate);
    return printer.Print(paper.Bytes());
}

// A cancelled sale stands beside its cancellation, so that the sum is what was sold.
bool JournalBrowser_PrintList(std::span<ListedDocument* const> documents, ListForm form) {
    constexpr int feed = 3;
    const TextPrinter printer;
    // An empty list returns before the printer is asked, so no message appears.
    if (documents.empty() || !printer.IsReady()) return false;
    PaperText paper = printer.Paper();
    paper.Start();
    int32_t sum = 0, count = 0;
    for (const ListedDocument* document : documents) {
        if (!document->IsSale() && !document->TakesBack() && document->Event != JournalEvent::CancelledBill) continue;
        // A cancelled bill of 2000, its cancellation and a sale of 1500 give 2000 - 2000 + 1500 =
        // 1500, with a count of 3.
        const int sign = document->TakesBack() ? -1 : 1;
        ListDocument(paper, document->Bill, sign, form);
        sum += sign * document->Bill.RunningTotal;
        ++count;
    }
    // In the other forms ListDocument has already drawn a rule behind each document.
    if (form == ListForm::Lines) paper.Rule();
    paper.Pair(Stringx("|t (|i)", {Word("Total "), count}).View(), Stringx("|E", {sum}).View());
    paper.End(feed, true);
    return printer.Print(paper.Bytes());
}
