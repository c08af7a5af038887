/*
 * Defines Track_ConsolidateByItem, which returns at once and leaves the bill unchanged.
 */
#include "sale/bill/ConsolidateByItem.h"

void Track_ConsolidateByItem(TrackRecord&, bool, bool) {}
