// Where a bill that somebody has in his hand lies on the disk.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"

BillKey Bill_PlaceOf(const TrackRecord&);                // of a sale at the counter: its waiter's number
bool IsSameBill(const TrackHeader&, const TrackHeader&); // it may have changed, or moved
bool Bill_IsStillOpen(const TrackRecord&);               // and not another one in its place
bool IsPartOfBill(const TrackHeader&); // of one seat, split off, or paid by parts: the rest stays open
