#include "print/PrintMessages.h"

#include "data/system/Dictionary.h"
#include "gui/screen/Messages.h"
#include "print/ports/PrinterTable.h"

bool Print_Tell(const PrintOutcome& paper) {
    static constexpr Msg markError{71, "Mark Detection_Error!!"}, paperEnded{72, "Warning!!_DETECTED END OF PAPER"},
        noReply{109, "NO reply from_|t"};
    if (paper.Result == PrintResult::MarkNotFound)
        Tell(markError);
    else if (!WasPrinted(paper.Result))
        Tell(Says::PrintError, {paper.Fault()});
    else if (paper.Result == PrintResult::PaperEnd)
        Tell(paperEnded);
    else if (paper.IsDoubtful())
        Tell(noReply, {Stringx("|t: |t", {paper.Printer, Word("look at its paper")})});
    return WasPrinted(paper.Result);
}

bool Print_TellDoubt(const PrintOutcome& paper) { return WasPrinted(paper.Result) && Print_Tell(paper); }

bool Kitchen_Tell(const PrintOutcome& sheet) {
    if (sheet.Result != PrintResult::PaperEnd && sheet.Result != PrintResult::MarkNotFound) return Print_Tell(sheet);
    Tell(Says::PrintError, {sheet.Fault()});
    return WasPrinted(sheet.Result);
}

void Printer_TellFault(uint16_t number) {
    CPrinterCursor printer;
    const bool isThere = printer.Read(number) && printer.Record.IsConnected();
    const PrinterState why = isThere ? Printer_CheckReady(printer.Record) : PrinterState::NotConnected;
    Print_Tell({PrintResult::NotPrinted, why, isThere ? Printer_DeviceName(printer.Record) : printer.Name});
}
