// A page: a screen, a keypad, a window or a box, with everything that is painted on it and all that can be touched.
#pragma once

#include "Source.h"
#include "core/Types.h"

// What has a name is a zone of the page (or a key of a keypad), in the order of the source; the rest is only painted.
struct Element : Statement {
    std::string Name;
    int Cell = 0, Cells = 1; // one statement can place a whole grid
    Rect Place;
    bool HasSize = false; // false: only a corner is given
};

struct Page {
    Statement Head;
    std::vector<Element> Elements;
    Rect Area; // on the screen; places on the page count from its corner

    std::string Name() const { return Head.Word(0); }
};

// Parts of pages stand in flash/parts: "use Title icon=hub title=Network" puts one in, with "Network" for its $title.
// A page can be a form itself: then "use" gives its values.
Page Page_Read(const std::filesystem::path& source, const std::filesystem::path& parts, const Statement* use = nullptr);

// "8,33,321,408" both corners inside; "8,33+314x376" corner and size; "8/88/168,487/557+74x63" a grid in reading order
struct Places {
    std::vector<Rect> All;
    bool HaveSize = false;
};
std::optional<Places> Places_In(std::string_view text);
