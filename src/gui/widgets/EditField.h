// A line that fills character by character, from keys or a reader.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Font.h"

class CEditField {
public:
    CEditField() = default;
    CEditField(int x, int y, FontSpec type, uint16_t room, Colour ink, Colour ground = NoColour, bool hidden = false) {
        Create(x, y, type, room, ink, ground, hidden);
    }
    void Create(int x, int y, FontSpec, uint16_t room, Colour ink, Colour ground = NoColour, bool hidden = false);

    bool AddChar(char); // false: full or off
    void Append(std::string_view);
    void Clear();
    void ShowAs(std::string_view); // an amount, say, in place of the digits that were typed
    const Stringx& GetText() const { return Text; }
    const Stringx& GetTyped() const { return Typed; }

    bool Enabled = true;
    bool Hidden = false; // one sign for each character

private:
    void Draw();
    Stringx Text, Typed;
    uint16_t Room = 0;
    FontSpec Type = 0;
    Colour Ink = 0, Ground = NoColour;
    Rect Area{}; // what the text covers now
};
