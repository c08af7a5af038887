#include "data/records/Printers.h"

void CPrinterCursor::TakeRecord(uint16_t n, const PrinterRecord& incoming) {
    const bool isShared = Number == 0 || (Record.PosId != 0 && incoming.PosId != 0);
    const uint8_t own = Record.LocalByte;
    Record = incoming;
    if (!isShared) Record.LocalByte = own;
    Number = n;
    Name = Text(Record.Name);
}
