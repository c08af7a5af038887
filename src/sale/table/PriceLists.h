// Some shops charge other prices in the evening, at some tables or on the terrace.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>

std::optional<uint8_t> PriceList_Of(const TrackRecord&); // nothing: the one that holds without a bill
void PriceList_Begin(const TrackRecord&);                // of a table that was opened
void PriceList_Follow(const TrackRecord&);               // while nothing was sold the hour may still change
