#include "gui/widgets/TextField.h"

#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"

namespace {

constexpr struct {
    Face Typeface;
    uint8_t Size;
} Schemes[] = {{Face::Impact, 20},
               {Face::ArialNarrow, 24},
               {Face::Impact, 24},
               {Face::Impact, 45},
               {Face::Impact, 10},
               {Face::Tahoma, 20},
               {Face::Wingdings, 20},
               {Face::Arial, 20},
               {Face::Haettenschweiler, 47},
               {Face::Arial, 11},
               {Face::Haettenschweiler, 24},
               {Face::Impact, 18},
               {Face::Wingdings, 30},
               {Face::ArialNarrow, 18},
               {Face::Impact, 26},
               {Face::Tahoma, 24},
               {Face::Impact, 44},
               {Face::LucidaConsole, 14},
               {Face::ArialNarrow, 12},
               {Face::Impact, 14},
               {Face::Tahoma, 14}};

constexpr size_t SmallTail = 3; // the decimal sign and two digits of an amount

struct Halves {
    std::string_view First, Second;
};

// At the first blank or "_", which is dropped, or behind the first "." or "-" that is no part of a number.
std::optional<Halves> SplitInTwo(std::string_view text) {
    for (size_t i = 1; i + 1 < text.size(); i++) {
        const bool isGap = text[i] == ' ' || text[i] == '_';
        const bool isSign = (text[i] == '.' || text[i] == '-') && !isdigit(static_cast<uint8_t>(text[i + 1]));
        if (isGap || isSign) return Halves{text.substr(0, isGap ? i : i + 1), text.substr(i + 1)};
    }
    return {};
}

} // namespace

void CTextField::ApplyColourScheme(int scheme) {
    if (scheme < 0 || scheme >= static_cast<int>(std::size(Schemes))) return;
    Typeface = Schemes[scheme].Typeface;
    Size = Schemes[scheme].Size;
}

void CTextField::SetText(const Stringx& text, int layer) {
    if (!Visible) return;
    Text = text;
    Draw(layer);
}

Stringx CTextField::DisplayText() const {
    switch (Display) {
    case TextForm::Stars: return Stringx(Text.Length(), "*");
    case TextForm::Upper: return Stringx("|U", {Text});
    case TextForm::Lower: return Stringx("|u", {Text});
    case TextForm::Capital: return Stringx("|m", {Text});
    default: return Text;
    }
}

// Without a width or height the field reaches to the edge of the screen.
Rect CTextField::Box() const {
    const int right = Width == NoSize ? App.Width() : X + Width, bottom = Height == NoSize ? App.Height() : Y + Height;
    return {X, Y, right - 1, bottom - 1};
}

void CTextField::DrawGround(int layer) const {
    if (Visible && BackColour != NoColour && Width && Height) App.FillRect(layer, Box(), BackColour);
}

void CTextField::Draw(int layer) const {
    if (!Visible || !Width || !Height) return;
    DrawGround(layer);
    if (Text.IsEmpty()) return;
    const Stringx text = DisplayText();
    if (!Size) return DrawFitted(layer, text);
    if (Display == TextForm::Amount) return DrawAmount(layer, text);
    const Breaks breaks = Mode == 1 && Width != NoSize ? Breaks::Words : Breaks::Never;
    DrawInBox(layer, Box(), text.View(), Style(Size), breaks);
}

// One line as large as it fits, or two when they can be larger.
void CTextField::DrawFitted(int layer, const Stringx& text) const {
    constexpr int largest = 40;
    const Rect box = Box();
    const int most = std::min(box.Height(), largest), half = box.Height() / 2;
    const int one = FitSize(text.View(), Typeface, Weight, box.Width(), box.Height(), most);
    if (const auto halves = SplitInTwo(text.View())) {
        int two = FitSize(halves->First, Typeface, Weight, box.Width(), half, most);
        two = FitSize(halves->Second, Typeface, Weight, box.Width(), half, two);
        if (two >= one) {
            DrawInBox(layer, {box.X0, box.Y0, box.X1, box.Y0 + half - 1}, halves->First, Style(two), Breaks::Never);
            DrawInBox(layer, {box.X0, box.Y0 + half, box.X1, box.Y1}, halves->Second, Style(two), Breaks::Never);
            return;
        }
    }
    DrawInBox(layer, box, text.View(), Style(one), Breaks::Never);
}

// The decimals are smaller and stand on the same line.
void CTextField::DrawAmount(int layer, const Stringx& text) const {
    const size_t whole = text.View().size() - std::min(SmallTail, text.View().size());
    const std::string_view large = text.View().substr(0, whole), small = text.View().substr(whole);
    const Font largeFont(Style(Size).Font), smallFont(Style(Size * 3 / 4).Font);
    const Rect box = Box();
    const int free = box.Height() - largeFont.Height();
    const int y = box.Y0 + (V == 'C' ? free / 2 : V == 'B' ? free : 0);
    const int smallX = box.X1 + 1 - smallFont.Width(small), largeX = smallX - largeFont.Width(large);
    const int smallY = y + largeFont.BaselineAt() - smallFont.BaselineAt();
    App.DrawText(layer, large, {largeX, y}, largeFont, TextColour, NoColour, box);
    App.DrawText(layer, small, {smallX, smallY}, smallFont, TextColour, NoColour, box);
}
