#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/Calendar.h"
#include "print/documents/SmallTickets.h"
#include "reports/PostedRequests.h"
#include "sale/reservations/DayView.h"
#include "sale/reservations/Editor.h"
#include "sale/reservations/ReservationScreens.h"
#include "sale/reservations/ReservationTexts.h"
#include "sale/screen/OrderView.h"
#include "zones/Codes.h"
#include "zones/ReservationsZones.h"
#include "zones/Screens.h"

#include <set>

namespace {

constexpr Msg SendToPrinter{0, "Send to printer ?"};
constexpr size_t Strips = DayView::Strips, DayButtons = 3;

uint16_t Home = Screens::Start; // the list and the ranges come back here, not there

// Arrows first: left and right of each strip, up, down. All behind them always show.
std::vector<ButtonPlace> ButtonPlaces() {
    std::vector<ButtonPlace> places;
    for (uint8_t zone = ReservationsZones::Left; zone <= ReservationsZones::Down; ++zone)
        places.push_back({zone, zone});
    for (uint8_t zone = ReservationsZones::NewIn; zone <= ReservationsZones::NewInLast; ++zone)
        places.push_back({zone, zone, ButtonPlace::Area});
    for (const uint8_t zone : {ReservationsZones::SecondService, ReservationsZones::FirstService,
                               ReservationsZones::New, ReservationsZones::Now, ReservationsZones::List,
                               ReservationsZones::Ranges, ReservationsZones::Calendar, ReservationsZones::PrintMenu})
        places.push_back({zone, zone, ButtonPlace::Area});
    return places;
}

class PrintChoice : public Popup<uint16_t> {
public:
    PrintChoice(const TouchZone& tickets, const TouchZone& list)
        : Tickets(ReservationsZones::PrintTickets, tickets.X0, tickets.Y0, tickets.Value),
          List(ReservationsZones::PrintList, list.X0, list.Y0, list.Value) {
        Tickets.Show();
        List.Show();
    }

private:
    void On(EventRecord& event) override {
        if (event.Code == EventCode::Button) Close(event.KeyId);
    }
    CButton Tickets, List;
};

class BookScreen : public Screen {
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    void Ticked(EventRecord&, TickResult) override;
    bool TakesKeys() const override { return true; }

    void Draw();
    void DrawDate() const;
    void Press(EventRecord&, uint16_t button);
    void Add(uint16_t waiter, const ServiceRange*);
    void Print();
    bool PrintTickets(std::span<const ReservationRecord>);

