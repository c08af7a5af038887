#include "reports/run/ReportPrinter.h"

#include "data/system/SetupRecord.h"

PrinterRecord Report_Printer() {
    CPrinterCursor printer;
    return printer.Read(Setup().ReportPrinter) ? printer.Record : PrinterRecord{};
}
