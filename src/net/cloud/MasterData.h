// Master data to and from the back office, as packed sheets on its FTP server. These wait until all is done.
#pragma once

bool Cloud_ExportMasterData(); // false also while the exchange is switched off
bool Cloud_ImportMasterData(); // and tells the back office which numbers its new records were given

// Asks every quarter of an hour, on a thread of its own.
void BackOfficePoll_Start();
void BackOfficePoll_Stop();
bool BackOfficePoll_TakeNews(); // true, once: master data wait there
