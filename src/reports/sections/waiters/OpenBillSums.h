#pragma once

#include "reports/stats/StatBatch.h"

// What each waiter has rung up on the bills that are still open, with its condiments and modifiers.
std::map<uint16_t, int32_t> OpenBills_SumByWaiter(bool training);

// The same as counters of the waiters, with what they have taken back: that is booked when the bill is closed, but
// whoever hides something leaves a coffee on it for ever.
StatBatch OpenBills_Count(bool training);
