// The list of bill rows beside the keypad.
#pragma once

#include "sale/screen/Sale.h"

void OrderView_Refresh(Sale&);       // after a change of the bill
void OrderView_UpdateBalance(Sale&); // what is still to be paid
