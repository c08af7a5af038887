#pragma once

#include "data/system/SystemData.h"
#include "reports/stats/StatBatch.h"

// What each waiter has sold on the bills that are still open, with condiments and modifiers, and what he has taken
// back: that is booked when the bill is closed, but whoever hides something leaves a coffee on it for ever.
StatBatch OpenBills_Count(bool training);

// What guests have paid in advance: it came in on that day, though it is booked only when the bill is closed. A client
// tells of the cash in its own drawer.
using Deposits = std::map<uint16_t, StatSum>; // by payment
Deposits Deposits_Since(ReportPeriod);        // has begun; below 0: was settled, or given back
bool Deposits_EndPeriod(ReportPeriod);        // its report has told of them
int32_t OpenBills_Cash();                     // in this till's drawer
