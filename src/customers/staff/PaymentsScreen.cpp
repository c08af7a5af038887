/*
 * Moves amounts between payments on one page. A touch picks the source, the keypad gives the
 * amount, a second touch picks the target and Enter moves it. Source and Target index both
 * Takings.Rows and the grid, and a Target exists only together with a Source. Moves stay in
 * Takings until Book is called, from the confirm button or when someone leaves and agrees to save.
 */
#include "core/board/Buzzer.h"
#include "customers/AmountPad.h"
#include "customers/CustomerMessages.h"
#include "customers/DeskScreen.h"
#include "customers/staff/Rebooking.h"
#include "customers/staff/StaffScreens.h"
#include "customers/staff/WaiterPicker.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "zones/Screens.h"
#include "zones/WaiterPaymentsZones.h"

namespace {

struct Inks {
    Colour Back, Text;
};
// One zone holds two colours: X0 and Y0 pack the background, X1 and Y1 the text.
Inks InksOf(uint8_t zone) {
    const TouchZone inks = ScreenLayout_Zone(zone);
    return {Zone_Colour(inks.X0, inks.Y0, Packing::LowHigh), Zone_Colour(inks.X1, inks.Y1, Packing::LowHigh)};
}

void Write(uint8_t place, uint8_t inks, const Stringx& text) {
    CTextField field = ZoneText(place, inks, Packing::HighByte);
    field.H = 'L';
    field.SetText(text);
}

class WaiterPayments : public DeskScreen {
public:
    explicit WaiterPayments(uint16_t waiter) : Waiter(waiter), Takings(waiter) {}

private:
    using Zones = WaiterPaymentsZones;
    enum ButtonValue : uint16_t { UpKey = 2, DownKey, WaiterKey, ConfirmKey = 13 };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void CreateGrid();
    void Draw();
    void Type(uint8_t key);
    void TouchRow(size_t row);
    void Press(EventRecord&);
    bool MayLeave(const EventRecord&);

