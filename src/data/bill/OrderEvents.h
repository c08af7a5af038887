// What was taken back from a table after it had been ordered, as the bill's log tells it.
#pragma once

#include "data/bill/TrackRecord.h"

#include <vector>

// The component of an event is how many guests share the item, or this: the kitchen makes the dish anew, and the guest
// still owes it.
constexpr uint16_t MadeAgain = 0xFFFF;

struct TakenBack {
    RowType Type;
    uint16_t Waiter; // of the round
    uint16_t Item, Quantity;
    int32_t Amount;
    uint8_t Cause; // of the refund, or of the void; 0 none
    bool Refund;
    bool Provisional; // the bill had been handed out before
};

std::vector<TakenBack> OrderEvents(const TrackRecord&); // without dishes that are made again

// Kitchen printers take orders of some tables only.
bool Printer_TakesOrders(const struct PrinterRecord&, const TrackHeader&);

// Those that make the item for tables of its kind.
uint32_t Item_Cooks(const TrackHeader&, const struct PluRecord&);

// Those that have it, and don't print its item any more, or nothing of the table where its guests sit now.
uint32_t Row_FormerPrinters(const TrackRecord&, const TrackRow&);
