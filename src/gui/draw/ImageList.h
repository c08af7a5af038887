// Pictures by name, shared by the widgets of a screen: each file is loaded once.
#pragma once

#include "gui/draw/Image.h"

#include <deque>

class CImageList {
public:
    struct Entry {
        CImage Picture;
        Stringx Name;
        bool Transparent;
    };

    size_t Add(const Path&, const Stringx& name, bool transparent); // the new count; 0: could not be loaded
    const Entry* Find(std::string_view name) const;
    const Entry* At(size_t index) const { return index < Entries.size() ? &Entries[index] : nullptr; }
    size_t Count() const { return Entries.size(); }
    void Draw(size_t index, int layer, int x, int y) const;

private:
    std::deque<Entry> Entries; // entries stay where they are: widgets point to them
};
