// Records that only partly arrive: an import fills some columns and keeps the rest.
#pragma once

#include "core/Types.h"

void Mem_MergeMasked(Room to, Bytes from, Bytes mask); // set bits of the mask stay as they are, the others are taken
