// The report of one waiter, who hands in his takings with it.
#pragma once

#include "print/ports/Printing.h"
#include "reports/form/Section.h"

void WaiterPaymReport_Write(ReportOut&, ReportContext&,
                            uint16_t waiter); // on paper or a printer of the second protocol

// Of the day. Printers of other kinds have no such report.
PrintOutcome WaiterPaymReport_Print(const PrinterRecord&, const CSetupList&, uint16_t waiter);
