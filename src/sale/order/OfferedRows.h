// Rows given away. An offered row keeps its price for the statistics, but no longer counts in the total.
#pragma once

#include "core/Types.h"

struct TrackRecord;

// The marked one, or the only one. Quantity 0: all its pieces.
bool Row_OfferQuantity(TrackRecord&, uint16_t quantity, uint8_t reason);
