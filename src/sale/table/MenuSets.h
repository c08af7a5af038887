// The menu that is sold now: its key pages, and its prices. Each waiter finds again the one that he chose last.
#pragma once

#include "data/records/Waiters.h"

uint8_t MenuSet_Of(const CWaiterCursor&);           // that he begins with, from 1; 0: he has none
bool MenuSet_Begin(const CWaiterCursor&);           // at his log-in; false: he has none
void MenuSet_Choose(uint16_t waiter, uint8_t menu); // from 1

// By the clock: guests pay the same, whatever their waiter has chosen before. Handhelds sell it at once. The waiter at
// the till turns to it when he has a hand free.
void MenuSet_BeginHour(uint8_t menu);
void MenuSet_FollowClock();  // looks whether it is time
uint8_t MenuSet_TakeBegun(); // that he has not turned to yet, from 1; 0: none

void MenuSet_Show(uint8_t menu); // only its pages: nobody has chosen it
