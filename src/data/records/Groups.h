// Groups of items: what their keys look like, and the chain of their condiments.
#pragma once

#include "data/table/Table.h"

#include <cstddef>

struct [[gnu::packed]] GroupRecord {
    char Name[20];
    uint32_t MaxPrice;        // highest unit price, 0: no limit
    uint8_t EnabledOnRqm : 1; // takes part in the generated key pages
    uint8_t PrioritySort : 1;
    uint8_t SpareFlag : 1;
    uint8_t NameSort : 1;
    uint8_t TaxIndex : 3;
    uint8_t TaxFree : 1;
    uint8_t HandheldKeyStyle : 2; // 0 description, 1 image, 2 both, 3 description without border
    uint8_t Category : 2;         // record 1 to 4 of the categories, less 1
    uint8_t : 3;
    uint8_t AggregateReport : 1;
    uint8_t RenderedMenus;       // one bit a menu: its key pages are up to date
    uint16_t FirstCondiment;     // 0: none
    uint16_t ItemCount;          // 0: not sent to the handhelds
    Any<uint16_t> FirstPages[8]; // first generated key page of each menu
    uint8_t BackColours[8];      // per menu, 0: none
    uint8_t Unnamed55[8];
    uint8_t KeyStyles[8];     // per menu: number of a sub-folder of "Style", 0: none
    Any<uint16_t> Grids[8];   // per menu: number of a keypad layout, less 1
    uint16_t HandheldPicture; // 0: none
    uint8_t Unnamed89[37];
    uint16_t Crc;
};
static_assert(sizeof(GroupRecord) == 128 && alignof(GroupRecord) == 1);
static_assert(offsetof(GroupRecord, RenderedMenus) == 26 && offsetof(GroupRecord, KeyStyles) == 63);

constexpr uint16_t FavouritesGroup = 99;

void GroupRecord_MakeDefault(GroupRecord&); // it has pages, and its keys have a face

class CGroupCursor : public TableCursor<GroupRecord> {
public:
    using TableCursor::TableCursor;

    bool
    AppendCondiment(uint16_t condiment); // to its chain; the group itself is written by the caller when it is the first
    void DetachCondiments();             // frees all of them; the group isn't written
};
