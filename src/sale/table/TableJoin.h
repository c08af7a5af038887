// Two stored bills become one. The power may go at any moment: each row is then on one of them, never on both.
#pragma once

#include "bill/BillDesk.h"

bool Table_Join(TrackRecord& bill, BillKey target);     // false: both are as they were
bool Table_StoreRejoined(TrackRecord&, uint16_t parts); // in place of the equal parts that it was made of
void Table_FinishJoin();                                // at start

uint16_t Table_WaiterWith(const TrackHeader& coming, BillKey target); // who serves them all from then on

uint16_t Table_StoredCrc(BillKey); // tells whether a stored bill has changed
