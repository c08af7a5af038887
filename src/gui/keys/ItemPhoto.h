// The photo that shows guests and waiters what an item is.
#pragma once

#include "core/Stringx.h"

Path ItemPhoto_File(uint16_t item);
bool ItemPhoto_Store(uint16_t item, const Path& source, Point size = {397, 234}); // fitted into that, on white
