// The list beside the item pages: items below their departments, those below their groups.
#pragma once

#include "core/Stringx.h"

enum class ItemFilter : uint16_t { // the values of their buttons
    Counted = 187,
    All = 193,
    Search,
    Groups = 220, // and departments, without items
    Favourites,
    Weighed = 223,
    TaxFree,
    Menus,
    Disabled,
    Selected
};

struct ItemQuery {
    ItemFilter Filter = ItemFilter::All;
    uint16_t Group = 0, Department = 0; // 0: any
    Stringx Typed = {};
};

struct ItemRow {
    enum : char { OfGroup = 'G', OfDepartment = 'D', OfMenu = 'F', OfItem = 'P' } Kind;
    uint16_t Number, Group, Department; // records
    Stringx Text;
    bool IsFavourite = false, IsDisabled = false;

    bool IsItem() const { return Kind == OfItem || Kind == OfMenu; }
    bool Holds(const ItemRow& item) const; // is it, or heads it
};

std::vector<ItemRow> PluEdit_LoadItemList(const ItemQuery&, const std::set<uint16_t>& selection);
