// What a bill's number tells. 65,000 is neither a table nor the counter.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr bool IsTableBill(const TrackHeader& bill) { return bill.Number > 0 && bill.Number < FirstCounterNumber; }
constexpr bool IsCounterSale(const TrackHeader& bill) { return bill.Number == 0 || bill.Number > FirstCounterNumber; }

// Each waiter has one counter sale that waits for him.
constexpr uint16_t WaitingSaleOf(uint16_t waiter) { return static_cast<uint16_t>(0xFFFF - waiter); }
