// A prepaid card at the till: what is on it, reloading it, and its statement.
#pragma once

#include "gui/screen/EventRecord.h"

void CardMenu_Screen(EventRecord&, uint16_t waiter); // the programming of cards names one in ScreenParam
