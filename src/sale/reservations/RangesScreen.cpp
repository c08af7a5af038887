/*
 * Shows the start times of the two services in a grid each and lets them be added, changed and
 * deleted. Changes go into Times, a working copy read when the screen object is made, and reach
 * the stored ranges with Confirm; Back drops them. A touched row is remembered in Service and Row,
 * the edit or delete key then acts on it, and Draw rebuilds both grids from Times.
 */
#include "core/board/Buzzer.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "sale/reservations/RangeTimes.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/reservations/ReservationScreens.h"
#include "sale/screen/SaleMessages.h"
#include "zones/Codes.h"
#include "zones/ReservationRangesZones.h"

namespace {

constexpr uint8_t EditTime = 212, RowTouched[] = {230, 229};

class RangesScreen : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }

    void Draw();
    bool Edit();

    RangeTimes Times{ServiceRanges::Current()};
    Gridx Grids[2]{Gridx(1), Gridx(1)};
    int Service = 0;
    // May be one past the last time: that is the "+" line, where Edit adds a time and Delete
    // refuses.
    std::optional<size_t> Row;
};

void RangesScreen::Enter(EventRecord&) {
    for (const int service : {0, 1}) {
        const TouchZone place = ScreenLayout_Zone(ReservationRangesZones::First + 2 * service),
                        look = ScreenLayout_Zone(ReservationRangesZones::FirstInks + 2 * service);
        Gridx& grid = Grids[service];
        grid.Columns.push_back({.Title = "", .Field = {}, .H = 'C', .Font = place.Code, .Width = place.Value});
        grid.VisibleRows = RangeTimes::MostShown;
        if (look.Code) grid.RowHeight = look.Code;
        grid.SelectedInk = Zone_Colour(look.X0, look.Y0, Packing::HighLow);
        grid.SelectedBack = Zone_Colour(look.X1, look.Y1, Packing::HighLow);
        // Chosen and other rows share this ink, so the background has to tell them apart.
        grid.SetTextColour(grid.SelectedInk);
        grid.SetBackColour(Zone_Colour(place.X1, place.Y1, Packing::HighLow));
        grid.Create({place.X0, place.Y0}, {.Row = RowTouched[service]});
    }
    Draw();
}

void RangesScreen::Draw() {
    for (const int service : {0, 1}) {
        Gridx& grid = Grids[service];
        grid.Clear();
        for (const uint16_t time : Times.Shown[service]) grid.SetRow(grid.Rows.size(), {Stringx("|O", {time})});
        if (grid.Rows.size() < RangeTimes::MostShown) grid.SetRow(grid.Rows.size(), {"+"});
        if (Row && service == Service) grid.SelectRow(static_cast<uint16_t>(*Row));
        grid.Draw();
    }
}

bool RangesScreen::Edit() {
    const std::vector<uint16_t>& times = Times.Shown[Service];
    const auto typed = Keyboard_Ask({.Title = *Row < times.size() ? Stringx("|O", {times[*Row]}) : Stringx(""),
                                     .Mode = KeyMode::Time,
                                     .Page = KeyboardPage::Digits});
    // A cancelled keyboard counts as success, so On drops the selection without a beep. A refused
    // time gives false, and the row stays chosen for another try.
    return !typed || Times.Enter(Service, *Row, typed->Value);
}

void RangesScreen::On(EventRecord& event) {
    switch (event.Code) {
    case RowTouched[0]:
    case RowTouched[1]: {
        const int service = event.Code == RowTouched[1];
        // A second touch of the chosen row releases it. The same row number in the other grid is a
        // new choice, so Service must be compared before it is overwritten.
        Row = service == Service && Row == event.Arg ? std::nullopt : std::optional<size_t>(event.Arg);
        Service = service;
        break;
    }
    case EditTime:
    case ZoneCode::Clear:
        if (!Row || !(event.Code == EditTime ? Edit() : Times.Delete(Service, *Row))) return Buzzer_BeepLong();
        Row.reset();
        break;
    case ZoneCode::Confirm:
        // If storing fails, the screen stays open with its changes. Otherwise it is left in the
        // same way as with Back.
        if (!ReservationRanges_Store(Times.Image())) return Tell(SaleSays::Failure);
        [[fallthrough]];
    case ZoneCode::Back: return Screen_Leave(event);
    }
    Draw();
}

} // namespace

void PrenoRange_Screen(EventRecord& event) { RangesScreen().Run(event); }
