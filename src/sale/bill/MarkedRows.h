// What the keys do to marked rows. False: refused, and said why.
#pragma once

#include "sale/bill/ChangeRows.h"
#include "sale/screen/Sale.h"

#include <optional>

bool Reg_FinishMarkedRows(Sale&); // DONE: they get the quantity or price that was typed, and what they wait for
bool Reg_ChangeMarkedRows(Sale&); // the quantity or price alone

// Of the marked rows. No order empties that log: it goes with the bill. But what the kitchen has heard of takes less
// room.
bool Marked_FitOrderLog(const TrackRecord&);
Stringx OrderLog_MakeRoom(const TrackRecord&); // what to do when they don't

// Of combo menus the waiter says which, and what comes in place of a part.
RowChange Reg_VoidMarkedRows(Sale&);

// Why something is taken back. Nothing: the waiter has thought better of it.
std::optional<uint16_t> Void_AskReason();

// What was taken off a stored table is noted for the kitchen at once, with the reason: whatever becomes of the rest of
// the line, the report has what it cost. More pieces may make a menu, as if each had been touched.
void Reg_SettleChange(Sale&, const TrackRecord& before);

// Of the first marked row, when it is charged by time: the time that is over.
bool Reg_ChargeTimedRow(TrackRecord&);
