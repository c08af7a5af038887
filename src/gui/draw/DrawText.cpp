#include "gui/draw/DrawText.h"

#include "gui/draw/Display.h"

// A name may be cut, but 1234,56 that lost its last figures is another amount: such a text gets smaller, up to a third.
static FontSpec FontFor(std::string_view text, const TextStyle& style, int width) {
    const Font wanted(style.Font);
    const size_t lost = text.find_first_of("0123456789", wanted.Fit(text, width));
    if (lost == std::string_view::npos) return style.Font;
    const int height = wanted.Height(), size = FitSize(WithoutFill(text), Face::Impact, 400, width, height, height);
    return size < height * 2 / 3 ? style.Font : FontSpec(Face::Impact, size);
}

void Screen_DrawText(int x, int y, std::string_view text, const TextStyle& style, int width, From from) {
    const Font font(FontFor(text, style, width));
    text = text.substr(0, font.Fit(text, width));
    const int beside = width == NoWidth ? 0 : width - font.Width(WithoutFill(text));
    if (from == From::Layout) x += Origin.X, y += Origin.Y;
    y += Font(style.Font).BaselineAt() - font.BaselineAt();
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
    TextStyle look = style;
    if (breaks == Breaks::Never) look.Font = FontFor(text, style, box.Width());
    DrawLines(layer, LayoutText(text, look, box, breaks), look, box);
}

void TextBox_DrawWrapped(int layer, Rect box, std::string_view text, const TextStyle& style) {
    DrawInBox(layer, box, WithoutFill(text), style, Breaks::FirstBlank);
}
