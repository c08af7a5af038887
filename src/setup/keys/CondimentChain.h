// The condiments of a group, in the order in which the sale offers them.
#pragma once

#include "core/Stringx.h"

#include <span>
#include <vector>

struct CondimentRow {
    uint16_t Number = 0; // 0: not stored yet
    Stringx Name;
    int32_t Price = 0;
};

std::vector<CondimentRow> Condiments_LoadGroup(uint16_t group);

enum class CondimentsSaved { Yes, NoRoom, NotOnDisk };
CondimentsSaved Condiments_SaveGroup(std::span<CondimentRow>, uint16_t group); // new rows get their numbers
