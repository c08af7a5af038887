/*
 * Keeps no counts: levels carry just the item's number, bookings return false.
 */
#include "sale/stock/StockControl.h"

StockLevel StockControl_GetLevel(uint16_t item) { return {item}; }
bool StockControl_Book(BillKey, uint16_t, int) { return false; }
