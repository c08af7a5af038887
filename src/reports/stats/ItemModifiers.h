// How often each modifier was sold with each item. The file holds only the pairs that there were.
#pragma once

#include "reports/stats/StatKinds.h"
#include "reports/stats/StatLog.h"

#include <map>
#include <vector>

struct [[gnu::packed]] ItemModifierStat {
    uint16_t Modifier, Item;
    StatRecord Sold;
};
static_assert(sizeof(ItemModifierStat) == 36 && alignof(ItemModifierStat) == 1);

struct ItemModifier {
    uint16_t Item, Modifier;
    auto operator<=>(const ItemModifier&) const = default;
};

using ItemModifierSums = std::map<ItemModifier, StatSum>;

Path ItemModifiers_File(const Path& folder);
void ItemModifiers_Change(StatStep&, const Path& folder, const ItemModifierSums&); // all periods count
std::vector<ItemModifierStat> ItemModifiers_Read(const Path& folder);              // by item and modifier
bool ItemModifiers_Clear(const Held&, const Path& folder, int slot);
