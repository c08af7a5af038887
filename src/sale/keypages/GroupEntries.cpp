/*
 * Collects the keys of each group from the department and item tables. A department adds either
 * one key that carries its items or the items themselves, depending on NoKitchenSplit. The groups
 * are sorted next, and keys that stand apart from their department are added behind the sorted
 * ones. The favourites are gathered from the items alone and put in front. Menus travel as bits in
 * each entry, so one list serves every menu.
 */
#include "sale/keypages/GroupEntries.h"

#include <map>

namespace {

// Orders by priority, highest first, then by name, then by item number, skipping what is switched
// off. With priority and name on, "Tea" of priority 5 stands before "Ale" of priority 3. With all
// three off no key precedes another, and the stable sort keeps the order in which they were added.
struct KeyOrder {
    bool ByPriority, ByName, ByNumber;

    bool operator()(const GroupKeyEntry& a, const GroupKeyEntry& b) const {
        if (ByPriority && a.Priority != b.Priority) return a.Priority > b.Priority;
        // The result is compared with Equal, which is 1, and not with zero; a switched-off name
        // counts as Equal and lets the number decide.
        if (const int names = ByName ? a.Name.CompareNoCase(b.Name.View()) : Equal; names != Equal)
            return names == Before;
        return ByNumber && a.Item < b.Item;
    }
    static constexpr int Equal = 1, Before = -1;
};

// Priority 0 hides a key, whatever the sorting.
bool HasKey(const PluRecord& record) { return !record.Disabled && record.Priority != 0; }

GroupKeyEntry KeyOf(const CPluCursor& item, const PluRecord& department) {
    GroupKeyEntry key{.Item = item.Number,
                      .Department = item.Record.DeptIndex,
                      .Name = item.Name,
                      .Priority = static_cast<uint8_t>(item.Record.Priority),
                      .Menus = item.Record.MenuFlags,
                      .IsCounted = item.Record.Stock != 0,
                      .IsLocked = item.Record.StockLock != 0};
    // The department's colour is the default; PlaceKey replaces it on menus where the item has a
    // place of its own.
    for (int menu = 0; menu < MenuSets; menu++) key.On[menu].Colour = department.DeptKeyColours[menu];
    return key;
}

void PlaceKey(GroupKeyEntry& key, const PluRecord& item, int menu) {
    const KeySpot spot = item.KeyPlacement[menu];
    GroupKeyEntry::OnMenu& on = key.On[menu];
    on.IsFixed = true;
    on.Page = spot.Page;
    on.Key = item.KeyIndex[menu];
    on.Colour = spot.Colour;
}

// The department's items as keys of their own, at the places that they ask for.
std::vector<GroupKeyEntry> ItemKeys(const CDeptCursor& department) {
    // Without pages of its own, a department has nothing its items could stand apart from, so
    // their Separate mark is ignored and a fixed place counts on the group's page.
    const bool haveSubPages = !department.Record.NoKitchenSplit;
    std::vector<GroupKeyEntry> keys;
    for (const uint16_t n : department.Items) {
        CPluCursor item;
        if (!item.Read(n) || !HasKey(item.Record) || item.Record.MenuFlags == 0) continue;
        GroupKeyEntry key = KeyOf(item, department.Record);
        for (int menu = 0; menu < MenuSets; menu++) {
            const KeySpot spot = item.Record.KeyPlacement[menu];
            key.On[menu].IsSeparate = haveSubPages && spot.Separate;
            // A separate item gets no place here, since ComposeDepartment leaves it out;
            // AddSeparateKeys places it on the group's page.
            if (spot.Fixed && !key.On[menu].IsSeparate) PlaceKey(key, item.Record, menu);
        }
        keys.push_back(std::move(key));
    }
    const PluRecord& record = department.Record;
    std::ranges::stable_sort(
        keys, KeyOrder{record.DeptPrioritySort != 0, record.DeptNameSort != 0, record.DeptNumberSort != 0});
    return keys;
}

void AddDepartment(GroupPageEntry& group, const CDeptCursor& department) {
    std::vector<GroupKeyEntry> items = ItemKeys(department);
    if (items.empty()) return;
    // These items go straight among the group's keys, and SortKeys later mixes them with those of
    // other departments.
    if (department.Record.NoKitchenSplit) {
        std::ranges::move(items, std::back_inserter(group.Keys));
        return;
    }
    // Item stays 0, which is what makes IsDepartment true for this key.
    GroupKeyEntry key{.Department = department.Number,
                      .Name = department.Name,
                      .Priority = static_cast<uint8_t>(department.Record.Priority)};
    // The key shows on each menu where at least one item does: items with 1 and 4 give 5.
    for (const GroupKeyEntry& item : items) key.Menus |= item.Menus;
    for (int menu = 0; menu < MenuSets; menu++) key.On[menu].SubPageStyle = department.Record.DeptKeyStyles[menu];
    key.Items = std::move(items);
    group.Keys.push_back(std::move(key));
}

// An item whose department opens pages may also have a key beside it, on the group's page.
void AddSeparateKeys(GroupPageEntry& group, const CDeptCursor& department) {
    for (const uint16_t n : department.Items) {
        CPluCursor item;
        if (!item.Read(n) || !HasKey(item.Record)) continue;
        for (int menu = 0; menu < MenuSets; menu++) {
            const KeySpot spot = item.Record.KeyPlacement[menu];
            if (!spot.Fixed || !spot.Separate) continue;
            // One entry for each menu that asks for it, as page, key and colour may differ between
            // menus.
            group.Keys.push_back(KeyOf(item, department.Record));
            // Flags 7 on menu 1 leave 2. Flags 5 leave 0, and the entry then shows on no menu.
            group.Keys.back().Menus &= static_cast<uint8_t>(1 << menu); // on others it is with its department
            PlaceKey(group.Keys.back(), item.Record, menu);
        }
    }
}

std::vector<CDeptCursor> AllDepartments() {
    std::vector<CDeptCursor> departments;
    for (const auto& record : Table<CPluCursor>()) {
        CDeptCursor department;
        if (record.Record.Type == PluType::Department && record.Record.DeptNumber != 0 &&
            department.Read(record.Number))
            departments.push_back(department);
    }
    return departments;
}

void SortKeys(GroupPageEntry& group) {
    // Equal keys keep the order in which their departments were read, as the number is not
    // compared here.
    std::ranges::stable_sort(group.Keys, KeyOrder{group.Record.PrioritySort != 0, group.Record.NameSort != 0, false});
}

// The group of favourites looks like the first group until somebody changes it.
GroupRecord FavouritesRecord() {
    CGroupCursor group;
    // The copy of group 1 is stored under FavouritesGroup, so the next call ends here and later
    // changes to group 1 do not reach it.
    if (group.Read(FavouritesGroup)) return group.Record;
    group.Read(1);
    group.Record.RenderedMenus = 0;
    group.Record.FirstCondiment = 0;
    std::ranges::fill(group.Record.FirstPages, Any<uint16_t>{});
    Stringx("Favorite").CopyTo(group.Record.Name, '\0');
    group.Write(FavouritesGroup);
    return group.Record;
}

GroupPageEntry Favourites() {
    GroupPageEntry favourites{.Number = FavouritesGroup, .Record = FavouritesRecord()};
    for (const auto& item : Table<CPluCursor>()) {
        const PluRecord& record = item.Record;
        if (record.Type >= PluType::Department || !record.Favorite || !HasKey(record) || record.MenuFlags == 0)
            continue;
        CPluCursor department;
        department.Read(record.DeptIndex);
        // PlaceKey is not called for favourites, so they have no fixed place and follow the
        // sorting.
        favourites.Keys.push_back(KeyOf(item, department.Record));
    }
    SortKeys(favourites);
    return favourites;
}

} // namespace

