/*
 * Keeps an input line in two copies: Typed holds what was entered, Text what is drawn. Adding and
 * clearing change both, while ShowAs replaces only Text. Each change redraws the line at once, and
 * a field that isn't enabled ignores them all.
 */
#include "gui/widgets/EditField.h"

#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"

namespace {

constexpr int SymbolFont = 6;
constexpr char Dot = '\xFB';

} // namespace

void CEditField::Create(int x, int y, FontSpec type, uint16_t room, Colour ink, Colour ground, bool hidden) {
    *this = CEditField();
    // The right edge starts left of X0, so the first Draw finds nothing to wipe.
    Area = {x, y, x - 1, y + Font(type).Height()};
    Type = type;
    Room = room;
    Ink = ink;
    Ground = ground;
    Hidden = hidden;
}

bool CEditField::AddChar(char letter) {
    // Room is measured on what was typed, not on the text that ShowAs may have put there.
    if (!Enabled || Typed.Length() >= Room) return false;
    Typed.AppendChar(letter);
    Text.AppendChar(letter);
    Draw();
    return true;
}

void CEditField::Append(std::string_view text) {
    if (!Enabled) return;
    // Whatever goes beyond the room is dropped: with room for 10 and 7 typed, 3 more are taken.
    text = text.substr(0, Room - Typed.Length());
    Typed.Append(text);
    Text.Append(text);
    Draw();
}

void CEditField::Clear() {
    if (!Enabled) return;
    Typed.Clear();
    Text.Clear();
    Draw();
}

void CEditField::ShowAs(std::string_view text) {
    if (!Enabled) return;
    Text = text.substr(0, Room);
    Draw();
}

void CEditField::Draw() {
    // Area still has the width of the previous text, so this wipes all of it even if the new one
    // is shorter.
    if (Ground != NoColour && Area.X1 > Area.X0) App.FillRect(ClassCApp::ScreenLayer, Area, Ground);
    // Only the end of a long text shows: 12 characters with room for 10 start at the third.
    const std::string_view last = Text.View().substr(std::max<size_t>(Text.Length(), Room) - Room);
    const std::string shown = Hidden ? std::string(last.size(), Dot) : std::string(last);
    const FontSpec type = Hidden ? FontSpec(SymbolFont) : Type;
    Screen_DrawText(Area.X0, Area.Y0, shown, {.Font = type, .Ink = Ink}, NoWidth, From::Corner);
    Area.X1 = Area.X0 + Font(type).Width(shown);
}
