/*
 * Puts a captioned picture on the screen that answers to touch. Create loads the picture, settles
 * the place and lays down one zone, but leaves everything hidden. Show then turns the zone on and
 * draws the picture, with the caption after it so that the text lies on top. A new caption on a
 * visible button goes through Hide and Show, so that the old text leaves the screen.
 */
#include "gui/widgets/Button.h"

#include "core/file/DataFolders.h"
#include "gui/screen/EventRecord.h"

namespace {

constexpr Colour CaptionColour = 0xFFFFFF;
constexpr int CaptionSize = 20, SmallestCaption = 12;

int WidestWord(std::string_view caption, const Font& font) {
    int widest = 0;
    // A hyphen parts words as a space does, so "Take-away" is only as wide as "Take" or "away".
    for (const Stringx& word : Stringx(caption).SplitAny(" -")) widest = std::max(widest, font.Width(word.View()));
    return widest;
}

// The usual size, or a smaller one at which no word is left out or broken.
uint8_t SizeFor(std::string_view caption, Rect box) {
    int size = CaptionSize;
    // The search ends at 12 without testing it, so a caption that fits at no larger size gets 12.
    for (; size > SmallestCaption; size--) {
        if (WidestWord(caption, Font({Face::Impact, size})) > box.Width()) continue;
        const auto lines = LayoutText(caption, {.Font = {Face::Impact, size}}, box, Breaks::Words);
        // If the last line doesn't end the caption, some text found no room and the next smaller
        // size is tried.
        if (lines.empty() || caption.ends_with(lines.back().Text)) break;
    }
    return static_cast<uint8_t>(size);
}

Path ButtonPicture(const ButtonSpec& spec) {
    if (!spec.File.IsEmpty() || !spec.Picture) return spec.File;
    return Stringx("|t\\Button_|3#.bmp", {DataFolder(DataFolders::Icons), spec.Picture});
}

} // namespace

bool CButton::Create(const ButtonSpec& spec) {
    const bool sized = spec.Box.X1 || spec.Box.Y1;
    const Path picture = ButtonPicture(spec);
    Below.Forget();
    Picture.Unload();
    Width = Height = 0;
    // The till's own have the page in their round corners, and stand on cards, too.
    if (!picture.IsEmpty()) SetImage(picture, spec.File.IsEmpty() ? PictureKey::Corner : PictureKey::None);

    // The picture must be loaded by now: one of 90 by 40 at 10, 20 gives the area 10, 20, 100, 60.
    const Rect area = sized ? spec.Box : Rect{spec.Box.X0, spec.Box.Y0, spec.Box.X0 + Width, spec.Box.Y0 + Height};
    if (!IsCreated() && !CWidget::Create(area, 'B')) return false;
    MoveTo(area);
    SetVisible(false);
    // Show turns on zone 0 alone, so a second Create may not leave the earlier zone in front.
    ClearZones();
    Value = spec.Value;
    AddZone({0, 0, Width, Height}, spec.Event.value_or(ZoneEvent{EventCode::Button, 0, Value}), false);
    PlaceCaption(spec.Caption);
    return true;
}

void CButton::PlaceCaption(const Stringx& text) {
    const Rect area = Area();
    // Everything is set afresh, so a size given from outside lasts only until the text changes.
    Caption = {};
    Caption.Mode = 1;
    Caption.X = area.X0;
    Caption.Y = area.Y0;
    Caption.Width = Width;
    Caption.Height = Height;
    Caption.TextColour = CaptionColour;
    Caption.Typeface = Face::Impact;
    Caption.Size = SizeFor(text.View(), {0, 0, Width - 1, Height - 1});
    Caption.H = Caption.V = 'C';
    Caption.Text = text;
}

bool CButton::Show(bool on) {
    if (!on) {
        Hide();
        return true;
    }
    if (!IsCreated()) return false;
    EnableZone(0, true);
    SetVisible(true);
    if (!DrawAt(Area().X0, Area().Y0)) return false;
    if (!Caption.Text.IsEmpty()) Caption.Draw();
    return true;
}

void CButton::SetCaption(const Stringx& text) {
    if (Caption.Text == text) return;
    const bool shown = IsVisible();
    if (shown) Hide();
    PlaceCaption(text);
    if (shown) Show();
}