    uint32_t Today = Date_TodayYYMMDD();
    DayView Day;
    // Tickets of a run that the printer broke off: the next one goes on.
    std::set<std::pair<uint32_t, uint32_t>> OnPaper;
    std::optional<ButtonSet> Buttons;
    CButtonBar Days{DayButtons};
    CTriStateButton Search;
};

void BookScreen::Enter(EventRecord& event) {
    const uint16_t before = event.NextScreen;
    if (before != Screens::ReservationList && before != Screens::ReservationRanges && before != Screens::Reservations)
        Home = before == Screens::Sales ? Screens::Sales : Screens::Start;
    SaleView().Hide();
    Buttons.emplace(ButtonPlaces());
    for (uint8_t day = 0; day < DayButtons; ++day) Days.Add(TriState_AtZone(ReservationsZones::Today + day));
    Search.Create(TriState_AtZone(ReservationsZones::Search));
    Day.Load(Today);
    Day.ShowTime(Time_NowHHMM());
    Draw();
}

void BookScreen::DrawDate() const {
    const int day = static_cast<int>(Day.Date % 100), month = static_cast<int>(Day.Date / 100 % 100),
              year = static_cast<int>(Day.Date / 10000);
    Reservation_ZoneText(ReservationsZones::DayText).SetText(Stringx(day));
    Reservation_ZoneText(ReservationsZones::MonthText).SetText(Month_Name(month));
    Reservation_ZoneText(ReservationsZones::WeekDayText).SetText(Calendar_WeekDayName(Date_WeekDay(day, month, year)));
    Reservation_ZoneText(ReservationsZones::YearText).SetText(Stringx(2000 + year));
}

void BookScreen::Draw() {
    DrawDate();
    Day.Reservation_DrawDayView();
    uint64_t shown = ~uint64_t{0} << (2 * Strips + 2) | uint64_t{Day.First > 0} << 2 * Strips |
                     uint64_t{Day.HasLater()} << (2 * Strips + 1);
    for (size_t strip = 0; strip < Strips; ++strip)
        shown |= uint64_t{Day.HasLeft(strip)} << strip | uint64_t{Day.HasRight(strip)} << (Strips + strip);
    Buttons->Show(shown);
    const int ahead = Date_DiffDays(Day.Date, Today);
    Days.Select(ahead >= 0 && std::cmp_less(ahead, DayButtons) ? static_cast<uint16_t>(ReservationsZones::Today + ahead)
                                                               : 0);
    Search.SetState(Day.IsSearched() ? ButtonLook::Selected : ButtonLook::Normal);
}

// The book often lies open over night: who calls in the morning must not be booked for yesterday.
void BookScreen::Turn(EventRecord& event) {
    if (IsNewMinute && Setup().Server && Report_DueClosing()) return Screen_GoTo(event, Home);
    if (event.Code != EventCode::None || Today == Date_TodayYYMMDD()) return;
    const uint32_t before = std::exchange(Today, Date_TodayYYMMDD());
    if (Day.Date == before) {
        Day.Load(Today);
        Day.ShowTime(Time_NowHHMM());
    }
    Draw();
}

// Others take bookings and seat guests, too.
void BookScreen::Ticked(EventRecord&, TickResult) {
    if (Reservations_AreSame(DayBook::Of(Day.Date), Day.Book)) return;
    Day.Load(Day.Date);
    Draw();
}

void BookScreen::On(EventRecord& event) {
    if (event.Code == ZoneCode::Back) return Screen_GoTo(event, Home);
    if (event.Code == ZoneCode::Choose) {
        Reservation_Edit(Day.Book.All.at(event.KeyId), event.OperatorNumber);
        Day.Load(Day.Date);
    }
    if (event.Code == EventCode::Button) Press(event, event.KeyId);
    if (event.Running) Draw();
}

void BookScreen::Press(EventRecord& event, uint16_t button) {
    constexpr int longestName = 50;
    const auto among = [=](uint8_t first, size_t count) { return button >= first && button < first + count; };
    if (among(ReservationsZones::Left, Strips)) return Day.Turn(button - ReservationsZones::Left, false);
    if (among(ReservationsZones::Right, Strips)) return Day.Turn(button - ReservationsZones::Right, true);
    if (among(ReservationsZones::NewIn, Strips) && Day.RangeOf(button - ReservationsZones::NewIn))
        return Add(event.OperatorNumber, Day.RangeOf(button - ReservationsZones::NewIn));
    if (among(ReservationsZones::Today, DayButtons) && Day.Date != DayAfter(Today, button - ReservationsZones::Today)) {
        Day.Load(DayAfter(Today, button - ReservationsZones::Today));
        return Day.ShowTime(Time_NowHHMM());
    }
    const TouchZone calendar = ScreenLayout_Zone(ReservationsZones::CalendarPlace);
    switch (button) {
    case ReservationsZones::Up: return Day.ShowFrom(Day.First - std::min(Strips, Day.First));
    case ReservationsZones::Down: return Day.ShowFrom(Day.First + Strips);
    case ReservationsZones::FirstService: return Day.ShowFrom(0);
    case ReservationsZones::SecondService: return Day.ShowTime(ServiceRanges::Current().SecondStart());
    case ReservationsZones::Calendar: return Day.Load(AskDate({calendar.X0, calendar.Y0}).value_or(Day.Date));
    case ReservationsZones::New: return Add(event.OperatorNumber, nullptr);
    case ReservationsZones::PrintMenu: return Print();
    case ReservationsZones::List: return Screen_GoTo(event, Screens::ReservationList);
    case ReservationsZones::Ranges: return Screen_GoTo(event, Screens::ReservationRanges);
    case ReservationsZones::Now: Day.EndSearch(); return Day.ShowTime(Time_NowHHMM());
    case ReservationsZones::Search:
        if (const auto guest = AskText(Word("Guest Name").CStr(), "", longestName)) {
            Day.Search(*guest);
            Day.ShowTime(Time_NowHHMM());
        }
    }
}

// The ticket is for the table: only of guests who come in this very service.
void BookScreen::Add(uint16_t waiter, const ServiceRange* range) {
    const ServiceRanges ranges = ServiceRanges::Current();
    ReservationEntry entry;
    if (range) {
        entry.Record.Date = Day.Date;
        entry.Record.Time = range->Start;
        entry.Record.Service = static_cast<uint8_t>(ranges.ServiceOf(range->Start));
    }
    const bool isStored = Reservation_Edit(entry, waiter);
    Day.Load(Day.Date);
    Draw();
    const bool isNow =
        entry.Record.Date == Date_TodayYYMMDD() && entry.Record.Service == ranges.ServiceOf(Time_NowHHMM());
    if (isStored && isNow && Confirm(SendToPrinter)) Reservation_PrintOrTell(entry.Record);
}

void BookScreen::Print() {
    const uint16_t choice =
        PrintChoice(ScreenLayout_Zone(ReservationsZones::PrintTickets), ScreenLayout_Zone(ReservationsZones::PrintList))
            .Run();
    std::vector<ReservationRecord> records = Day.OfService();
    std::erase_if(records,
                  [](auto& record) { return record.State == ReservationCancelled; }); // no table is laid for them
    const bool isPrinted = choice == ReservationsZones::PrintList
                               ? Print_ReservationList(records, Setup().TicketPrinter)
                               : PrintTickets(records);
    if (!isPrinted) Reservation_TellPrinter();
}

bool BookScreen::PrintTickets(std::span<const ReservationRecord> records) {
    for (const ReservationRecord& record : records) {
        const std::pair<uint32_t, uint32_t> name(record.IdDate, record.IdTime);
        if (record.State != ReservationComing || OnPaper.contains(name)) continue;
        if (!Print_Reservation(record, Setup().TicketPrinter)) return false;
        OnPaper.insert(name);
    }
    OnPaper.clear();
    return true;
}

} // namespace

void Reservations_Screen(EventRecord& event) { BookScreen().Run(event); }
