// The screen on which a bill is paid in parts.
#pragma once

#include "sale/screen/Sale.h"

void Payment_Screen(Sale&); // the entry tells in how many; 0: in those that the bill has left
