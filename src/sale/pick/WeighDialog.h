// The weight of what is sold by it, as the scale tells it.
#pragma once

#include "data/items/PluCursor.h"

int32_t Weigh_Dialog(const CPluCursor&); // in thousandths; 0: nothing was weighed
