// Which texts stand where on a surface, so that a test can read the screen as a person does.
// Nothing is kept unless a test asks for it before it draws.
#pragma once

#include "core/Types.h"

#include <string>
#include <string_view>
#include <vector>

struct ShownText {
    Rect Box;
    std::string Text; // one byte a character, as the program has it
};

class TextMap {
public:
    static inline bool Wanted = false;

    void Add(Rect box, std::string_view text);
    void Cover(Rect);                       // what was painted over is gone
    template<class P> void Drop(P covers) { // covers: whether this point was painted over
        std::erase_if(Shown, [&](const ShownText& text) { return covers(Middle(text.Box)); });
    }
    void CopyTo(TextMap& to, Rect from, Point at) const; // a text goes with its middle
    const std::vector<ShownText>& All() const { return Shown; }

private:
    static Point Middle(const Rect& box) { return {(box.X0 + box.X1) / 2, (box.Y0 + box.Y1) / 2}; }
    std::vector<ShownText> Shown;
};
