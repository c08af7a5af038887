/*
 * Reports for any pair of arguments that no split part exists.
 */
#include "sale/bill/EqualSplit.h"

bool Track_SplitPartExists(uint8_t, uint16_t) { return false; }
