// The parts of combo menus, as the guest chooses them.
#pragma once

#include "sale/bill/ChangeRows.h"
#include "sale/screen/Sale.h"

#include <functional>

// The last rows of the bill are so many menus of the item. False: cancelled, the bill is as before.
bool Combo_Compose(Sale&, uint16_t item, int count);

bool Combo_ComposeRows(Sale&, bool all); // else the first marked one. True: some menu still lacks a part

// Whoever takes this dish away does so with what is on the bill for that part of its menu by now.
void Combo_SellLike(Sale&, const TrackRecord& before, int dish, const TrackRow& part);

// The marked part of a menu is taken back, once another one is chosen for its place.
RowChange Combo_ExchangeMarked(Sale&, const std::function<RowChange()>& voidMarked);
