// The group of an item, by which bills are sorted and summed up.
#pragma once

#include "core/Types.h"

uint16_t Item_Group(uint16_t item); // 0: none, or the item can't be read