    const uint16_t Waiter;
    Rebooking Takings;
    AmountPad Amount;
    std::optional<size_t> Source, Target;
    Gridx Grid{4};
    CButton Up, Down, Other, Save;
    GridPager Pager{Grid, Up, Down};
};

void WaiterPayments::CreateGrid() {
    const TouchZone place = ScreenLayout_Zone(Zones::Rows);
    const TouchZone texts = ScreenLayout_Zone(Zones::TextColumns), amounts = ScreenLayout_Zone(Zones::AmountColumns);
    Grid.Columns = {{"", CellType::Text, {}, true, 'L', texts.Code, texts.X0},
                    {"", CellType::Text, {}, true, 'R', texts.Arg, texts.X1},
                    {"", CellType::Amount, {}, true, 'R', amounts.Code, amounts.X0},
                    {"", CellType::Amount, {}, true, 'R', amounts.Arg, amounts.X1}};
    Grid.VisibleRows = place.Code;
    if (place.Arg) Grid.RowHeight = place.Arg;
    Grid.SetBackColour(InksOf(Zones::RowInks).Back);
    Grid.SetTextColour(InksOf(Zones::RowInks).Text);
    Grid.SelectedBack = InksOf(Zones::SelectedInks).Back;
    Grid.SelectedInk = InksOf(Zones::SelectedInks).Text;
    Grid.Create({place.X0, place.Y0});
}

void WaiterPayments::Enter(EventRecord&) {
    CreateGrid();
    Up.Create(Button_AtZone(Zones::Up, UpKey));
    Down.Create(Button_AtZone(Zones::Down, DownKey));
    Other.Create(Button_AtZone(Zones::Other, WaiterKey));
    Save.Create(Button_AtZone(Zones::Confirm, ConfirmKey));
    // Waiter 0 stands for the whole till, from which there is no change to another waiter.
    Other.Show(Waiter != 0);
    CWaiterCursor waiter;
    waiter.Read(Waiter);
    Write(Zones::Name, Zones::NameInks, Waiter ? waiter.Name : Word("System Payment"));
    Draw();
}

void WaiterPayments::Draw() {
    for (size_t i = 0; i < Takings.Rows.size(); i++) {
        const PaymentTakings& takings = Takings.Rows[i];
        // Payments without takings stay blank; the first row, cash, shows its zero.
        const Stringx counted = takings.Counted || i == 0 ? Stringx("( |E )", {takings.Counted}) : Stringx("");
        GridxRow& row = Grid.SetRow(i, {takings.Name, counted, 0, 0});
        row.Cells[2].Text.Format("|E", {takings.Amount()});
        row.Cells[3].Text = takings.Moved ? Stringx("|E", {*takings.Moved}) : Stringx("");
        // The target is marked once there is one, else the source. An empty optional equals no
        // index, so without either no row is marked.
        row.SelectedAs = i == (Target ? Target : Source);
        if (Target && i == Source) row.Back = InksOf(Zones::SourceInks).Back, row.Ink = InksOf(Zones::SourceInks).Text;
    }
    Grid.Draw(false);
    Pager.Filled();
    Write(Zones::Amount, Zones::AmountInks, {"|E", {Amount.Value}});
    Show(Save, !Takings.Changes().empty());
}

void WaiterPayments::Type(uint8_t key) {
    Amount.Press(key);
    if (key == AmountPad::Enter) {
        // More may have been typed since the target was touched.
        if (!Target || !Takings.MayMove(*Source, Amount.Value)) return Buzzer_BeepLong();
        // Takes the amount off the pad at the same time, so the next move starts from zero.
        Takings.Move(*Source, *Target, std::exchange(Amount.Value, 0));
    }
    // Clear with only a source keeps it, so that another amount can be typed for it.
    if (Target && (key == AmountPad::Enter || key == AmountPad::Clear)) Source = Target = std::nullopt;
}

// With 500 typed, the first touch makes a source and one on another row the target, if MayMove
// allows it. With 0 typed, another row becomes the source instead. Touching either row of a
// complete pair drops the target; touching a lone source drops it.
void WaiterPayments::TouchRow(size_t row) {
    Amount.IsComplete = true;
    if (Target && (row == Source || row == Target))
        Target.reset();
    else if (row == Source)
        Source.reset();
    else if (!Source || Amount.Value == 0)
        Source = row;
    else if (Takings.MayMove(*Source, Amount.Value))
        Target = row;
    else
        Buzzer_BeepLong();
}

// The page shows moved money as if it were booked.
bool WaiterPayments::MayLeave(const EventRecord& event) {
    // Asks only when something was moved. A no leaves and drops the moves, a yes must also succeed
    // in booking.
    if (Takings.Changes().empty() || !Confirm(Says::AskSave) || Takings.Book(event.OperatorNumber)) return true;
    Tell(CustomerSays::Failure);
    return false;
}

void WaiterPayments::Press(EventRecord& event) {
    if (event.KeyId == WaiterKey) {
        if (!MayLeave(event)) return;
        const uint16_t chosen = WaiterPicker_Run();
        // Even with nobody chosen the page is opened anew: Takings may still hold moves that were
        // just booked, and they could be booked again.
        event.ScreenParam = chosen ? chosen : Waiter;
        return Screen_GoTo(event, Screens::WaiterPayments);
    }
    if (event.KeyId != ConfirmKey || !Confirm(CustomerSays::Sure)) return;
    Takings.Book(event.OperatorNumber) ? Screen_Leave(event) : Tell(CustomerSays::Failure);
}

void WaiterPayments::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back:
        if (!MayLeave(event)) break;
        return Screen_GoTo(event, Screens::ReportMenu);
    case ZoneCode::Keypad: Type(event.Arg); break;
    // Arg counts from the top of the visible page: with TopRow 6, Arg 2 is row 8.
    case ZoneCode::Choose: TouchRow(size_t{Grid.TopRow()} + event.Arg); break;
    case EventCode::Button:
        if (!Pager.On(event)) Press(event);
    }
    Draw();
}

} // namespace

void WaiterPayments_Screen(EventRecord& event) { WaiterPayments(event.ScreenParam).Run(event); }
