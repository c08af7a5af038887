// What the waiters have declared to be in their purses, a text file each, until the day is closed.
#pragma once

#include "print/form/ReportOut.h"
#include "reports/stats/SetupList.h"

Path WaiterLog_Folder(); // a closing of the day deletes it

// Adds the lines, and compares their total with what the waiter has cashed today, or all waiters.
bool WaiterLog_AppendDeclaration(const CSetupList&, std::span<const Stringx> lines, int32_t declared, uint16_t waiter,
                                 bool wholeTerminal);

void WaiterLog_Write(ReportOut&); // of all waiters
