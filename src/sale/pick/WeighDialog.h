// The weight of what is sold by it.
#pragma once

#include "data/items/PluCursor.h"
#include "sale/screen/Sale.h"

int32_t Weigh_Dialog(const CPluCursor&); // in thousandths, from the scale; 0: nothing was weighed
bool Weight_Type(Sale&, int row);        // of the item in that row, which gets it; false: cancelled
