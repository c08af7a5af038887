// Where each item and department stands on the sales pages: the catalogue that handheld terminals load.
#pragma once

#include "core/Types.h"

#include <shared_mutex>
#include <vector>

struct [[gnu::packed]] KeyItemEntry { // as handhelds get it
    uint8_t Menu;
    uint16_t Group;    // of an item behind a department key the department; 99: it has no key
    uint8_t PageIndex; // among the group's pages from 1, plus 100 behind a department key; 255: it has no page
    uint8_t Page;      // in its chain
    int16_t X, Y;
    uint16_t Record;
};
static_assert(sizeof(KeyItemEntry) == 11 && alignof(KeyItemEntry) == 1);

struct KeyItemLists {
    std::shared_mutex Guard;                 // shared while a handheld loads them
    std::vector<KeyItemEntry> Placed, Extra; // in the order in which they are shown
};
inline KeyItemLists KeyItems;

void KeyItemLists_Build();   // from the stored pages; waits until nobody loads them
void KeyItemLists_Refresh(); // after a change of the master data: the handhelds then load them anew
