// The open bills of one kind go, whether anybody has paid them or not: journal, audit trail and the waiter's report say
// so. The caller sees to the stock that they held.
#pragma once

#include <cstdint>

bool OpenBills_Erase(uint8_t kind, uint16_t waiter); // false: some are still there
void OpenBills_FinishErasing();                      // at start: the power went meanwhile
