// Discounts and surcharges that follow from where guests sit, and from what is typed and paid.
#pragma once

#include <cstdint>

struct Sale;
struct TrackRecord;

void Track_AddChargeRow(TrackRecord&, uint16_t charge);
void Track_AddKindCharge(TrackRecord&); // the service charge or discount of the bill's kind, once and behind the items

int32_t Track_CashRounding(const TrackRecord&); // to a multiple of 5, where there are no smaller coins
void Track_AddCashRounding(TrackRecord&);
void Track_RenewCashRounding(TrackRecord&); // of a bill on which more was sold after its guest gave his cash
void Track_DropCashRounding(TrackRecord&);  // of one that may be paid by card now

enum class Repriced : uint8_t { NoneMarked, Done, NotAllowed, TooMuch };
Repriced Track_RepriceMarkedDiscounts(Sale&);
