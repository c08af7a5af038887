// What the sale writes on the status line: who sells, how, and at which prices.
#pragma once

#include "core/Stringx.h"

struct WaiterRecord;

namespace SaleStatus {
void ShowOperator(const Stringx& name);
void ShowMode(const WaiterRecord&); // training, single items, or a plain sale
void ShowSplitting();
void ShowPriceList(); // the active one
void ShowMenu(const Stringx& name);
void ShowCustomer(const Stringx& name);
} // namespace SaleStatus
