/*
 * Prints a duplicate of a closed bill on the report printer. JournalBrowser_PrintDuplicate first
 * makes sure that the printer takes text, then gets the finished text from DuplicateOf and sends
 * it. A client fetches that text from another till as a file, while a till that isn't a client
 * registers the duplicate and lays it out itself.
 */
#include "fiscal/paper/DuplicatePaper.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Printers.h"
#include "data/system/Audit.h"
#include "data/system/Role.h"
#include "fiscal/paper/DuplicateText.h"
#include "gui/screen/Messages.h"
#include "link/FetchFile.h"
#include "print/PrintMessages.h"
#include "print/ports/PrinterTable.h"

namespace {

constexpr Msg NoDuplicate{164, "Not found any data", 164};

// Reads the report printer once, so that the check, the layout and the printing work from the same
// record.
class TextPrinter {
public:
    TextPrinter() { Printer.Read(Setup().ReportPrinter); }

    bool IsReady() const {
        const PrinterType type = Printer.Record.Type;
        const bool takesText =
            type == PrinterType::Thermal || type == PrinterType::Impact || type == PrinterType::Maker;
        // A refusal also tells the operator the fault, so asking is not without effect.
        return (takesText && Printer_IsReady(Setup().ReportPrinter)) || Fails();
    }
    PrinterType Type() const { return Printer.Record.Type; }
    bool Print(std::string_view text) const { return Print_Tell(Printer_PrintOrStandIn(Printer.Record, text)); }

private:
    bool Fails() const {
        Printer_TellFault(Setup().ReportPrinter);
        return false;
    }
    CPrinterCursor Printer;
};

// The till that has signed the document signs its duplicate, too.
std::optional<std::string> DuplicateOf(const TrackRecord& bill, uint16_t waiter, PrinterType printer) {
    // The client's own printer type is not used on this path; the text is printed as it comes.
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
        // The file has a fixed name, so one from an earlier request may still lie there; it is
        // read only after a transfer that ended with Last.
        const bool hasCome = PosLink_FetchDuplicate(file, key).Status == Net::FileStatus::Last;
        const auto text = hasCome ? File_Read(file) : std::nullopt;
        return text ? std::optional(std::string(text->begin(), text->end())) : std::nullopt;
    }
    // Registering comes before the layout, since the paper shows the number and signatures that it
    // gives.
    const auto duplicate = NF525_RegisterDuplicate({bill.DocumentType, bill.CloseStamp, bill.Terminal}, waiter);
    if (!duplicate) return std::nullopt;
    PaperText paper(printer, Paper_Width());
    Duplicate_Print(paper, *duplicate);
    return paper.Bytes();
}

} // namespace

bool ReportPrinter_TakesText() { return TextPrinter().IsReady(); }

bool JournalBrowser_PrintDuplicate(const TrackRecord& bill, uint16_t waiter) {
    const TextPrinter printer;
    if (!printer.IsReady()) { // before a duplicate is signed
        // The refused attempt is noted with the waiter, the printer and the till's number.
        Audit({AuditType::PrinterUnavailable,
               AuditCode::None,
               Stringx(int{waiter}),
               {"|i|||2#", {Setup().ReportPrinter, Setup().PosNumber}}});
        return false;
    }
    const auto text = DuplicateOf(bill, waiter, printer.Type());
    // This tells of a missing duplicate only; a failure to print is left to Print_Tell.
    if (!text) Tell(NoDuplicate);
    return text && printer.Print(*text);
}
