// Where balances and logs of the cards lie: in the till's folder, and once more on the storage card.
#pragma once

#include "data/cards/CardLog.h"

Path CardFolder();
Path CardBackupFolder();

bool CardLog_Append(uint16_t card, const CardLogRecord&); // into both; one that is there already is not added again
bool CardLog_Delete(uint16_t card);
