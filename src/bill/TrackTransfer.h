// Rows go from one bill to another, when guests of a table pay apart. Rows of both bills that were one row once carry
// the same WorkIndex, in the order of the rows. A subtotal without one is shared with nobody.
#pragma once

#include "data/bill/TrackRecord.h"

#include <bitset>

using RowIds = std::bitset<256>; // by their WorkIndex

struct TransferOrder {
    uint16_t Quantity = 1; // of each row
    uint16_t Covers = 0;   // 0: like other rows
    uint32_t Parts = 0;    // of combo menus
    RowIds Shared{};       // rows whose portions are counted by guests: one of each bottle
    RowIds Whole{};        // those that go with all their pieces
};

int Track_FindRowId(const TrackRecord&, uint8_t workIndex); // -1: no row has it
void Track_ExtendSubtotalMarks(TrackRecord&);               // to the rows that marked subtotals stand for

// The marked rows, with all that belongs to them. Gives the number of fresh rows that the source lost, -1: the target
// has no room, and neither bill has changed.
int Track_TransferMarked(TrackRecord& target, TrackRecord& source, const TransferOrder&);
