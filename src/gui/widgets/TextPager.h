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
    TextPager(const TextPager&) = delete;
    TextPager& operator=(const TextPager&) = delete;
    bool Open(const Path&);

    void ShowFirst();
    bool ShowNext();     // whether more follows
    bool ShowPrevious(); // false: already at the beginning
    bool HasPrevious() const { return Top != 0; }
    bool HasNext() const { return Top + Rows < Lines.size(); }

private:
    int Rows;
    Buffer Content;
    std::vector<std::string_view> Lines; // of the content
    size_t Top = 0;                      // the first line shown
    void Show() const;
};
