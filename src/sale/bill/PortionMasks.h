// The parts of combo menus. Each menu has a bit for each time it was sold, its items have the bits of their menus.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr int PartRoom = 32;

void Track_RenumberPortions(TrackRecord&); // no two menus of one item share a bit, so that they can become one
