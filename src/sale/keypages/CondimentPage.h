// The key page of the condiments that go with the last item.
#pragma once

#include "sale/screen/Sale.h"

bool CondimentPage_Show(Sale&, uint16_t keyLayer); // false: there is none
