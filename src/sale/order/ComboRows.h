// Combo menus whose parts are still to be chosen, and rows that are taken back with theirs.
#pragma once

#include "sale/bill/ChangeRows.h"
#include "sale/screen/Sale.h"

#include <optional>

bool Combo_ComposeRows(Sale&, bool all); // true: some menu still lacks its parts
RowChange Reg_VoidMarkedRows(Sale&);

// Why something is taken back, 0 when the shop has no reasons. Nothing: the waiter has thought better of it.
std::optional<uint16_t> Void_AskReason();
