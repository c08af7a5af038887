// What guests have paid in advance: it came in on that day, though it is booked only when the bill is closed. A client
// tells of the cash in its own drawer.
#pragma once

#include "data/system/SystemData.h"
#include "reports/stats/StatBatch.h"

using Deposits = std::map<uint16_t, StatSum>; // by payment
Deposits Deposits_Since(ReportPeriod);        // has begun; below 0: was settled, or given back
bool Deposits_EndPeriod(ReportPeriod);        // its report has told of them
bool Deposits_LeaveToServer();                // by a client that will work alone: that tells of those so far
int32_t Deposits_Cash();                      // in this till's drawer
int32_t Drawer_CashSince(ReportPeriod);       // in all; of a day, and of a client's shift
