// The day so far in six figures, for other tills and for the owner's phone.
#pragma once

#include "bill/TrackIndex.h"
#include "data/records/DaySummary.h"

TrueReportSummary
TrueReport_ReadSummary(uint8_t kind = AllKinds); // the covers that were charged are always those of all

bool Print_TracksSummary(const TrueReportSummary&, uint8_t printer, uint16_t waiter = 0); // false: it did not come out
