// A text file of any length, shown page by page.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Font.h"

class TextPager {
public:
    int X = 0, Y = 0, Width = 250;
    FontSpec Type = 17;
    Colour TextColour = 0xFFFFFF, BackColour = 0;

    explicit TextPager(int visibleRows) : Rows(visibleRows) {}
    bool Open(const Path&);

    void ShowFirst();
    bool ShowNext();     // whether more follows
    bool ShowPrevious(); // false: already at the beginning

private:
    int Rows;
    Buffer Content;
    std::vector<size_t> Starts; // where each line begins
    size_t Top = 0;
    void Show() const;
};
