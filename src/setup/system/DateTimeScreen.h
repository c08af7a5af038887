// Sets the till's clock, but never back behind what the fiscal files hold.
#pragma once

#include "core/DateTime.h"

struct EventRecord;

void DateTime_Screen(EventRecord&);

PackedClock Clock_Step(PackedClock, char value, int by); // 'D', 'M', 'Y', 'H' or 'm'; each goes round by itself
