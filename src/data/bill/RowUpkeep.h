// Keeps rows, texts and logs of a bill in order after others have changed them.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>
#include <span>

void Track_New(TrackRecord&); // only the operator stays. Whether he learns is told by the bill from now on

// The waiter's place among those who entered rows, a new one if need be; nothing: all are taken by others.
std::optional<uint8_t> Track_SlotFor(TrackRecord&, uint16_t waiter);
// The current operator's; false: none.
bool Track_SetWaiterSlot(TrackRecord&);
void Track_GiveTo(TrackRecord&, uint16_t owner); // with its orders, where they count for him

void Track_StampNow(TrackRecord&);     // with the time of its last order, or of the document that closes it
void Track_StampOpening(TrackRecord&); // which a sale at the counter has only when it ends
// What was booked before that is of an older document with its number: these begin anew some day.
bool Track_IsStampedAfter(const TrackHeader&, uint32_t yymmdd, uint32_t hhmm);

void Track_ClearOrderEvents(TrackRecord&);
void Track_DropLeadingSubtotal(TrackRecord&); // with the discounts and surcharges on it
void Track_CompactInfoTexts(TrackRecord&);    // keeps the texts that rows still show
// The rows' texts have new places: those of dishes that the kitchen must still take back come behind them.
void Track_KeepTextsOfEvents(TrackRecord&, std::span<const ExtraRecord, TextRoom> before, uint8_t firstEvent = 0);
void Track_DropTextsBehindRows(TrackRecord&); // when the kitchen has read them

// A percentage is of the dish alone, whatever was touched first. False: it stood before them already.
bool Track_PutBeforeCondiments(TrackRecord&, int modifier);
void Track_OrderAdditionsAfterModifiers(TrackRecord&);
bool Track_OrderModifiersAfterItems(TrackRecord&); // false: every modifier stood at its item already
