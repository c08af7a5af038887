#pragma once

#include <cstdint>
#include <map>

// What each waiter has rung up on the bills that are still open, with what was added to it and taken off.
std::map<uint16_t, int32_t> OpenBills_SumByWaiter(bool training);
