// Tables that were pushed together. One of them, the head, holds the bill; the others hold an empty one that names it.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr uint8_t TableKind = 0; // the others are parcels, deliveries and the like

bool Tables_Link(std::span<const uint16_t> headFirst); // false: another one has rows, or another head, by now
bool Tables_Release(std::span<const uint16_t> headFirst);
bool Tables_DissolveEmpty(); // groups that have ordered nothing; false: there were none
