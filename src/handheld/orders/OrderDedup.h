// The last order or payment of each handheld. One that misses its answer sends it again, perhaps to a till that has
// started anew meanwhile.
#pragma once

#include "bill/BillDesk.h"
#include "data/bill/TrackRecord.h"
#include "handheld/protocol/HxuFrame.h"

void HxuOrderDedup_Load(); // at start, before anybody changes a bill

// A terminal that has started anew may count its orders from the beginning: the same number for another table is a
// new order. The table is the one that the terminal names.
bool HxuOrderDedup_Find(const HxuFrameHeader&, uint16_t table); // it has been served
bool HxuOrderDedup_CountsAnew(const HxuFrameHeader&, uint16_t table);

// Around the change of a stored bill. When the power goes between the two, the bill tells whether it was served.
void HxuOrderDedup_Announce(const HxuFrameHeader&, BillKey);
void HxuOrderDedup_Record(const HxuFrameHeader&, uint16_t table, bool isServed);

// The server was lost before it answered, so the terminal has no answer either. When it asks again, the bill tells
// whether the order has arrived there. Kept is the bill as it was sent; for a payment, as it was before.
void HxuOrderDedup_KeepUnheard(const HxuFrameHeader&, uint16_t table, const TrackRecord&);
const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader&, uint16_t table); // null: it was answered, or never came
