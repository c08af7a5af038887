// What the sale writes on the status line: who sells, how, and at which prices.
#pragma once

#include "data/keys/Commands.h"

struct TrackHeader;

namespace SaleStatus {
void ShowOperator(const Stringx& name);
void ShowMode(bool isTraining); // that, a part of a table, single items, or a plain sale
void ShowPrepared(Command);     // by a key that changes what the next one does, in place of the mode; None: nothing
void ShowPriceList();           // the active one
void ShowMenu(const Stringx& name);
void ShowCustomer(const Stringx& name);
void ShowCustomer(const TrackHeader&); // of a bill, or else its guest; nobody: whoever was there before goes
} // namespace SaleStatus
