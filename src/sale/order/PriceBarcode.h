// Labels that the shop prints itself: an item with its weight or its price.
#pragma once

#include "sale/screen/Sale.h"

bool Barcode_OnlyAsks(Sale&, uint16_t item); // after the information key: posts the question about the item
bool Barcode_ReadWeightPrice(Sale&);         // of the capture text: posts the item's key; false: it is no such code
