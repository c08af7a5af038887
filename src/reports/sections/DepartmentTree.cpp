/*
 * Sorts the items sold in a slot by group and department, with a sum for each department, and
 * counts the departments of each group.
 */
#include "reports/sections/DepartmentTree.h"

#include "data/items/DeptCursor.h"

DepartmentTree DepartmentTree_Of(const StatFile& items, int slot, DrinkCards cards) {
    DepartmentTree tree;
    CPluCursor item;
    CDeptCursor department;
    for (const StatRow& row : items.Rows(slot)) {
        // Items that cannot be read are missing from the sums too.
        if (!item.Read(row.Key)) continue;
        const bool isListedCard = item.Record.Type == PluType::DrinkCard && cards == DrinkCards::Listed;
        // Goes by the order of PluType: what comes after Multiple is left out, except drink cards
        // on request.
        if (item.Record.Type > PluType::Multiple && !isListedCard) continue;
        const uint16_t index = item.Record.DeptIndex;
        const uint16_t number = department.Read(index) ? department.Record.DeptNumber : 0;
        // The first row of a number makes the node and fixes its index; later ones only add to it.
        DepartmentNode& node = tree[item.Record.GroupIndex].try_emplace(number, DepartmentNode{index}).first->second;
        node.Sum.Add(row.Sum());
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
