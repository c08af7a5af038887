// What is asked of a bill, or of its guest, before it is stored or closed.
#pragma once

#include "core/Stringx.h"
#include "data/bill/TrackRecord.h"

// The number 65,000 is neither.
constexpr bool IsTableBill(const TrackHeader& bill) { return bill.Number > 0 && bill.Number < FirstCounterNumber; }
constexpr bool IsCounterSale(const TrackHeader& bill) { return bill.Number == 0 || bill.Number > FirstCounterNumber; }

bool Track_OnlyExcludedPayments(const TrackRecord&); // a counter sale that only pays in or out

enum class PriceCheck : uint8_t { Passed = 0, ComboOpen = 73, PriceMissing = 80 };
PriceCheck Track_CheckPricesBeforeStore(const TrackRecord&, Stringx& item); // the name of the item without its price

void Track_EnterEmployeeName(TrackRecord&);                          // unless the bill has one
