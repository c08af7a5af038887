// How many of an item are left, as stock files and tills exchange it.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] StockLevel {
    uint16_t Item;
    uint16_t Level;
    uint16_t Alarm; // warn from there down
};
static_assert(sizeof(StockLevel) == 6 && alignof(StockLevel) == 1);
