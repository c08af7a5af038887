// What a manager can ask of a fiscal printer while its record is open. Each asks first, and says how it went.
#pragma once

#include "print/ports/PrinterStatus.h"

void FiscalPrinter_SendHeader(const PrinterRecord&);
void FiscalPrinter_SetClock(const PrinterRecord&);

void Device_ShowResult(PrinterState, const PrinterRecord&);
