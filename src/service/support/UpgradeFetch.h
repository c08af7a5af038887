// After the day's closing the till looks whether the support desk has left newer software for it.
#pragma once

#include "core/Stringx.h"

bool Upgrade_IsNewer(const Stringx& packageName);
bool SwUpgrade_FetchFromFtp(uint16_t waiter);    // true: a signed package waits in the import folder
bool SwUpgrade_FetchAndInstall(uint16_t waiter); // true: the program is to end, and the operator knows
