// What the list editor shows and stores.
#pragma once

#include "data/items/PluCursor.h"
#include "data/records/Lists.h"
#include "data/table/RecordRows.h"

constexpr uint8_t CondimentListBit = 2, AllListKinds = 7; // one bit for each kind

std::vector<RecordRow> Lists_OfKinds(uint8_t kinds, const Stringx& search);
std::vector<RecordRow> List_EntryRows(uint16_t list); // without those whose record is gone
RecordRow List_NothingRow();

// What a list of the kind can hold: all, those with a text in their name, or those of one department or group.
std::vector<RecordRow> List_Offered(ListKind, const Stringx& search, uint16_t folder = 0);
std::vector<RecordRow> List_Folders(ListKind);

// Number 0: a new one. False: the list is as it was.
bool ListEditor_SaveList(uint16_t number, ListKind, const Stringx& name, const std::vector<RecordRow>& entries);
bool ListEditor_EraseList(uint16_t number);

// The lists of an item or a department while they are chosen.
class ListLinks {
public:
    explicit ListLinks(const PluRecord&);

    int SlotCount() const { return IsDepartment ? 2 : ItemLinks; }
    bool MayChoose(int slot) const;
    uint16_t ListAt(int slot) const { return Now.Slots[slot].List; }
    void Put(int slot, uint16_t list); // 0: none

    // Two lists of condiments that are offered side by side.
    bool MayPair() const;
    bool IsPair() const { return Now.IsPair; }
    void SetPair(bool);

    bool HasChanged() const { return Now != Loaded; }
    void WriteInto(PluRecord&) const;

private:
    struct Link {
        uint16_t List = 0;
        uint8_t Kind = 0;
        bool operator==(const Link&) const = default;
    };
    struct Choice {
        std::array<Link, ItemLinks> Slots{};
        bool IsPair = false;
        bool operator==(const Choice&) const = default;
    };

    const bool IsDepartment; // its first link is the chain of its items
    Choice Now, Loaded;
};
