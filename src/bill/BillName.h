// What people call an open bill: "T #12", and "T #12.1" one part of a table that was divided equally.
#pragma once

#include "bill/BillDesk.h"
#include "core/Stringx.h"

struct TrackHeader;
struct TrackRecord;

Stringx Bill_Name(BillKey);

// Guests who share some rows of their table pay one after the other. What the later ones owe waits with the sales of
// the counter, and this links it to the table.
uint16_t Bill_LinkTo(BillKey table);     // 0: the link has no room for its number
BillKey Bill_SoldAt(const TrackHeader&); // the table of such a bill, the own place of all others
TrackRecord Bill_AtItsTable(TrackRecord);
