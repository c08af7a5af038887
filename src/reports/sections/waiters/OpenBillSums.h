#pragma once

#include "reports/stats/StatBatch.h"

// What each waiter has sold on the bills that are still open, with condiments and modifiers, and what he has taken
// back: that is booked when the bill is closed, but whoever hides something leaves a coffee on it for ever.
StatBatch OpenBills_Count(bool training);

// What guests have paid in advance in cash, but for foreign money: it lies in the drawer, though it is booked only when
// the bill is closed. A client's bills are its server's.
enum class Drawers : uint8_t { OfAllTills, OfThisTill };
int32_t OpenBills_Cash(Drawers);
