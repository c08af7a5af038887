#pragma once

#include "reports/stats/SetupList.h"
#include "reports/stats/StatBatch.h"
#include "reports/stats/StatFile.h"

#include <map>

// What each waiter has sold on the bills that are still open, with condiments and modifiers, and what he has taken
// back: that is booked when the bill is closed, but whoever hides something leaves a coffee on it for ever.
StatBatch OpenBills_Count(const CSetupList&);
StatFile Waiters_WithOpenBills(const CSetupList&); // their counters, as every report tells them
std::map<uint16_t, StatFile> WaiterFiles_WithOpenBills(const CSetupList&, StatKind); // of all who have one
