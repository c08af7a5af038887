/*
 * Gives every row an empty look: no name, sign 0, no letters.
 */
#include "data/bill/RowLook.h"

RowLook Row_Look(const TrackRecord&, const TrackRow&) { return {}; }
