// The screens of the kinds of bill: tables, take-away and the like, their rooms and their prices.
#pragma once

struct EventRecord;

void PriceRanges_Screen(EventRecord&);
void RoomNames_Screen(EventRecord&);
void TimeRanges_Screen(EventRecord&);
void TrackSetup_Screen(EventRecord&);
