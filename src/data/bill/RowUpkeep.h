// Keeps rows, texts and logs of a bill in order after others have changed them.
#pragma once

#include "data/bill/TrackRecord.h"

// Gives the current operator one of the bill's places for waiters; false: all are taken by others.
bool Track_SetWaiterSlot(TrackRecord&);

void Track_ClearOrderEvents(TrackRecord&);
void Track_DropMarkedFreshRows(TrackRecord&);
void Track_DropLeadingSubtotal(TrackRecord&);    // with the discounts and surcharges on it
void Track_DropPromotionRows(TrackRecord&);      // items get their price back; promotions chosen by hand stay
void Track_CompactInfoTexts(TrackRecord&);       // keeps the texts that rows still show
void Track_StopPartlySentPrinting(TrackRecord&); // items of which only a part is new are printed again as a whole

void Track_OrderAdditionsAfterModifiers(TrackRecord&);
bool Track_OrderModifiersAfterItems(TrackRecord&); // false: every modifier stood at its item already
