// Single orders to a fiscal printer, outside a receipt.
#pragma once

#include "print/fiscal/FiscalDriver.h"

bool Fiscal_SignsDocuments();                    // another printer prints them
std::optional<PrinterRecord> Fiscal_OwnDevice(); // the one whose day ends with this till's

using FiscalJob = std::function<PrinterState(FiscalDriver&)>;
PrinterState Fiscal_Do(const PrinterRecord&, const FiscalJob&); // waits for its port

enum class CounterReset : uint8_t {
    ProbeOnly, // after a Z report: the numbers go on
    All        // every document begins with 1 again, also in the printers that count for themselves
};
bool Documents_ResetCounters(CounterReset); // false: the file was not written, or a printer didn't answer
