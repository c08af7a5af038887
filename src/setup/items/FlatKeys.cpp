#include "setup/items/FlatKeys.h"

#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "zones/Theme.h"

static void FillRounded(Rect box, Colour colour) {
    constexpr int inset[] = {4, 2, 1, 1, 0};
    for (int line = 0; line < std::ssize(inset); line++)
        Area_Fill({box.X0 + inset[line], box.Y0 + line, box.X1 - inset[line], box.Y1 - line}, colour);
}

void FlatKeys::Add(const ButtonSpec& spec, KeyFace face) {
    constexpr Colour grounds[] = {Theme::Panel, Theme::Accent, Theme::Tray, Theme::Night, Theme::Tray};
    const Rect box = spec.Box;
    if (spec.Picture == 0) {
        const bool isFramed = face == KeyFace::Value || face == KeyFace::Mixed;
        if (isFramed) FillRounded(box, face == KeyFace::Mixed ? Theme::Gold : Theme::Line);
        FillRounded({box.X0 + isFramed, box.Y0 + isFramed, box.X1 - isFramed, box.Y1 - isFramed},
                    grounds[static_cast<int>(face)]);
        if (face == KeyFace::On) Area_Fill({box.X0 + 10, box.Y1 - 3, box.X1 - 10, box.Y1 - 2}, Theme::White);
    }
    CButton& key = Keys.emplace_back(spec);
    key.SavesBackground = false;
    if (face == KeyFace::Off) key.Caption.TextColour = Theme::Dim;
    key.Show();
    key.SetVisible(face != KeyFace::Off);
}

void Label_Draw(Rect box, const Stringx& text, Colour ink, int size, char align) {
    DrawInBox(ClassCApp::ScreenLayer, box, text.View(), {{Face::Impact, size}, ink, NoColour, align, 'C'},
              Breaks::Never);
}

void Area_Fill(Rect box, Colour colour) { App.FillRect(ClassCApp::ScreenLayer, box, colour); }
