#include "reports/sections/DepartmentTree.h"

#include "data/items/DeptCursor.h"

DepartmentTree DepartmentTree_Of(const StatFile& items, int slot) {
    DepartmentTree tree;
    CPluCursor item;
    CDeptCursor department;
    for (const StatRow& row : items.Rows(slot)) {
        if (!item.Read(row.Key) || item.Record.Type > PluType::Multiple) continue;
        const uint16_t index = item.Record.DeptIndex;
        const uint16_t number = department.Read(index) ? department.Record.DeptNumber : 0;
        DepartmentNode& node = tree[item.Record.GroupIndex].try_emplace(number, DepartmentNode{index}).first->second;
        node.Sum.Quantity += row.Quantity();
        node.Sum.Amount += row.Amount();
        node.Items.push_back(row);
    }
    return tree;
}

std::map<uint16_t, int> Departments_ByGroup() {
    std::map<uint16_t, int> counts;
    for (const auto& item : Table<PluRecord>())
        if (item.Record.Type == PluType::Department && item.Record.DeptNumber != 0) counts[item.Record.GroupIndex]++;
    return counts;
}
