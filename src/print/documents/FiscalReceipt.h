// A bill on a printer that makes the receipt itself from what it is told.
#pragma once

#include "print/documents/PrintModel.h"
#include "print/ports/Printing.h"

PrintOutcome FiscalReceipt_Print(const PrinterRecord&, const PrintModel&);
