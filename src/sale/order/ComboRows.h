// Marked rows are taken back. Of combo menus the waiter says which, and what comes in place of a part.
#pragma once

#include "sale/bill/ChangeRows.h"
#include "sale/screen/Sale.h"

#include <optional>

RowChange Reg_VoidMarkedRows(Sale&);

// Why something is taken back. Nothing: the waiter has thought better of it.
std::optional<uint16_t> Void_AskReason();
