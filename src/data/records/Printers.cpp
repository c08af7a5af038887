/*
 * Merges printer records from another till and finds the signer's port.
 */
#include "data/records/Printers.h"

void CPrinterCursor::TakeRecord(uint16_t n, const PrinterRecord& incoming) {
    // LocalByte is taken over only if no printer was loaded or both records name a till.
    const bool isShared = Number == 0 || (Record.PosId != 0 && incoming.PosId != 0);
    const PrinterRecord own = Record;
    Record = incoming;
    Record.Counter = own.Counter;
    if (!isShared) Record.LocalByte = own.LocalByte;
    Number = n;
    Name = Text(Record.Name);
}

uint8_t PrinterTable_FindKind5() {
    for (const auto& printer : Table<PrinterRecord>())
        if (printer.Record.Type == PrinterType::Signer) return printer.Record.Port;
    return 0;
}
