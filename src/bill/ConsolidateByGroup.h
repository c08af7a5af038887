// Short receipts. All of this is done to a copy that is printed; totals are not touched.
#pragma once

#include "data/bill/TrackRecord.h"

void Track_CompactRows(TrackRecord&);              // what was added to items and taken off goes into their amounts
void Track_ConsolidateByGroup(TrackRecord&);       // one row for each item group
void Track_ConsolidateByGroupFiscal(TrackRecord&); // the same for printers that multiply quantity and price themselves
