// Screens for guests who share a table, or a bill.
#pragma once

#include "sale/screen/Sale.h"

// The equal parts of a table. The event's parameter tells into how many the bill is to be cut first; 0: the table
// that the event names has its parts already.
void SplitMenu_Screen(Sale&);

// Marks the rows of the seats that are chosen, and leaves their number in the event's parameter.
void SeatSplit_Screen(Sale&);

void TableLink_Overlay(Sale&); // over the room that was shown last
