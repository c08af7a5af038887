/*
 * Runs the screen on which a waiter counts his takings row by row. Keys feed the calculator, and
 * the equals key puts its result into the selected row of Declared; the confirm button hands the
 * whole in. Grid row i shows Declared.Rows[i], which lets the grid's current row serve as the
 * index. The counted amounts live as long as one run of the screen, so going back drops them.
 */
#include "core/Colours.h"
#include "customers/DeskScreen.h"
#include "customers/staff/Calculator.h"
#include "customers/staff/CashDeclaration.h"
#include "customers/staff/StaffScreens.h"
#include "data/records/Waiters.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "zones/CashDeclarationZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t CalculatorKey = 225, EqualsKey = ZoneCode::Confirm;
constexpr Colour White = 0xFFFFFF;

class DeclarationScreen : public DeskScreen {
public:
    DeclarationScreen(uint16_t waiter, uint16_t by) : Waiter(waiter), Declared(waiter, by) {}

private:
    using Zones = CashDeclarationZones;
    enum ButtonValue : uint16_t { ConfirmKey = 220, UpKey, DownKey };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void TakeResult();
    void HandIn(EventRecord&);
    void Draw();

    const uint16_t Waiter;
    CashDeclaration Declared;
    Calculator Counter;
    Gridx Grid{2};
    CButton Save, Up, Down;
    GridPager Pager{Grid, Up, Down};
};

void DeclarationScreen::Enter(EventRecord&) {
    // Beside the corner in X0 and Y0, the Rows zone carries settings: X1 and Y1 go to the columns,
    // Code is the row height, Arg the number of rows and Value the gap.
    const TouchZone place = ScreenLayout_Zone(Zones::Rows), look = ScreenLayout_Zone(Zones::RowLook);
    const auto font = static_cast<uint8_t>(look.Value);
    Grid.Columns = {{"", CellType::Text, {}, true, 'L', font, place.X1},
                    {"", CellType::Amount, {}, true, 'R', font, place.Y1}};
    if (place.Code) Grid.RowHeight = place.Code;
    Grid.VisibleRows = place.Arg;
    Grid.RowGap = static_cast<uint8_t>(place.Value);
    Grid.SetBackColour(Color_FromIndex(look.Code));
    Grid.SetTextColour(Zone_Colour(look.X0, look.Y0, Packing::HighByte));
    Grid.SelectedInk = Zone_Colour(look.X1, look.Y1, Packing::HighByte);
    Grid.SelectedBack = Theme::Accent;
    Grid.Create({place.X0, place.Y0});

    const TouchZone pages = ScreenLayout_Zone(Zones::Pages);
    Up.Create({UpKey, {pages.X0, pages.Y0, 0, 0}, pages.Code});
    Down.Create({DownKey, {pages.X1, pages.Y1, 0, 0}, pages.Arg});
    Save.Create(Button_AtZone(Zones::Confirm, ConfirmKey));
    Draw();
}

void DeclarationScreen::Draw() {
    for (size_t i = 0; i < Declared.Rows.size(); i++) {
        const DeclaredAmount& row = Declared.Rows[i];
        // A row not yet counted stays blank, while a counted zero is shown as a number.
        Grid.SetRow(i, {row.Name}).Cells[1].Text = row.Amount ? Stringx("|E", {*row.Amount}) : Stringx("");
    }
    Grid.Draw(false);
    Pager.Filled();
    const TouchZone total = ScreenLayout_Zone(Zones::Total);
    WriteIn(Zones::Entry, Counter.Shown(), {ScreenLayout_Zone(Zones::Entry).Code, White, Theme::Night, 'R', 'C'});
    WriteIn(Zones::Total, {"|E", {Declared.Total()}},
            {total.Code, White, Zone_Colour(total.Arg, total.Value, Packing::ByteHigh), 'R', 'C'});
    Show(Save, Declared.IsCounted());
}

void DeclarationScreen::TakeResult() {
    const int32_t result = Counter.Equals();
    // Without a selected row the result stays in the calculator: counting can go on from it, or a
    // row be touched and equals pressed again.
    if (!Grid.GoToFirstSelected()) return;
    Declared.Rows[Grid.Current].Amount = result;
    Counter.Reset();
    Grid.ClearSelection();
}

void DeclarationScreen::HandIn(EventRecord& event) {
    if (!Declared.HandIn()) return;
    constexpr uint8_t ownReportOnly = 1;
    CWaiterCursor waiter;
    const bool isRead = waiter.Read(Waiter);
    // A manager, or a waiter whose mode is above ownReportOnly, goes on to the reports. If the
    // record can't be read, the start screen follows.
    const bool goesOn = isRead && (waiter.Record.Manager || waiter.Record.XZReportMode > ownReportOnly);
    if (!goesOn) return Screen_GoTo(event, Screens::Start);
    event.ScreenParam = Screens::ReportSections;
    Screen_GoTo(event, Screens::ReportMenu);
}

void DeclarationScreen::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return Screen_GoTo(event, Screens::Start);
    case CalculatorKey: Counter.Press(static_cast<char>(event.Arg)); break;
    case ZoneCode::Clear: Counter.ClearEntry(); break;
    case EqualsKey: TakeResult(); break;
    case ZoneCode::Choose: Grid.SelectRow(); break;
    case EventCode::Button:
        // The pager takes its two keys first, so what remains is Save. This returns without Draw,
        // as the screen may have been left.
        if (!Pager.On(event)) return HandIn(event);
    }
    Draw();
}

} // namespace

void CashDeclaration_Screen(EventRecord& event) {
    DeclarationScreen(event.ScreenParam, event.OperatorNumber).Run(event);
}
