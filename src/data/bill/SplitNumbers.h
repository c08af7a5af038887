// The parts of a bill that was divided equally lie under the number of their table, with their own in its top bits.
#pragma once

#include "data/bill/TrackRecord.h"

constexpr int MostSplitParts = 14;
constexpr uint16_t LastTable = 0x0FFF; // the four bits above it count the parts

constexpr uint16_t TableOfPart(uint16_t number) { return number & LastTable; }
constexpr uint16_t PartNumber(uint16_t table, int part) {
    return static_cast<uint16_t>(part << 12 | TableOfPart(table));
}
constexpr bool IsSplitBase(const TrackHeader& bill) { return bill.SplitParts && bill.Number <= LastTable; }
constexpr bool IsSplitPart(const TrackHeader& bill) {
    return bill.SplitParts && bill.Number > LastTable && bill.Number < FirstCounterNumber;
}

// Tables may have high numbers of their own: only a bill that says so is a part.
constexpr uint16_t TableNumberOf(const TrackHeader& bill) {
    return IsSplitPart(bill) ? TableOfPart(bill.Number) : bill.Number;
}
