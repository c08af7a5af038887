// The orders of a bill on their way to the kitchen: which printer makes what, and what it has already.
#pragma once

#include "print/documents/PrintDocument.h"

PrintOutcome KitchenOrders_Print(TrackRecord&, DocumentCode);
uint32_t KitchenOrders_Due(TrackRecord);  // the printers that lack some of it
void KitchenOrders_NoteCut(TrackHeader&); // the power went while they printed: the next sheet says that it may be known
