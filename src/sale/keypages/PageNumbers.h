// The numbers under which the generated sales pages are stored.
#pragma once

#include "data/keys/KeypadLayout.h"

struct PageKey { // what a page is, whatever its number
    uint8_t Menu;
    uint16_t Group, Department; // department 0: a page of the group itself
    uint8_t Sequence;
    bool operator==(const PageKey&) const = default;
};

class PageNumbers {
public:
    explicit PageNumbers(bool keepOld); // a page that was there before then has the same number

    uint16_t Take(const PageKey&);           // 0: none is free
    std::vector<uint16_t> Leftovers() const; // of old pages that nobody has taken

private:
    std::vector<KeypadSummary> Old;
    std::vector<bool> InUse; // by number
    std::vector<bool> Taken;
    const bool KeepsOld;
};
