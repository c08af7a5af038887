// The accounts on the storage card: each is copied there soon after it has changed.
#pragma once

#include "core/Stringx.h"

void AccountBackup_Add(uint16_t customer);
void AccountBackup_AddMissing();                 // where the card lags behind: it was new, or not in
bool CustomerAccount_Restore(uint16_t customer); // 0: all accounts. False: nothing has changed

// One that can't be read any more, from its copy. Whatever that has, the balance stays.
bool CustomerAccount_BeginAnew(const Path& unreadable);
