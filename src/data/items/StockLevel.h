// How many of an item there are, as the stock file and stock-warning files keep it and tills exchange it.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] StockLevel {
    uint16_t Item;
    int16_t Level;
    uint16_t Threshold; // the item is low when no more than this is available
};
static_assert(sizeof(StockLevel) == 6 && alignof(StockLevel) == 1);

struct [[gnu::packed]] SoldStock {
    uint16_t Item;
    int16_t Quantity; // less than 0: more came than was sold
};

struct [[gnu::packed]] StockEntry : StockLevel {
    int16_t Available; // without what open bills hold

    bool IsLow() const { return Threshold >= Available; }
};
static_assert(sizeof(StockEntry) == 8 && alignof(StockEntry) == 1);
