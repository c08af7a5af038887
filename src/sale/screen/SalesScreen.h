// The screen on which a bill is built, key by key.
#pragma once

#include "sale/screen/Sale.h"

void SalesScreen_Run(Sale&);
