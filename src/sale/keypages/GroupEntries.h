// Which keys each group has on the generated pages of the sales keyboard, and in which order.
#pragma once

#include "data/items/DeptCursor.h"
#include "data/records/Groups.h"

#include <array>

struct GroupKeyEntry {
    struct OnMenu {
        uint8_t Colour = 0;
        bool IsFixed = false; // on this page, at this key
        uint8_t Page = 0, Key = 0;
        bool IsSeparate = false;  // not on the pages of its department
        uint8_t SubPageStyle = 0; // of a department
    };

    uint16_t Item = 0; // 0: the key opens pages with the items of the department
    uint16_t Department = 0;
    Stringx Name;
    uint8_t Priority = 0;
    uint8_t Menus = 0;                        // one bit each
    bool IsCounted = false, IsLocked = false; // by the stock
    std::array<OnMenu, MenuSets> On = {};
    std::vector<GroupKeyEntry> Items = {}; // of the department

    bool IsDepartment() const { return Item == 0; }
};

struct GroupPageEntry {
    uint16_t Number = 0;
    GroupRecord Record{};
    std::vector<GroupKeyEntry> Keys = {};

    bool IsOn(uint8_t menu) const;
};

// All groups that have keys, by number behind the favourites.
std::vector<GroupPageEntry> GroupEntries_Build();
