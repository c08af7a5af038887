// Where the lines of a text stand in a box.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Font.h"

struct TextStyle {
    FontSpec Font;
    Colour Ink = 0;
    Colour Back = NoColour;
    char H = 'L'; // L, C, R
    char V = 'T'; // T, C, B
};

enum class Breaks {
    Never,
    Words,      // behind the last blank, "." or "-" that has room
    FirstBlank, // two lines at most, when one has no room
    Underscore, // the text says itself where: "_"
};

struct PlacedLine {
    std::string Text;
    Point At;
    int Width;
};

// Translations are filled with blanks to the length of the original, typed texts to that of their field.
inline std::string_view WithoutFill(std::string_view text) { return text.substr(0, text.find_last_not_of(' ') + 1); }

// Lines that have no room in the height are left out. What is too wide is cut.
std::vector<PlacedLine> LayoutText(std::string_view text, const TextStyle&, Rect box, Breaks, int mostLines = 1000);

constexpr int SmallestSize = 7;

// The largest size, from most down to the smallest, at which the text has room in the box on one line.
int FitSize(std::string_view text, Face, int weight, int width, int height, int most = 40);
