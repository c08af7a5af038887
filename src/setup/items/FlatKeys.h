// Keys of any size whose captions and looks follow what is being edited. They are drawn anew after each change.
#pragma once

#include "gui/widgets/Button.h"

#include <deque>

enum class KeyFace : uint8_t {
    Plain,
    On,
    Mixed, // the chosen items differ in it
    Value,
    Off // it can't be touched
};

class FlatKeys {
public:
    void Clear() { Keys.clear(); } // what they have drawn stays
    void Add(uint16_t value, Rect box, const Stringx& caption, KeyFace face) {
        Add({value, box, 0, {}, caption}, face);
    }
    void Add(const ButtonSpec&, KeyFace);

private:
    std::deque<CButton> Keys;
};

void Label_Draw(Rect, const Stringx&, Colour ink, int size = 16, char align = 'L');
void Area_Fill(Rect, Colour);
