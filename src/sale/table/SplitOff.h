// Rows that leave a stored table, to be paid or to go to another one. Until they have arrived the table's file keeps
// them, and a note tells what is left without them. The power may go at any moment: each row is in one place.
#pragma once

#include "data/bill/TrackRecord.h"
#include "sale/table/BillDesk.h"

// The part is known again by the moment at which it was opened. False: the note could not be written.
bool SplitOff_Begin(const TrackHeader& part, const TrackRecord& rest);
bool SplitOff_Settle(const TrackHeader& closed); // of every bill that is closed; false: it is not that part
bool SplitOff_End();                             // true: the part has left the table

MoveAnswer SplitOff_MoveTo(BillKey target, const TrackRecord& part, const TrackRecord& rest);

void SplitOff_Resume(); // at start, before the bills that the last run closed are looked at; SplitOff_End follows

bool Track_HasNoSaleRows(const TrackRecord&);
void Table_Forget(const TrackHeader&); // its file, and those of the tables that are joined with it
