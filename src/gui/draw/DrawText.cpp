#include "gui/draw/DrawText.h"

#include "gui/draw/Display.h"

void Screen_DrawText(int x, int y, std::string_view text, const TextStyle& style, int width, From from) {
    const Font font(style.Font);
    text = text.substr(0, font.Fit(text, width));
    const int beside = width == NoWidth ? 0 : width - font.Width(WithoutFill(text));
    if (from == From::Layout) x += Origin.X, y += Origin.Y;
    x += style.H == 'R' ? beside : style.H == 'C' ? beside / 2 : 0;
    App.DrawText(ClassCApp::ScreenLayer, text, {x, y}, font, style.Ink, style.Back);
}

void DrawLines(int layer, std::span<const PlacedLine> lines, const TextStyle& style, Rect clip) {
    const Font font(style.Font);
    for (const PlacedLine& line : lines) App.DrawText(layer, line.Text, line.At, font, style.Ink, NoColour, clip);
}

void DrawInBox(int layer, Rect box, std::string_view text, const TextStyle& style, Breaks breaks) {
    if (box.Width() <= 0 || box.Height() <= 0) return;
    if (style.Back != NoColour) App.FillRect(layer, box, style.Back);
    DrawLines(layer, LayoutText(text, style, box, breaks), style, box);
}

void TextBox_DrawWrapped(int layer, Rect box, std::string_view text, const TextStyle& style) {
    DrawInBox(layer, box, WithoutFill(text), style, Breaks::FirstBlank);
}
