// The operator key: signs on and off, gives a table to another waiter, changes the waiter of a counter sale.
#pragma once

#include "sale/screen/Sale.h"

bool Reg_OperatorKey(Sale&, uint16_t nextScreen); // false: refused, and said so
