// The parts of a menu that is sold as one row.
#pragma once

#include "sale/screen/Sale.h"

bool Menu_ExpandHead(Sale&, int row); // adds them behind the menu; false: there is no room, nothing is changed
