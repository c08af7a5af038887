// Discounts and surcharges that follow from what is typed and paid.
#pragma once

#include <cstdint>

struct Sale;
struct TrackRecord;

int32_t Track_CashRounding(const TrackRecord&); // to a multiple of 5, where there are no smaller coins
void Track_AddCashRounding(TrackRecord&);
void Track_RenewCashRounding(TrackRecord&); // of a bill on which more was sold after its guest gave his cash
void Track_DropCashRounding(TrackRecord&);  // of one that may be paid by card now

enum class Repriced : uint8_t { NoneMarked, Done, NotAllowed, TooMuch };
Repriced Track_RepriceMarkedDiscounts(Sale&);
