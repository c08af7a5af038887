// The shop's printers as the table of printers describes them.
#pragma once

#include "print/ports/Printing.h"

// People know a printer by what it prints for guests and cooks. Reports and small tickets have records of their own for
// the same device.
Stringx Printer_DeviceName(const PrinterRecord&);

bool Printer_IsReady(uint16_t printer);           // or the one that stands in for it
bool Printer_Answers(uint16_t printer);           // or need not
PrintOutcome Printer_PrintTest(uint16_t printer); // its name and port, the time, a line in each kind of print

struct PrinterFault {
    Stringx Name;
    PrinterState Why;
};
// Asks every receipt printer; asking is called before each.
std::vector<PrinterFault> Printers_CheckAll(const std::function<void(const CPrinterCursor&)>& asking);

// Fiscal printers on the network serve one till at a time. This finds the till a free one and keeps it.
uint8_t Printers_FindLanFiscal();
uint8_t Printers_LanFiscalPort(); // of the one that is kept, 0: none

void Printers_DropFiscalTypeA(); // where the operating mode leaves such printers out
