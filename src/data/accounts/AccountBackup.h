// The accounts on the storage card: each is copied there soon after it has changed.
#pragma once

#include <cstdint>

void AccountBackup_Add(uint16_t customer);
void AccountBackup_AddMissing();                 // where the card lags behind: it was new, or not in
bool CustomerAccount_Restore(uint16_t customer); // 0: all accounts. False: nothing has changed
// The balances can't be read any more: the movements tell them, and for one whose movements can't be read, the card.
bool AccountIndex_BeginAnew();
// His movements can't be read any more: those of the card take their place, or only what they came to.
bool CustomerAccount_BeginAnew(uint16_t customer);
