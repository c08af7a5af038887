// The money of the waiter that the event's ScreenParam names.
#pragma once

#include "gui/screen/EventRecord.h"

void WaiterPayments_Screen(EventRecord&);  // amounts go from one payment to another; waiter 0: of the whole till
void CashDeclaration_Screen(EventRecord&); // what he hands in, counted before he sees his report
