#include "gui/widgets/TextPager.h"

#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "platform/TakeLine.h"

constexpr int RowHeight = 15;

bool TextPager::Open(const Path& path) {
    auto file = File_Read(path);
    if (!file) return false;
    Content = std::move(*file);
    Lines.clear();
    std::string_view rest = BytesText(Content);
    while (!rest.empty()) {
        Lines.push_back(TakeLine(rest));
        if (Lines.back().ends_with('\r')) Lines.back().remove_suffix(1);
    }
    Top = 0;
    return true;
}

void TextPager::ShowFirst() {
    Top = 0;
    Show();
}

bool TextPager::ShowNext() {
    if (HasNext()) Top += Rows;
    Show();
    return HasNext();
}

bool TextPager::ShowPrevious() {
    if (Top == 0) return false;
    Top -= std::min<size_t>(Top, Rows);
    Show();
    return true;
}

void TextPager::Show() const {
    for (int row = 0; row < Rows; row++) {
        const int y = Y + row * RowHeight;
        App.FillRect(ClassCApp::ScreenLayer, {X, y, X + Width - 1, y + RowHeight - 1}, BackColour);
        if (Top + row < Lines.size())
            Screen_DrawText(X, y, Lines[Top + row], {Type, TextColour}, NoWidth, From::Corner);
    }
}
