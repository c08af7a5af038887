#include "gui/widgets/EditField.h"

#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"

namespace {

constexpr int SymbolFont = 6;
constexpr char Dot = '\xFB';

} // namespace

void CEditField::Create(int x, int y, FontSpec type, uint16_t room, Colour ink, Colour ground, bool hidden) {
    *this = CEditField();
    Area = {x, y, x - 1, y + Font(type).Height()};
    Type = type;
    Room = room;
    Ink = ink;
    Ground = ground;
    Hidden = hidden;
}

bool CEditField::AddChar(char letter) {
    if (!Enabled || Text.Length() >= Room) return false;
    Text.AppendChar(letter);
    Draw();
    return true;
}

void CEditField::Append(std::string_view text) {
    if (!Enabled) return;
    Text.Append(text.substr(0, Room - Text.Length()));
    Draw();
}

void CEditField::Clear() {
    if (!Enabled) return;
    Text.Clear();
    Draw();
}

void CEditField::Draw() {
    if (Ground != NoColour && Area.X1 > Area.X0) App.FillRect(ClassCApp::ScreenLayer, Area, Ground);
    const std::string shown = Hidden ? std::string(Text.Length(), Dot) : std::string(Text.View());
    const FontSpec type = Hidden ? FontSpec(SymbolFont) : Type;
    Screen_DrawText(Area.X0, Area.Y0, shown, {.Font = type, .Ink = Ink}, NoWidth, From::Corner);
    Area.X1 = Area.X0 + Font(type).Width(shown);
}
