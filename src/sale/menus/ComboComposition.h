// The parts of combo menus and multiple items, as the guest chooses them.
#pragma once

#include "sale/screen/Sale.h"

// The last rows of the bill are so many menus of the item. False: cancelled, the bill is as before.
bool Combo_Compose(Sale&, uint16_t item, int count);
bool Multiple_Compose(Sale&, uint16_t item); // adds the item with one of each of its groups; false: cancelled
