// The last order or payment of each handheld. One that misses its answer sends it again, perhaps to a till that has
// started anew meanwhile.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"
#include "handheld/protocol/HxuFrame.h"

void HxuOrderDedup_Load();                      // at start, before anybody changes a bill
bool HxuOrderDedup_Find(const HxuFrameHeader&); // it has been served

// Around the change of a stored bill. When the power goes between the two, the bill tells whether it was served.
void HxuOrderDedup_Announce(const HxuFrameHeader&, BillKey);
void HxuOrderDedup_Record(const HxuFrameHeader&, bool isServed);

// The server was lost before it answered, so the terminal has no answer either. When it asks again, the bill tells
// whether the order has arrived there. Kept is the bill as it was sent; for a payment, as it was before.
void HxuOrderDedup_KeepUnheard(const HxuFrameHeader&, const TrackRecord&);
const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader&); // null: it was answered, or never came
