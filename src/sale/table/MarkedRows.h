// The DONE key on marked rows: they get the quantity or price that was typed, and what they wait for.
#pragma once

#include "sale/screen/Sale.h"

bool Reg_FinishMarkedRows(Sale&); // false: refused, and said why

// What was taken off a stored table is noted for the kitchen at once, with the reason: whatever becomes of the rest of
// the line, the report has what it cost.
void Reg_NoteTakenBack(TrackRecord&);

// Of the first marked row, when it is charged by time: the time that is over.
bool Reg_ChargeTimedRow(TrackRecord&);
