// The parts of what is sold as one row: of a menu, and of an item that is made of two or three.
#pragma once

#include "sale/screen/Sale.h"

bool Menu_ExpandRow(TrackRecord&, int row); // adds its parts; false: one is missing or has no room, nothing is changed
bool Menu_ExpandPendingRows(TrackRecord&);  // all that have none yet, or none of them

bool Multiple_Compose(Sale&, uint16_t item); // adds the item with one of each of its groups; false: it is not sold
