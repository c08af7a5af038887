// A part of a table that comes back from the sales page as it is there, with all that was changed.
#pragma once

#include "data/bill/TrackRecord.h"

// Its lines know their places in the table again. Those that are no longer like the pieces which stayed there, and new
// ones, get places of their own. False: there are too many.
bool ReturnedPart_Place(TrackRecord& part, const TrackRecord& before, TrackRecord& table);
