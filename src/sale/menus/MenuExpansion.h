// The parts of what is sold as one row: of a menu, and of an item that is made of two or three.
#pragma once

#include "sale/order/OrderLine.h"
#include "sale/screen/Sale.h"

LineResult Menu_ExpandRow(TrackRecord&, int row); // adds all its parts, or none of them
bool Menu_ExpandPendingRows(TrackRecord&);        // all that have none yet, or none of them

bool Multiple_Compose(Sale&, uint16_t item); // adds the item with one of each of its groups; false: it is not sold
