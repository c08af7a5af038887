#include "data/records/Documents.h"

#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"

uint32_t CDocumentCursor::GetCounter() const { return DocCounters_Get(Number); }

bool CDocumentCursor::PrinterIsType7() const {
    CPrinterCursor printer;
    return printer.Read(Record.Printer) && printer.Record.Type == PrinterType::FiscalB;
}

void DocumentRecord_Default(DocumentRecord& document, uint16_t n) {
    document = {};
    Stringx("Doc #|i", {n}).CopyTo(document.Title, '\0');
}
