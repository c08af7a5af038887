// The photo that shows guests and waiters what an item is.
#pragma once

#include "core/Stringx.h"

constexpr Point ItemPhotoSize{397, 234};

Path ItemPhoto_File(uint16_t item);
bool ItemPhoto_Store(uint16_t item, const Path& source, Point size = ItemPhotoSize); // fitted into that, on white
