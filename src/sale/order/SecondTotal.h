// Rows, or a whole bill, that are offered or consumed by the house. They count into a second total.
#pragma once

#include "sale/screen/Sale.h"

enum class OfferResult : uint8_t { Nothing = 0, Done = 1, Cancelled = 214 };
OfferResult Reg_SecondTotalKey(Sale&, Point menu, uint16_t quantity); // 0: all pieces of the marked row

void Track_GiveAway(const TrackRecord&, TrackRow&); // by the waiter who has the bill

// Marked rows change sides; without marks the whole bill does.
void Track_ChangeTotal(TrackRecord&, bool selfConsumed);
