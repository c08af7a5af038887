/*
 * Shows the cash movements since the day was closed, one row each, with their total, what is in
 * the drawer, and the drawer without these movements. Enter builds the list and the buttons, fills
 * the rows and then writes the figures; On handles leaving, printing and paging. Sizes, colours
 * and places come from layout zones, whose fields partly hold other things than coordinates.
 */
#include "core/Colours.h"
#include "customers/DeskScreen.h"
#include "customers/Slip.h"
#include "customers/cash/CashDesk.h"
#include "customers/cash/CashScreens.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "print/PrintMessages.h"
#include "reports/Hooks.h"
#include "reports/booking/Deposits.h"
#include "zones/CashReportZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t PrintCode = 220;

class CashReport : public DeskScreen {
public:
    explicit CashReport(uint16_t waiter) : Waiter(waiter) {}

private:
    using Zones = CashReportZones;
    enum ButtonValue : uint16_t { UpKey, DownKey };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void CreateList();

    const uint16_t Waiter;
    // Pager is built from the list and both buttons, so they have to be declared before it.
    Gridx List{4};
    CButton Up, Down;
    GridPager Pager{List, Up, Down};
};

void CashReport::CreateList() {
    const TouchZone place = ScreenLayout_Zone(Zones::Rows);
    // The coordinates of these two zones are no places: X0, Y0, X1 and Y1 hold the values for the
    // four columns from left to right.
    const TouchZone widths = ScreenLayout_Zone(Zones::Widths), aligns = ScreenLayout_Zone(Zones::Aligns);
    const auto column = [](uint16_t width, uint16_t align, CellType type = CellType::Text) {
        constexpr uint8_t font = 7;
        return GridxColumn{"", type, {}, true, static_cast<char>(align), font, width};
    };
    List.Columns = {column(widths.X0, aligns.X0), column(widths.Y0, aligns.Y0), column(widths.X1, aligns.X1),
                    column(widths.Y1, aligns.Y1, CellType::Amount)};
    // In this zone X1 is the number of rows shown and Y1 their height; a height of 0 keeps the
    // list's own.
    List.VisibleRows = static_cast<uint8_t>(place.X1);
    if (place.Y1) List.RowHeight = static_cast<uint8_t>(place.Y1);
    List.SetBackColour(Color_FromIndex(place.Code));
    List.SetTextColour(Zone_Colour(place.Arg, place.Value, Packing::HighLow));
    List.Create({place.X0, place.Y0});
    List.SetVisible(false); // its rows are only read
}

void CashReport::Enter(EventRecord&) {
    SalesWait(); // what a full disk has kept out of the books belongs on it
    CreateList();
    Up.Create(Button_AtZone(Zones::Up, UpKey));
    Down.Create(Button_AtZone(Zones::Down, DownKey));
    int32_t total = 0;
    for (const CashMovementRecord& movement : CashMovements_Read(StatSite::Till)) {
        // The row count is the index of the next free row, so each movement is appended.
        List.SetRow(List.Rows.size(), {Stringx("|1D|5B|2O", {+movement.Date, +movement.Time}),
                                       Stringx("|4I-|19s", {+movement.Waiter, movement.WaiterName}),
                                       Stringx("|i-|40s", {movement.Label, movement.Text}), +movement.Amount});
        total += movement.Amount;
    }
    List.Draw(false);
    Pager.Filled();

    const int32_t drawer = Drawer_CashSince(ReportPeriod::Day);
    if (!List.Rows.empty())
        WriteIn(Zones::Total, Money_Text(total),
                {ScreenLayout_Zone(Zones::Total).Code, drawer < 0 ? Theme::Bad : Theme::Ok, NoColour, 'R', 'C'});
    const auto figure = [](uint8_t zone, const char* name, int32_t amount) {
        const TouchZone place = ScreenLayout_Zone(zone);
        WriteIn(zone, {"|t |t", {Word(name), Money_Text(amount)}},
                {place.Arg, Color_FromIndex(place.Code), NoColour, 'R', 'C'});
    };
    // With 15000 in the drawer and movements of -2000 in all, 17000 is shown here.
    figure(Zones::Cash, "Cash    ", drawer - total);
    figure(Zones::Drawer, "In the drawer", drawer);
}

void CashReport::On(EventRecord& event) {
    if (event.Code == ZoneCode::Back) Screen_GoTo(event, Screens::Start);
    // An empty list isn't printed and gives no fault; the printer's fault is told only when
    // printing was tried and failed.
    if (event.Code == PrintCode && !List.Rows.empty() && !CashReport_Print(Waiter, Setup().ReportPrinter))
        Printer_TellFault(Setup().ReportPrinter);
    Pager.On(event);
}

} // namespace

void CashReport_Screen(EventRecord& event, uint16_t waiter) { CashReport(waiter).Run(event); }
