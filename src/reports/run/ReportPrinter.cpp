#include "reports/run/ReportPrinter.h"

#include "data/system/SetupRecord.h"

std::optional<PrinterRecord> Report_Printer() {
    CPrinterCursor printer;
    if (!printer.Read(Setup().ReportPrinter) || !printer.Record.IsConnected()) return {};
    return printer.Record;
}

Stringx Report_PrinterName() {
    CPrinterCursor printer;
    return printer.Read(Setup().ReportPrinter) ? Stringx("|t", {printer.Record.Name}) : Stringx("");
}
