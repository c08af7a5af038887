// Cash into the drawer and out of it, and the list of all that since the day was closed.
#pragma once

#include "gui/screen/EventRecord.h"

void CashInOut_Screen(EventRecord&, uint16_t waiter); // back to where it was opened from
void CashReport_Screen(EventRecord&, uint16_t waiter);
