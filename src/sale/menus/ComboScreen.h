// The key page on which the parts of combo menus are chosen, beside the list of those that are.
#pragma once

#include "sale/menus/ComboWork.h"
#include "sale/screen/Sale.h"

bool ComboCompose_Screen(Sale&, ComboWork&); // false: cancelled
