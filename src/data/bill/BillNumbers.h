// What the number of a bill tells. 65,000 is neither a table nor the counter.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr uint16_t FirstCounterNumber = 65000; // from here on counter sales, like number 0
constexpr uint16_t LastTable = 0x0FFF; // that can be opened by its number; the four bits above it count the parts
constexpr int MostSplitParts = 14;     // of a bill that was divided equally: they lie under the number of their table

constexpr bool IsTableNumber(uint16_t number) { return number > 0 && number < FirstCounterNumber; }
// Tables may have high numbers of their own: only a bill with SplitParts is a part.
constexpr bool MayBePart(uint16_t number) { return number > LastTable && number < FirstCounterNumber; }
constexpr uint16_t TableOfPart(uint16_t number) { return number & LastTable; }
constexpr int PartOf(uint16_t number) { return number >> 12; }
constexpr uint16_t PartNumber(uint16_t table, int part) {
    return static_cast<uint16_t>(part << 12 | TableOfPart(table));
}

// Each waiter has one counter sale that waits for him; where everybody works as one waiter, each till has one.
uint16_t WaitingSaleOf(uint16_t waiter, uint8_t till = 0); // 0: this till
constexpr bool IsWaitingSale(uint16_t number) { return number > FirstCounterNumber; }

constexpr bool IsTableBill(const TrackHeader& bill) { return IsTableNumber(bill.Number); }
constexpr bool IsCounterSale(const TrackHeader& bill) { return bill.Number == 0 || IsWaitingSale(bill.Number); }
constexpr bool IsSplitBase(const TrackHeader& bill) { return bill.SplitParts && bill.Number <= LastTable; }
constexpr bool IsSplitPart(const TrackHeader& bill) { return bill.SplitParts && MayBePart(bill.Number); }
constexpr uint16_t TableNumberOf(const TrackHeader& bill) {
    return IsSplitPart(bill) ? TableOfPart(bill.Number) : bill.Number;
}
