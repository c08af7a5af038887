// Receipts with one row for each item, whatever was ordered how often. Done to a copy that is printed.
#pragma once

#include "data/bill/TrackRecord.h"

void Track_ConsolidateByItem(TrackRecord&, bool fiscal, bool noZeroPrice, bool perGuest = false);
