// Items that were sold, below their departments and groups.
#pragma once

#include "reports/stats/StatFile.h"

#include <map>

struct DepartmentNode {
    uint16_t Department = 0; // a record of the item table
    StatSum Sum{};
    std::vector<StatRow> Items{}; // views into the file they come from
};

using DepartmentsByNumber = std::map<uint16_t, DepartmentNode>; // by the number that all tills know
using DepartmentTree = std::map<uint16_t, DepartmentsByNumber>; // by group

enum class DrinkCards { LeftOut, Listed };
DepartmentTree DepartmentTree_Of(const StatFile& items, int slot, DrinkCards = DrinkCards::LeftOut);
std::map<uint16_t, int> Departments_ByGroup(); // how many there are
