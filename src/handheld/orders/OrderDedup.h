// The last order or payment of each handheld. One that misses its answer sends it again, perhaps to a till that has
// started anew meanwhile.
#pragma once

#include "bill/BillDesk.h"
#include "handheld/protocol/HxuFrame.h"
#include "handheld/protocol/HxuOrder.h"

void HxuOrderDedup_Load(); // at start, before anybody changes a bill

// For the server, which knows the last one of each terminal, whatever till it came through. 0: it has none.
uint16_t HxuOrder_Number(const HxuFrameHeader&, Bytes content);

// A terminal that has started anew counts its orders from the beginning: the same number with something else in it is a
// new order.
bool HxuOrderDedup_Find(const HxuFrameHeader&, const HxuOrder&); // it has been served
bool HxuOrderDedup_CountsAnew(const HxuFrameHeader&, const HxuOrder&);
void HxuOrderDedup_TableIsFree(const HxuFrameHeader&); // it has asked: the next guests may order the same

// Around the change of a stored bill. When the power goes between the two, the bill tells whether it was served.
void HxuOrderDedup_Announce(const HxuFrameHeader&, const HxuOrder&, BillKey);
void HxuOrderDedup_Record(const HxuFrameHeader&, bool isServed);

// The server was lost before it answered, so the terminal has no answer either. When it asks again, the bill tells
// whether the order has arrived there. Kept is the bill as it was sent; for a payment, as it was before. Null: it was
// answered, or never came.
void HxuOrderDedup_KeepUnheard(const HxuFrameHeader&, const HxuOrder&, const TrackRecord&);
const TrackRecord* HxuOrderDedup_Unheard(const HxuFrameHeader&, const HxuOrder&);

// The call of a course. A terminal that numbers its calls, too, soon asks again with the same number; others give that
// of their last order, which tells nothing.
bool HxuOrderDedup_HasCalled(const HxuFrameHeader&); // and notes it
