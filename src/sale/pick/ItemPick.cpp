/*
 * Opens a window with the items of one group and returns the number of the one touched. Pick
 * collects the items, draws picture, title, grid and buttons, and then waits; On turns each event
 * into a choice, a page, another sorting or the close. A result of 0 covers an empty group, a
 * picture that can't be drawn, and a window closed without a choice.
 */
#include "sale/pick/ItemPick.h"

#include "core/file/DataFolders.h"
#include "data/items/PluCursor.h"
#include "data/records/Groups.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Modal.h"
#include "zones/Codes.h"
#include "zones/Theme.h"

namespace {

// All places in the window are reckoned from here, so picture, title, grid and buttons move
// together: the grid starts at 100 + 32 = 132 and 25 + 80 = 105.
constexpr Point Corner{100, 25};
enum : uint16_t { UpButton = 1, DownButton = 2, CloseButton = 4, SortButton = 5 };
enum Column { NumberColumn, NameColumn };

class ItemPick : public Popup<uint16_t> {
public:
    uint16_t Pick(uint16_t group) {
        AddColumn(CellType::Number, 80);
        AddColumn(CellType::Text, 370);
        // The grid takes enabled plain items of this group, in the order of the table. Each new
        // row goes to the index Rows.size(), which is one past the last.
        for (const auto& item : Table<PluRecord>()) {
            const PluRecord& record = item.Record;
            const bool isWeighed = record.Weight || record.Balance; // has no price without its weight
            if (record.GroupIndex == group && record.Type == PluType::Item && !record.Disabled && !isWeighed)
                Grid.SetRow(Grid.Rows.size(), {item.Number, item.Name});
        }
        const CImage window(Path("|s\\|s", {DataFolder(DataFolders::Icons), "WndList.bmp"}));
        // Nothing is on the screen yet, so an empty group leaves no trace of a window.
        if (Grid.Rows.empty() || !App.DrawImage(ClassCApp::ScreenLayer, window, Corner.X, Corner.Y)) return 0;
        CGroupCursor named;
        named.Read(group);
        Screen_DrawText(Corner.X + 20, Corner.Y + 20, Text(named.Record.Name).View(), {14, 0xFFFFFF}, NoWidth,
                        From::Corner);
        Grid.VisibleRows = 10;
        Grid.RowHeight = 52;
        Grid.RowGap = 4;
        Grid.SetTextColour(Theme::RowInk);
        Grid.SetBackColour(Theme::Panel);
        Grid.Create({Corner.X + 32, Corner.Y + 80});
        Leave.Show();
        Sort.Show();
        Draw();
        return Run();
    }

private:
    void AddColumn(CellType type, uint16_t width) {
        Grid.AddColumn("", type);
        Grid.Columns.back().Width = width;
    }

    void Draw() {
        Grid.Draw(true, 0);
        Pager.Filled();
    }

    void On(EventRecord& event) override {
        // The event counts from the top of the visible page: with TopRow 10 and Arg 3 it is row
        // 13. On a last page that is not full, a touch below the items gives a row past the end,
        // which the check further down ignores.
        const size_t row = Grid.TopRow() + event.Arg;
        if (!OperatorKey_Check()) return Close(0);
        if (event.Code == ZoneCode::Choose && row < Grid.Rows.size())
            return Close(static_cast<uint16_t>(Grid.Rows[row].Cells[NumberColumn].Value));
        if (event.Code != EventCode::Button || Pager.On(event)) return;
        if (event.KeyId == CloseButton) return Close(0);
        // Only the sort button is left here, since the pager has taken its own buttons. The first
        // touch sorts by name, the next by number again. The choice reads the number from the row
        // itself, so sorting can't mix up items.
        ByName = !ByName;
        Grid.SortByColumn(ByName ? NameColumn : NumberColumn, true);
        Draw();
    }

    // Grid and the two buttons have to stand before Pager, which is built from them: members are
    // made in the order of their declaration.
    Gridx Grid{2};
    CButton Up{UpButton, Corner.X + 530, Corner.Y + 110, 4}, Down{DownButton, Corner.X + 530, Corner.Y + 575, 5};
    CButton Leave{CloseButton, Corner.X + 530, Corner.Y + 420, 7}, Sort{SortButton, Corner.X + 520, Corner.Y + 5, 8};
    GridPager Pager{Grid, Up, Down};
    bool ByName = false;
};

} // namespace

uint16_t ItemPick_Run(uint16_t group) { return ItemPick().Pick(group); }