bool GroupPageEntry::IsOn(uint8_t menu) const {
    return std::ranges::any_of(Keys, [menu](const GroupKeyEntry& key) { return key.Menus >> menu & 1; });
}

std::vector<GroupPageEntry> GroupEntries_Build() {
    // The map puts the groups in ascending order of number, whatever the order of the departments.
    std::map<uint16_t, GroupPageEntry> groups;
    const std::vector<CDeptCursor> departments = AllDepartments();
    for (const CDeptCursor& department : departments) {
        CGroupCursor group;
        if (!HasKey(department.Record) || !group.Read(department.Record.GroupIndex) || !group.Record.EnabledOnRqm)
            continue;
        const auto entry =
            groups.try_emplace(group.Number, GroupPageEntry{.Number = group.Number, .Record = group.Record}).first;
        AddDepartment(entry->second, department);
    }
    // This must come before the separate keys are added, which are then left unsorted behind the
    // others; their fixed page and key decide where they go.
    for (auto& [number, group] : groups) SortKeys(group);
    // No group is created here: a separate key appears where the first loop has already made an
    // entry for its group.
    for (const CDeptCursor& department : departments) // the department's own key may be hidden
        if (const auto group = groups.find(department.Record.GroupIndex);
            group != groups.end() && !department.Record.NoKitchenSplit)
            AddSeparateKeys(group->second, department);

    std::vector<GroupPageEntry> entries{Favourites()};
    // With favourites found, the entry of the same number from the departments gives way, so that
    // the number occurs once. Without them it stays.
    if (!entries.front().Keys.empty()) groups.erase(FavouritesGroup); // departments may be in it too
    for (auto& [number, group] : groups) entries.push_back(std::move(group));
    // A group is entered before its departments add keys, so it may have ended up with none; empty
    // favourites go the same way.
    std::erase_if(entries, [](const GroupPageEntry& group) { return group.Keys.empty(); });
    return entries;
}
