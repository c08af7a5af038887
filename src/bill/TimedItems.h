// Items that are charged by the time they are used. They cost nothing until their timer is stopped.
#pragma once

#include "data/bill/TrackRecord.h"

bool Track_StopTimer(TrackRow&); // charges what is over; false: no timer runs

// Before rows are taken back or given away: the owner reads what they were worth.
void Track_StopTimers(TrackRecord&, bool onlyMarked);
