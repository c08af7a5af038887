/*
 * Lets the user pick a day from a month in a popup. The constructor loads the layout and draws the
 * present month; after that On either turns to another month or closes with a date. The first
 * zones of the layout are the day cells, and DrawCell writes the day into its zone, so a touch
 * brings the day along as the event's argument. Title and Number are set up once and used again
 * for each drawing.
 */
#include "gui/widgets/Calendar.h"

#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/ZoneText.h"
#include "zones/CalendarZones.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

constexpr uint8_t DayTouched = 203;
constexpr size_t Cells = CalendarZones::LastDaysLast + 1, DaysAWeek = 7;
// These are the keys under which the dictionary is asked for the names, so their spelling and
// order matter.
constexpr const char* WeekDays[] = {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};

class Calendar : public Popup<std::optional<uint32_t>> {
public:
    explicit Calendar(Point corner);

private:
    void On(EventRecord&) override;
    void DrawWeekDays();
    void DrawMonth();
    void DrawCell(size_t cell, int day);
    void Turn(int months);

    int Month, Year;
    CTextField Title, Number;
    Colour PlainGround, TodayGround;
};

Calendar::Calendar(Point corner) {
    const PackedClock now = Clock_ReadPacked();
    Month = static_cast<int>(now.Month);
    Year = static_cast<int>(2000 + now.Year);
    Screen_LoadLayout(Event, Screens::Calendar, corner.X, corner.Y);
    // Construction goes on after this Close, so DrawCell has to check each cell against the number
    // of zones.
    if (!ScreenLayout_Zone(CalendarZones::Back).On) Close(std::nullopt); // its file is lost or cut off
    Title = ZoneText(CalendarZones::Title, CalendarZones::TitleInks, Packing::HighLow);
    Number = ZoneText(CalendarZones::Today, CalendarZones::DayInks, Packing::HighLow);
    // Two less each way, with the shift by one in DrawCell, leaves a rim of one pixel around the
    // number.
    Number.Width -= 2;
    Number.Height -= 2;
    PlainGround = Number.BackColour;
    const TouchZone today = ScreenLayout_Zone(CalendarZones::Today);
    // X0 and Y0 of this zone are read as a colour, not as a place.
    TodayGround = Zone_Colour(today.X0, today.Y0, Packing::HighLow);
    DrawWeekDays();
    DrawMonth();
}

void Calendar::DrawWeekDays() {
    CTextField caption = ZoneText(CalendarZones::WeekDays, CalendarZones::WeekInks, Packing::HighLow);
    for (size_t day = 0; day < DaysAWeek; day++) {
        Stringx name = Calendar_WeekDayName(static_cast<int>(day));
        name.Trim();
        // The first seven day cells give the columns, so each name stands over its days.
        caption.X = static_cast<uint16_t>(Origin.X + ScreenLayout_Zone(day).X0);
        caption.SetText(name.Left(3));
    }
}

void Calendar::DrawMonth() {
    // With two blanks, cells 0 and 1 get -1 and 0, and cell 2 gets day 1. In a month of 30 days
    // cell 31 is the last one used, and those behind it get 0.
    const int blanks = Date_WeekDay(1, Month, Year), days = Date_DaysInMonth(Month, Year);
    for (size_t cell = 0; cell < Cells; cell++) {
        const int day = static_cast<int>(cell) - blanks + 1;
        DrawCell(cell, day <= days ? day : 0);
    }
    Title.SetText(Stringx("|t - |i", {Month_Name(Month), Year}));
}

// Days from 1; a cell without one cannot be touched.
void Calendar::DrawCell(size_t cell, int day) {
    if (cell >= CurrentLayout.Zones.size()) return;
    TouchZone& zone = CurrentLayout.Zones[cell];
    zone.On = day > 0;
    zone.Arg = static_cast<uint8_t>(std::max(day, 0));
    // 7 March 2025 becomes (25 * 100 + 3) * 100 + 7 = 250307. Cells without a day give a number
    // that is no date, so they never match today.
    const uint32_t date = static_cast<uint32_t>((Year % 100 * 100 + Month) * 100 + day);
    Number.BackColour = date == Date_TodayYYMMDD() ? TodayGround : PlainGround;
    Number.X = static_cast<uint16_t>(Origin.X + zone.X0 + 1);
    Number.Y = static_cast<uint16_t>(Origin.Y + zone.Y0 + 1);
    // A cell without a day is written too, so that the number from the month before disappears.
    Number.SetText(day > 0 ? Stringx(day) : Stringx(" "));
}

void Calendar::Turn(int months) {
    // Counting in months carries over the year: January 2025 is 24300, one back is 24299, which
    // gives 2024 and month 12.
    const int month = Year * 12 + Month - 1 + months;
    Year = month / 12;
    Month = month % 12 + 1;
    DrawMonth();
}

void Calendar::On(EventRecord& event) {
    switch (event.Code) {
    // The argument is the day that DrawCell stored for the month now on the screen.
    case DayTouched: return Close(static_cast<uint32_t>((Year % 100 * 100 + Month) * 100 + event.Arg));
    case ZoneCode::Back: return Close(std::nullopt);
    case ZoneCode::PageUp: return Turn(-1);
    case ZoneCode::PageDown: return Turn(1);
    }
}

} // namespace

// Empty if the user goes back or the layout could not be loaded.
std::optional<uint32_t> AskDate(Point corner) { return Calendar(corner).Run(); }

// The day must lie from 0 to 6, as it is used as an index unchecked.
Stringx Calendar_WeekDayName(int day) { return Dict_Text({Diz_Macro, WeekDays[day]}); }
