// The item keys of the sales pages, as their editor sees them. Only items are changed: each knows the place of its key,
// and the pages are made anew from them.
#pragma once

#include "data/items/PluRecord.h"
#include "data/keys/KeypadLayout.h"

struct PagePlace {
    uint8_t Menu = 0;
    uint16_t Group = 0, Department = 0; // no department: the group's own pages
    uint8_t Sequence = 0;
};
std::optional<KeypadLayoutRecord> ItemPage_At(const PagePlace&); // an empty one where there is none yet
bool IsItemSlot(const KeypadKey&);

struct ItemSlot {
    uint8_t Page = 0, Key = 0;
    struct Content {
        uint16_t Item = 0; // 0: the slot is empty
        uint8_t Colour = 0;
    } Holds{};
};

class ItemSlots {
public:
    explicit ItemSlots(const PagePlace&); // of all pages that follow each other there

    ItemSlot::Content& At(uint8_t page, uint8_t key) { return Slots[IndexOf(page, key)].Holds; }
    size_t IndexOf(uint8_t page, uint8_t key) const;
    void Swap(size_t a, size_t b) { std::swap(Slots[a].Holds, Slots[b].Holds); }
    void Move(size_t from, size_t to); // those between them move up

    bool Settle() const; // tells every item where its key is now

private:
    PagePlace Place;
    std::vector<ItemSlot> Slots;
};

void GroupPages_MarkStale(uint16_t group);
bool Item_StoreWithKeys(uint16_t n, const PluRecord&); // a department too; its keys are made anew with the next pages
