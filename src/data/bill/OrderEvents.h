// What was taken back from a table after it had been ordered, as the bill's log tells it.
#pragma once

#include "data/bill/TrackRecord.h"

#include <vector>

struct TakenBack {
    RowType Type;
    uint16_t Waiter; // of the round
    uint16_t Item, Quantity;
    int32_t Amount;
    uint8_t Cause; // of the refund, or of the void; 0 none
    bool Refund;
    bool Provisional; // the bill had been handed out before
};

std::vector<TakenBack> OrderEvents(const TrackRecord&);
