// The DONE key on marked rows: they get the quantity or price that was typed, and what they wait for.
#pragma once

#include "sale/screen/Sale.h"

bool Reg_FinishMarkedRows(Sale&); // false: refused, and said why

// Of the first marked row, when it is charged by time: the time that is over.
bool Reg_ChargeTimedRow(TrackRecord&);
