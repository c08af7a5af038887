// Composes the sales pages of one menu: copies of a template page, filled with the keys of each group.
#pragma once

#include "sale/keypages/GroupEntries.h"
#include "sale/keypages/PageNumbers.h"

class GroupPages {
public:
    GroupPages(uint8_t menu, std::span<const GroupPageEntry> all, PageNumbers&);

    uint16_t Compose(const GroupPageEntry&); // gives the number of its first page, 0: it has none
    std::vector<KeypadLayoutRecord>& All() { return Pages; }

    bool LacksRoom = false; // the till has fewer pages than it takes

private:
    using Chain = std::vector<KeypadLayoutRecord>;
    using Waiting = std::vector<const GroupKeyEntry*>;

    std::optional<KeypadLayoutRecord> Ground(const GroupPageEntry&, uint8_t style) const;
    void FillGroupBar(KeypadLayoutRecord&, uint16_t group) const;
    uint16_t ComposeDepartment(const GroupPageEntry&, const GroupKeyEntry& department);
    void FillSubPage(KeypadLayoutRecord&, const GroupPageEntry&, Waiting&, size_t number);
    void Fill(KeypadLayoutRecord&, uint8_t at, const GroupPageEntry&, const GroupKeyEntry&);
    void Close(Chain&, KeypadLayoutRecord);
    uint16_t Link(Chain&);

    const uint8_t Menu;
    std::vector<uint16_t> Groups; // that have keys on the menu
    PageNumbers& Numbers;
    std::vector<KeypadLayoutRecord> Pages;
};

// The order of keys on the pages of a group: those with a place of their own stand there, if the others fill the space
// before them.
std::vector<const GroupKeyEntry*> GroupPages_Order(const GroupPageEntry&, uint8_t menu, std::span<const uint8_t> slots);
