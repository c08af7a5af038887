// The operator key: signs on and off, gives a table to another waiter, changes the waiter of a counter sale.
#pragma once

#include "sale/screen/Sale.h"

// Whoever signs off, or can't sign on, sees the next screen. False: refused, and said so.
bool Reg_OperatorKey(Sale&, uint16_t nextScreen);

bool Reg_IsBusy(const TrackRecord&); // the waiter has something in hand

// He must sign on anew, if he can: since he did he was erased or disabled, his practice has ended or begun, or his code
// is another, perhaps that of somebody new with his number. What he has in hand he finishes.
bool Reg_IsShutOut(const TrackRecord&);

bool CounterSale_Resume(TrackRecord&); // what the waiter left when he signed off; false: nothing
