// Text on the screen or on a layer.
#pragma once

#include "gui/draw/LayoutText.h"

constexpr int NoWidth = 0x0FFFFFFF;

// The area of the screen that the layout in use covers; texts and zones count from its corner.
struct ScreenOrigin {
    int X = 0, Y = 0, Width = 0, Height = 0;
};
inline ScreenOrigin Origin;

enum class From { Layout, Corner }; // where a place on the screen counts from

// One line on the screen, cut to the width and aligned in it.
void Screen_DrawText(int x, int y, std::string_view text, const TextStyle&, int width = NoWidth, From = From::Layout);

// A text in a box of a layer, on the box's ground if it has one.
void DrawInBox(int layer, Rect box, std::string_view text, const TextStyle&, Breaks);
void TextBox_DrawWrapped(int layer, Rect box, std::string_view text, const TextStyle&); // in two lines, if one is short
void DrawLines(int layer, std::span<const PlacedLine>, const TextStyle&, Rect clip);
