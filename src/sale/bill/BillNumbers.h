// What a bill's number tells. 65,000 is neither a table nor the counter.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr bool IsTableBill(const TrackHeader& bill) { return bill.Number > 0 && bill.Number < FirstCounterNumber; }
constexpr bool IsCounterSale(const TrackHeader& bill) { return bill.Number == 0 || bill.Number > FirstCounterNumber; }
