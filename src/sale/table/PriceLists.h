// Some shops charge other prices in the evening, at some tables or on the terrace.
#pragma once

#include "data/bill/TrackRecord.h"

uint8_t PriceList_Of(const TrackRecord&, uint16_t waiter); // as if he signed on now, whatever the till is selling at
void PriceList_Begin(const TrackRecord&);                  // of a table that was opened
void PriceList_Follow(const TrackRecord&);                 // of the next customer
void PriceList_FollowHour(const TrackRecord&);             // while nothing was sold it may still change
bool PriceList_Choose(const TrackRecord&, uint8_t list);   // by key; false: items have no such price
