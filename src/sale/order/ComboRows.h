// Combo menus whose parts are still to be chosen, and rows that are taken back with theirs.
#pragma once

#include "sale/bill/ChangeRows.h"
#include "sale/screen/Sale.h"

bool Combo_ComposeRows(Sale&, bool all); // true: some menu still lacks its parts
RowChange Reg_VoidMarkedRows(Sale&);
