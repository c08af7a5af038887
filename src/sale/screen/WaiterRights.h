// What the waiter at the keys may do. A refusal is said with his name.
#pragma once

#include "data/system/Rights.h"
#include "sale/screen/Sale.h"

WaiterRecord CurrentWaiter(const TrackRecord&); // without any right when nobody is logged in
bool MayOrTell(const Sale&, Right);
bool TellNotAllowed(const Sale&, std::optional<Right> missing = {}); // always false
