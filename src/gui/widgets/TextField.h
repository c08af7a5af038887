// A text in a box that chooses its own size, so that the text fits, or wraps its words.
#pragma once

#include "gui/draw/LayoutText.h"

enum class TextForm : uint8_t {
    AsIs,
    Stars,
    Upper,
    Lower,
    Capital,
    Amount
}; // Amount: the last three characters smaller

class CTextField {
public:
    static constexpr uint16_t NoSize = 0xFFFF;

    uint8_t Mode = 0; // 1: word-wrapped lines, else one line
    bool Visible = true;
    TextForm Display = TextForm::AsIs;
    uint16_t Weight = 400;
    uint16_t X = 0, Y = 0, Width = NoSize, Height = NoSize; // without a width one line
    Colour TextColour = 0, BackColour = NoColour;
    Face Typeface = Face::Arial;
    uint8_t Size = 12; // 0: the largest that fits
    char H = 'L', V = 'T';
    Stringx Text;

    void SetText(const Stringx&, int layer = 0); // keeps it and draws; an invisible field takes none
    void Draw(int layer = 0) const;
    void DrawGround(int layer = 0) const;
    void ApplyColourScheme(int scheme); // takes face and size from a numbered pair

private:
    Stringx DisplayText() const;
    Rect Box() const;
    TextStyle Style(int size) const { return {{Typeface, size, Weight}, TextColour, NoColour, H, V}; }
    void DrawFitted(int layer, const Stringx&) const;
    void DrawAmount(int layer, const Stringx&) const;
};
