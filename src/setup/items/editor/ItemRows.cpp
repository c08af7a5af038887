#include "setup/items/editor/ItemRows.h"

#include "data/items/ItemChanges.h"
#include "data/records/Groups.h"
#include "gui/lists/SearchList.h"
#include "setup/items/ItemExtras.h"

namespace {

// With the accents too, which "|U" leaves alone: their capitals lie 32 below them as well.
Stringx GroupHeading(const Stringx& name) {
    constexpr unsigned char firstAccent = 0xE0, division = 0xF7, last = 0xFE;
    std::string text(Stringx("|U", {name}).View());
    for (char& letter : text) {
        const auto code = static_cast<unsigned char>(letter);
        if (code >= firstAccent && code <= last && code != division) letter = static_cast<char>(code - 32);
    }
    return text;
}

bool Passes(const CPluCursor& cursor, const ItemQuery& query, const std::set<uint16_t>& selection) {
    const PluRecord& item = cursor.Record;
    if ((query.Group && item.GroupIndex != query.Group) || (query.Department && item.DeptIndex != query.Department))
        return false;
    switch (query.Filter) {
    case ItemFilter::All: return true;
    case ItemFilter::Counted: return item.Stock != 0;
    case ItemFilter::Search:
        return (item.Type == PluType::Item || IsComposed(item)) && NameMatches(cursor.Name, query.Typed);
    case ItemFilter::Favourites: return item.Favorite;
    case ItemFilter::Weighed: return item.Weight || item.Balance != 0;
    case ItemFilter::TaxFree: return item.TaxFree;
    case ItemFilter::Menus: return IsComposed(item);
    case ItemFilter::Disabled: return item.Disabled;
    case ItemFilter::Selected: return selection.contains(cursor.Number);
    default: return false;
    }
}

ItemRow RowOfItem(const CPluCursor& cursor) {
    const PluRecord& item = cursor.Record;
    const char* form = item.Type == PluType::Menu ? "|5B[*]|m" : item.Type == PluType::ComboMenu ? "|5B[+]|m" : "|8B|m";
    return {IsComposed(item) ? ItemRow::OfMenu : ItemRow::OfItem,
            cursor.Number,
            item.GroupIndex,
            item.DeptIndex,
            Stringx(form, {Text(item.Description)}),
            item.Favorite != 0,
            item.Disabled != 0};
}

} // namespace

bool ItemRow::Holds(const ItemRow& item) const {
    if (!item.IsItem()) return false;
    if (Kind == OfGroup) return item.Group == Group;
    if (Kind == OfDepartment) return item.Department == Department;
    return item.Number == Number;
}

std::vector<ItemRow> PluEdit_LoadItemList(const ItemQuery& query, const std::set<uint16_t>& selection) {
    std::vector<ItemRow> rows, heads;
    for (const auto& group : Table<GroupRecord>())
        heads.push_back({ItemRow::OfGroup, group.Number, group.Number, 0, GroupHeading(Text(group.Record.Name))});
    for (const CPluCursor& item : Table<CPluCursor>()) {
        if (item.Record.GroupIndex == 0) continue;
        if (DeptList_IsNumbered(item.Record))
            heads.push_back({ItemRow::OfDepartment, item.Number, item.Record.GroupIndex, item.Number,
                             Stringx("|4B|m", {Text(item.Record.Description)})});
        else if (PluList_IsItem(item.Record) && Passes(item, query, selection))
            rows.push_back(RowOfItem(item));
    }
    if (query.Filter == ItemFilter::Search || query.Filter == ItemFilter::Selected) return rows;
    std::erase_if(heads, [&](const ItemRow& head) {
        return query.Filter != ItemFilter::Groups &&
               std::ranges::none_of(rows, [&](const ItemRow& row) { return head.Holds(row); });
    });
    rows.insert(rows.end(), heads.begin(), heads.end());
    std::ranges::sort(rows, {}, [](const ItemRow& row) {
        return std::tuple(row.Group, row.Department, row.IsItem() ? row.Number : 0);
    });
    return rows;
}
