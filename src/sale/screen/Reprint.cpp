// What the waiter sold last, once more on paper.
#include "data/bill/TrackRecord.h"
#include "data/records/Printers.h"
#include "data/system/SetupRecord.h"
#include "fiscal/paper/DuplicateText.h"
#include "journal/reader/Lookup.h"
#include "print/ports/Printing.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleKeys.h"

namespace {

bool CanPrint(const CPrinterCursor& printer) {
    const PrinterRecord& record = printer.Record;
    const PrinterType type = record.Type;
    const bool takesText = type == PrinterType::Thermal || type == PrinterType::Impact || type == PrinterType::Maker;
    if (!takesText || !record.IsConnected()) return false;
    if (record.NoCheck) return true;
    const PrinterState state = Printer_CheckReady(record);
    return state == PrinterState::Ready || state == PrinterState::PaperLow;
}

} // namespace

bool Reg_ReprintLastDocument(Sale& sale) {
    const uint16_t waiter = sale.Bill.CurrentOperator;
    const auto last = Giornale_FindLastSaleOfWaiter(Journal::Main, waiter);
    if (!last) return Refuse(sale, KeySays::NoData);
    CPrinterCursor printer;
    printer.Read(Setup().ReportPrinter);
    if (!CanPrint(printer)) return Refuse(sale, KeySays::PrintingError, {printer.Name}); // before a duplicate is signed

    const TrackRecord& bill = last->Bill;
    const auto duplicate = NF525_RegisterDuplicate({bill.DocumentType, bill.CloseStamp, bill.Terminal}, waiter);
    if (!duplicate) return Refuse(sale, KeySays::NoData);
    PaperText paper(printer.Record.Type, Paper_Width());
    Duplicate_Print(paper, *duplicate);
    const PrintOutcome outcome = Printer_Print(printer.Record, paper.Bytes());
    return WasPrinted(outcome.Result) || Refuse(sale, KeySays::PrintingError, {printer.Name});
}
