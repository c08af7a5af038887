// The two lines of 20 characters that the customer sees. They are sent by a thread of their own: when the display is
// slower than the sale, it gets the newest ones.
#pragma once

#include "core/Stringx.h"

bool CustomerDisplay_ShowsSales(); // there is one, and the customer is to see on it what he buys
void CustomerDisplay_ShowLines(const Stringx& line1, const Stringx& line2);
void CustomerDisplay_ShowIdle(); // the shop's name and the time
void CustDisplay_Invalidate();   // what it shows is not known any more
void CustomerDisplay_Stop();     // before the program ends

// At once, on the port of the settings; false: there is no display, or it doesn't take them.
bool CustDisplay_WriteLines(const Stringx& line1, const Stringx& line2);
