// What leaves the till after a closing, when the other tills sell again. These show their own boxes.
#pragma once

#include "data/system/SystemData.h"

// seconds: after which a notice closes by itself; 0: it waits for a touch
void Report_ExportAfterZ(uint16_t waiter, ReportPeriod, bool training, int seconds = 0);

bool Report_AutoJournalExportIsOn();
bool Report_AutoJournalExport(int seconds = 0); // closed journals go to the USB disk; true: all of them have
