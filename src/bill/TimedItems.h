// Items that are charged by the time they are used. They cost nothing until their timer is stopped.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/items/PluRecord.h"

#include <span>

void Track_StartTimer(TrackRow&);

// Both take the item with what stands behind it on the bill: a modifier may sell it by another price list.
bool Track_StopTimer(std::span<TrackRow> line); // charges what is over; false: no timer runs
int32_t Track_PricePerMinute(std::span<const TrackRow> line, const PluRecord&);

// For an item that is sold by another price list than the till's: what it comes to, 0 until its timer is stopped.
int64_t Track_PriceOfTime(TrackRow&, int32_t perMinute);

// Before rows are taken back or given away: the owner reads what they were worth.
void Track_StopTimers(TrackRecord&, bool onlyMarked);
TrackRecord Track_AsIfStopped(TrackRecord); // what it comes to so far
