// The tables of a room, and those of them that are chosen to share a bill or to part again.
#pragma once

#include "data/keys/KeypadLayout.h"

struct MappedTable {
    uint16_t Number;
    Rect Place;
    uint16_t Head = 0; // of its group, perhaps itself
    bool HasRows = false;
    bool IsChosen = false;
};

class LinkMap {
public:
    static constexpr size_t MostTables = 101;

    explicit LinkMap(const KeypadLayoutRecord& room); // as the stored bills are now

    bool Touch(size_t table); // false: a second bill can't join the one that is chosen

    bool CanLink() const { return Chosen().size() >= 2 && !CanRelease(); }
    bool CanRelease() const;
    std::vector<uint16_t> Chosen() const; // the one that holds the bill first

    std::vector<MappedTable> Tables;

private:
    uint16_t Head = 0;
    bool HasBill = false;
};
