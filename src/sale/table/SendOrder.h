// What was ordered goes to the kitchen, and the bill to its file.
#pragma once

#include "print/ports/Printing.h"
#include "sale/screen/Sale.h"

bool Reg_SendOrder(Sale&, bool alsoCounterSale); // false: it isn't stored, and stays on the screen

// What is new on a bill, and what was taken back. A printer that didn't print gets its part with the next order.
PrintOutcome TellKitchen(TrackRecord&, const char* meanwhile);
