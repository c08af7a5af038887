// Master data to and from the back office, as packed sheets on its FTP server. These wait until all is done.
#pragma once

#include "net/exchange/ImportLines.h"

bool Cloud_ExportMasterData(); // false also while the exchange is switched off
// And tells the back office which numbers its new records were given. NotNow: they are offered again.
CsvResult Cloud_ImportMasterData();

// Asks every quarter of an hour, on a thread of its own.
void BackOfficePoll_Start();
void BackOfficePoll_Stop();
bool BackOfficePoll_TakeNews(); // true, once: master data wait there
