// Rows given away. An offered row keeps its price for the statistics, but no longer counts in the total.
#pragma once

#include "core/Types.h"

struct TrackRecord;

bool Row_OfferMarked(TrackRecord&, uint8_t reason);
bool Row_OfferQuantity(TrackRecord&, uint16_t quantity, uint8_t reason);
