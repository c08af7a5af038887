#include "gui/lists/ListWindow.h"

#include "core/file/DataFolders.h"
#include "gui/draw/Display.h"
#include "gui/lists/PickList.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "platform/BoardTraits.h"
#include "zones/Theme.h"

namespace {

enum Key : uint16_t { UpKey = 1, DownKey, OkKey, CancelKey, SortKey };
constexpr uint16_t PictureOfKey0 = 3;
constexpr uint8_t CompactBoard = 7, NameFont = 5;
constexpr int NameWidth = 340;

struct WindowLook {
    Point Rows;
    uint8_t Count, Height, Gap;
    int TitleY;
    Point Keys[5];
};
constexpr WindowLook Standard{{120, 82}, 8, 50, 20, 15, {{530, 110}, {530, 575}, {530, 230}, {530, 420}, {520, 5}}};
constexpr WindowLook Compact{{60, 81}, 9, 31, 9, 25, {{505, 84}, {505, 365}, {505, 265}, {520, 20}, {505, 185}}};

class RecordWindow : public PickWindow {
public:
    RecordWindow(ListWindow&, const WindowLook&, Point corner, bool byName, ListWindow::Mode);
    const RecordRow& RowAt(int index) const { return Rows[index]; }

private:
    void Selected(int row) override;
    void OnButton(uint16_t) override;
    void Fill();

    ListWindow& List;
    std::vector<RecordRow> Rows;
    bool ByName;
    const ListWindow::Mode Choosing;
    ZoneButton Sort;
};

RecordWindow::RecordWindow(ListWindow& list, const WindowLook& look, Point corner, bool byName, ListWindow::Mode mode)
    : PickWindow(WholeArea, 0), List(list), Rows(list.Rows), ByName(byName), Choosing(mode) {
    const CImage ground(DataFolder(DataFolders::Icons) + "\\WndList.bmp");
    App.DrawImage(ClassCApp::ScreenLayer, ground, corner.X, corner.Y);
    Screen_DrawText(corner.X + look.Rows.X, corner.Y + look.TitleY, List.Title.View(),
                    {NameFont, 0xFFFFFF, NoColour, 'C'}, NameWidth, From::Corner);
    Grid.AddColumn("", CellType::Text);
    Grid.Columns[0].Width = NameWidth;
    Grid.Columns[0].Font = NameFont;
    Grid.VisibleRows = look.Count;
    Grid.RowHeight = look.Height;
    Grid.RowGap = look.Gap;
    Grid.SetTextColour(0xFFFFFF);
    Grid.SetBackColour(Theme::Panel);
    Grid.SelectedInk = 0xFFFFFF;
    Grid.SelectedBack = Theme::Accent;
    Grid.FreePaging = true;
    Grid.Create({corner.X + look.Rows.X, corner.Y + look.Rows.Y});
    uint16_t key = UpKey;
    for (CButton* button : {&Up, &Down, &Ok, &Cancel, &Sort}) {
        const Point at = look.Keys[key - UpKey];
        button->Create({key, {corner.X + at.X, corner.Y + at.Y, 0, 0}, static_cast<uint16_t>(PictureOfKey0 + key)});
        key++;
    }
    Cancel.Show();
    Sort.Show();
    Fill();
}

void RecordWindow::Fill() {
    std::ranges::stable_sort(
        Rows, [&](const RecordRow& a, const RecordRow& b) { return ByName ? a.Name < b.Name : a.Record < b.Record; });
    Grid.Clear();
    for (const RecordRow& row : Rows)
        Grid.SetRow(Grid.Rows.size(), {row.Name}).Touchable = !List.IsTouchable || List.IsTouchable(row.Record);
    Refresh(0);
}

void RecordWindow::Selected(int row) {
    if (Choosing == ListWindow::Mode::AtOnce) return Close(row);
    if (Choosing != ListWindow::Mode::WithNumber) return;
    if (const auto typed = Keyboard_Ask({Rows[row].Name, KeyMode::Number, KeyboardPage::AmountWithDot})) {
        List.EnteredNumber = typed->Value;
        return Close(row);
    }
    Grid.ClearSelection();
    Refresh();
}

void RecordWindow::OnButton(uint16_t value) {
    if (value != SortKey) return;
    ByName = !ByName;
    Fill();
}

} // namespace

int ListWindow::Run(Point corner, bool sortedByName, Mode mode) {
    if (Rows.empty()) return NoRows;
    const bool isCompact = Board_GetType() == CompactBoard;
    RecordWindow window(*this, isCompact ? Compact : Standard, isCompact ? Point{0, 0} : corner, sortedByName, mode);
    const std::optional<int> row = window.Run();
    if (!row) return Cancelled;
    ChosenText = window.RowAt(*row).Name;
    return window.RowAt(*row).Record;
}
