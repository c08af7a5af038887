// The last order or payment of each handheld. One that misses its answer sends it again, perhaps to a till that has
// started anew meanwhile.
#pragma once

#include "bill/BillDesk.h"
#include "handheld/protocol/HxuFrame.h"

void HxuOrderDedup_Load();                      // at start, before anybody changes a bill
bool HxuOrderDedup_Find(const HxuFrameHeader&); // it has been served

// Around the change of a stored bill. When the power goes between the two, the bill tells whether it was served.
void HxuOrderDedup_Announce(const HxuFrameHeader&, BillKey);
void HxuOrderDedup_Record(const HxuFrameHeader&, bool isServed);
