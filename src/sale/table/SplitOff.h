// Rows that leave a stored table, to be paid or to go to another one. Until they have arrived the table's file keeps
// them, and a note tells what is left without them. The power may go at any moment: each row is in one place.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"

// The part is known again by the moment at which it was opened. False: the note could not be written.
// A server keeps a note for each of its tills.
constexpr uint8_t ThisTill = 0, ForHandheld = 255;
bool SplitOff_Begin(const TrackHeader& part, const TrackRecord& rest, uint8_t till = ThisTill);
std::optional<TrackRecord> SplitOff_Rest(const TrackHeader& part); // nothing: it is no such part
void Bill_HoldStock(TrackRecord& inHand); // a part holds it under the number of its table, as the rest does

// A part that is in a waiter's hand has no number. Who works for the table knows it by that.
class PartAtItsTable {
public:
    explicit PartAtItsTable(TrackHeader& part);
    ~PartAtItsTable();
    PartAtItsTable(const PartAtItsTable&) = delete;
    PartAtItsTable& operator=(const PartAtItsTable&) = delete;

private:
    TrackHeader& Part;
    std::optional<BillKey> Place; // nothing: it is no part
};

bool SplitOff_Settle(const TrackRecord& closed); // of every bill that is closed; false: it is not that part
void SplitOff_Forget(const TrackHeader& part);   // it was not paid after all
bool SplitOff_End();                             // true: the part has left the table

bool SplitOff_StoreAt(BillKey target, TrackRecord& part); // and what is left, if there is a note
MoveAnswer SplitOff_MoveTo(BillKey target, const TrackRecord& part, const TrackRecord& rest);

void SplitOff_Resume();     // at start, before the bills that the last run closed are looked at
void SplitOff_EndResumed(); // and after that

bool Track_HasNoSaleRows(const TrackRecord&);
void Table_Forget(const TrackHeader&); // its file, and those of the tables that are joined with it
