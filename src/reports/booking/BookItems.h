// What a bill has sold, offered and taken back: by item, group and waiter.
#pragma once

#include "reports/booking/Settlement.h"

// A part of a bill whose shared items an earlier part has counted brings amounts only.
void BookItems(StatBatch&, const TrackRecord&, bool isCounted, SettlementTotals&);
void BookShareOfCovers(StatBatch&, const TrackRecord& laterPart); // its guests came with the first part
void BookPartDiscount(StatBatch&, const TrackRecord& part);       // of the customer who paid it, or what he paid more

void BookTakenBack(StatBatch&, const TrackRecord&); // before the bill was closed: true whatever becomes of it
void BookCause(StatBatch&, const TrackRecord&, int32_t worth);  // why it is cancelled
void BookVoidedBill(StatBatch&, const TrackRecord&);            // all of it, by its current waiter
void BookRefund(StatBatch&, const TrackRecord&, int32_t worth); // the reasons of a bill that was refunded

int32_t SignedWorth(const TrackRow&); // also of a gift; below 0: it takes something off
