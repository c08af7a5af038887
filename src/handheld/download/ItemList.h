// The items that terminals offer, and what there is to choose with them.
#pragma once

#include "data/items/PluCursor.h"
#include "handheld/download/DownloadList.h"

constexpr int TerminalLists = 3; // of an item

// One item as it goes over the link, zero wherever nothing was filled in. The number in the name
// of a Zero field is its offset: 4 bytes of head and 19 of name make 23.
struct [[gnu::packed]] TerminalItem : ListHead {
    char Name[19];
    uint8_t Zero23;
    PluType Type;
    uint32_t TaxIndexes : 18, : 1;
    uint32_t TaxFree : 1, Weight : 1, ShareOnBill : 1, EndOfMeal : 1, Priority : 2, KeySize : 2;
    uint32_t OpenPrice : 1, NoZeroPrice : 1, Dispencer : 1, Stock : 2;
    uint8_t Group;
    Any<int32_t> Prices[PriceLevels];
    // 0 stands for no list, 0xFFFF for the question of the weight.
    Any<uint16_t> Lists[TerminalLists]; // the first entry of each
    uint8_t ListKinds[TerminalLists];
    // The number of the next item in the same chain, 0 at its end.
    uint16_t Next;
    uint8_t Zero65[14];
    uint16_t Previous;
    uint8_t Zero81[14];
    uint8_t Course;
    uint16_t Department;
    uint8_t Favorite : 1, KeyColour : 4, : 3;
    uint8_t PartCount;
    uint8_t Zero100[2];
};
// RecordsOf in FastStream.cpp cuts the stream by this size.
static_assert(sizeof(TerminalItem) == 102);

struct [[gnu::packed]] TerminalListEntry {
    ListId List;
    uint16_t Index, Item;
    // Both links and the kind share 32 bits, so no index may pass 32767.
    uint32_t Next : 15, Previous : 15, Kind : 2;
};
static_assert(sizeof(TerminalListEntry) == 9);

constexpr int TerminalGroups = 99;

struct TerminalItems {
    std::vector<TerminalItem> Shown[TerminalGroups], Hidden[TerminalGroups]; // by group, less 1
    std::vector<TerminalListEntry> Entries;
};
TerminalItems HxuList_BuildItems();

struct ListEntry {
    uint16_t Item;
    uint8_t Kind;
};
std::vector<ListEntry> EntriesOf(const CPluCursor&, int list);
