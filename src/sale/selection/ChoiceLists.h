// What there is to choose from for an item.
#pragma once

#include "data/items/PluCursor.h"
#include "data/records/Lists.h"
#include "data/records/Modifiers.h"

struct ChoiceEntry {
    uint16_t Number; // 0: nothing
    Stringx Text;
    bool operator==(const ChoiceEntry&) const = default;
};

struct ChoiceList {
    ListKind Kind = ListKind::None;
    std::vector<ChoiceEntry> Entries{};
    bool operator==(const ChoiceList&) const = default;
};

// The item's own where it has lists of what is added and left out; else those of its department, or of its group.
ChoiceList ChoiceList_Condiments(const CPluCursor&, bool leftOut);
ChoiceList ChoiceList_Instructions();
ChoiceList ChoiceList_Step(const CPluCursor&, int step);
std::vector<ChoiceEntry> ChoiceList_Modifiers(ModifierType); // that have a name

int Item_Steps(const CPluCursor&); // lists from which something must be chosen
ListKind Item_StepKind(const CPluCursor&, int step);
bool Item_HasCondiments(const CPluCursor&);

Stringx Choice_Name(ListKind, uint16_t number); // empty: there is no such record
