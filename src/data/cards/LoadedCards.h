// Cards with money or points. These lie under the card's number, outside the master data: another card there would get
// them.
#pragma once

#include "data/records/Cards.h"

#include <map>

std::map<uint16_t, CardRecord> LoadedCards(); // by number; a client doesn't know them
