// What was ordered goes to the kitchen, and the bill to its file.
#pragma once

#include "sale/screen/Sale.h"

bool Reg_SendOrder(Sale&, bool alsoCounterSale); // false: it isn't stored, and stays on the screen
void Order_GroupCourses(TrackRecord&);           // or a coffee would be announced with the last course
bool Order_PutAway(TrackRecord&);                // as when its waiter signs off, without a screen
void Orders_SignMissed();                        // at the start: the power went before their notes were signed
void Orders_ShowUnheard();                       // or before the kitchen had them. A server sends them once more
