// An item names its department, and each department lists its items: the item is right.
#include "data/items/DeptCursor.h"
#include "service/support/SupportJobs.h"

#include <map>

namespace {

bool IsListingDepartment(const PluRecord& record) {
    return record.Type == PluType::Department && record.DeptNumber != 0;
}
bool IsSold(const PluRecord& record) {
    return record.Type != PluType::Department && record.Type != PluType::OptionalLevel;
}

// False: it had just these.
bool RelistItems(CDeptCursor& department, const std::vector<uint16_t>& items) {
    const std::vector<uint16_t> listed = department.Items;
    if (std::ranges::is_permutation(listed, items)) return false;
    for (const uint16_t item : listed) department.RemoveItem(item);
    for (const uint16_t item : items) department.AddItem(item);
    return true;
}

bool FollowGroup(const CDeptCursor& department, uint16_t n) {
    CPluCursor item;
    if (!item.Read(n) || item.Record.GroupIndex == department.Record.GroupIndex) return false;
    item.Record.GroupIndex = department.Record.GroupIndex;
    return item.Write();
}

} // namespace

bool DeptCheck_Repair() {
    std::map<uint16_t, std::vector<uint16_t>> itemsOf;
    for (const auto& record : Table<PluRecord>()) {
        if (IsListingDepartment(record.Record)) itemsOf.try_emplace(record.Number);
        if (IsSold(record.Record)) itemsOf[record.Record.DeptIndex].push_back(record.Number);
    }
    const StoreBatch batch;
    bool isRepaired = false;
    for (const auto& [number, items] : itemsOf) {
        CDeptCursor department;
        if (!department.Read(number) || !IsListingDepartment(department.Record)) continue;
        isRepaired |= RelistItems(department, items);
        for (const uint16_t item : items) isRepaired |= FollowGroup(department, item);
    }
    return isRepaired;
}
