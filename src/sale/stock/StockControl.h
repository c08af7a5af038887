// What is left of the items whose stock is counted, and what open bills hold of it.
#pragma once

#include "sale/table/BillDesk.h"

struct StockLevel {
    uint16_t Item = 0;
    int16_t Available = 0;
    uint16_t Threshold = 0; // low when no more than this is available
};

StockLevel StockControl_GetLevel(uint16_t item);
bool StockControl_Book(BillKey, uint16_t item, int quantity); // whether the item is low now, or was before
