// What the waiter sold last, once more on paper.
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Printers.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/paper/DuplicateText.h"
#include "journal/reader/Lookup.h"
#include "net/client/FetchFile.h"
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

// The till that has signed the document signs its duplicate, too.
std::optional<std::string> DuplicateOf(const TrackRecord& bill, uint16_t waiter, PrinterType printer) {
    if (Till_IsClient()) {
        const Path file = DataFolder(DataFolders::Networking) + "\\NFDuplicata.tmp";
        const Net::DuplicateKey key{waiter,
                                    bill.DocumentLetter ? bill.DocumentLetter : 'T',
                                    0,
                                    bill.DocumentType,
                                    0,
                                    bill.CloseStamp,
                                    bill.Terminal,
                                    0};
        const bool hasCome = PosLink_FetchDuplicate(file, key).Status == Net::FileStatus::Last;
        const auto text = hasCome ? File_Read(file) : std::nullopt;
        return text ? std::optional(std::string(text->begin(), text->end())) : std::nullopt;
    }
    const auto duplicate = NF525_RegisterDuplicate({bill.DocumentType, bill.CloseStamp, bill.Terminal}, waiter);
    if (!duplicate) return std::nullopt;
    PaperText paper(printer, Paper_Width());
    Duplicate_Print(paper, *duplicate);
    return paper.Bytes();
}

} // namespace

bool Reg_ReprintLastDocument(Sale& sale) {
    const uint16_t waiter = sale.Bill.CurrentOperator;
    const auto last = Giornale_FindLastSaleOfWaiter(Journal::Main, waiter);
    if (!last) return Refuse(sale, KeySays::NoData);
    CPrinterCursor printer;
    printer.Read(Setup().ReportPrinter);
    if (!CanPrint(printer)) return Refuse(sale, KeySays::PrintingError, {printer.Name}); // before a duplicate is signed

    const auto text = DuplicateOf(last->Bill, waiter, printer.Record.Type);
    if (!text) return Refuse(sale, KeySays::NoData);
    const PrintOutcome outcome = Printer_Print(printer.Record, *text);
    return WasPrinted(outcome.Result) || Refuse(sale, KeySays::PrintingError, {printer.Name});
}
