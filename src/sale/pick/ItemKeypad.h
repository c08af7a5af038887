// The weight of an item, typed in one of the measures that the shop has.
#pragma once

#include "sale/order/OrderLine.h"
#include "sale/screen/Sale.h"

// For the last item of the bill, or in place of a row that has been waiting for it. False: cancelled.
bool ItemKeypad_Run(Sale&, uint16_t row = LineRequest::AtEnd);
