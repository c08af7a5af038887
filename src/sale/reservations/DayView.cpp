#include "sale/reservations/DayView.h"

#include "core/file/DataFolders.h"
#include "data/table/Table.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ZoneText.h"
#include "sale/reservations/ReservationTexts.h"
#include "zones/ReservationsZones.h"

namespace {

void WriteAt(uint8_t style, Point at, const Stringx& text) {
    CTextField field = Reservation_ZoneText(style);
    field.X = static_cast<uint16_t>(at.X);
    field.Y = static_cast<uint16_t>(at.Y);
    field.H = static_cast<char>(ScreenLayout_Zone(style + 1).Arg);
    field.V = 'C';
    if (style >= ReservationsZones::GuestStyle) { // on the picture of a cell
        field.Weight = 700;
        field.BackColour = NoColour;
    }
    if (style == ReservationsZones::GuestStyle) {
        field.Mode = 1;
        field.V = 'T';
    }
    field.SetText(text);
}

// The last range of the first service already shows mostly the second one.
int ServiceFrom(const ServiceRange& range) { return ServiceRanges::Current().ServiceOf(range.End + 41); }

} // namespace

void DayView::Load(uint32_t date) {
    Date = date;
    Book = DayBook::Of(date);
    Ranges = Ranges_OfDay();
    if (Guest) {
        Book.Search(Stringx("*|t*", {*Guest}));
        std::vector<int> times;
        for (const uint16_t place : Book.Shown) times.push_back(Book.All[place].Record.Time);
        Ranges = ServiceRanges::Current().With(times);
    }
    ShowFrom(First);
}

void DayView::Search(const Stringx& guest) {
    Guest = guest;
    Load(Date);
}

void DayView::EndSearch() {
    Guest.reset();
    Load(Date);
}

void DayView::ShowFrom(size_t range) {
    First = std::min(range, Ranges.size() - 1);
    FirstCell = {};
}

// Late in the day the strips are still all filled, unless the service before would be printed then.
void DayView::ShowTime(int hhmm) {
    const size_t begun = std::ranges::count_if(Ranges, [=](ServiceRange range) { return range.Start <= hhmm; });
    const size_t now = begun ? begun - 1 : 0;
    size_t first = std::min(now, Ranges.size() - std::min(Strips, Ranges.size()));
    const int service = ServiceFrom(Ranges[now]);
    while (first < now && ServiceRanges::Current().ServiceOf(Ranges[first].Start) != service) ++first;
    ShowFrom(first);
}

void DayView::Turn(size_t strip, bool forward) {
    if (forward ? HasRight(strip) : HasLeft(strip))
        FirstCell[strip] = forward ? FirstCell[strip] + Cells : FirstCell[strip] - Cells;
}

const ServiceRange* DayView::RangeOf(size_t strip) const {
    const bool hasNone = Guest && Book.Shown.empty(); // nobody of that name comes
    return First + strip < Ranges.size() && !hasNone ? &Ranges[First + strip] : nullptr;
}

std::vector<uint16_t> DayView::In(size_t strip) const {
    const ServiceRange* range = RangeOf(strip);
    const bool isFirst = First + strip == 0; // with those who come before any of the times
    return range ? Book.In(isFirst ? 0 : range->Start, range->End) : std::vector<uint16_t>();
}

std::vector<ReservationRecord> DayView::OfService() const {
    std::vector<ReservationRecord> records;
    if (!RangeOf(0)) return records;
    const int service = ServiceFrom(*RangeOf(0));
    for (const uint16_t place : Book.Shown)
        if (Book.All[place].Record.Service == service) records.push_back(Book.All[place].Record);
    return records;
}

void DayView::Reservation_DrawDayView() const {
    App.Hold(true);
    for (size_t strip = 0; strip < Strips; ++strip) {
        const ServiceRange* range = RangeOf(strip);
        const std::vector<uint16_t> places = In(strip);
        const auto write = [&](uint8_t style, uint8_t first, const Stringx& text) {
            const TouchZone at = ScreenLayout_Zone(first + strip);
            WriteAt(style, {at.X0, at.Y0}, range ? text : " ");
        };
        write(ReservationsZones::StartStyle, ReservationsZones::Start, Stringx("|O", {range ? +range->Start : 0}));
        write(ReservationsZones::CountStyle, ReservationsZones::Booked, Stringx(static_cast<int>(places.size())));
        write(ReservationsZones::CoversStyle, ReservationsZones::Covers, Stringx(Book.Covers(places)));
        Reservation_DrawRangeColumn(strip);
    }
    App.Hold(false);
}

void DayView::Reservation_DrawRangeColumn(size_t strip) const {
    const size_t first = ReservationsZones::Cell + strip * Cells;
    const TouchZone left = ScreenLayout_Zone(first), right = ScreenLayout_Zone(first + Cells - 1),
                    inside = ScreenLayout_Zone(ReservationsZones::InCell),
                    ground = ScreenLayout_Zone(ReservationsZones::StripGround);
    App.FillRect(ClassCApp::ScreenLayer, {left.X0, left.Y0, right.X1, left.Y1},
                 Zone_Colour(ground.X0, ground.Y0, Packing::HighLow));
    const std::vector<uint16_t> places = In(strip);
    for (size_t cell = 0; cell < Cells && first + cell < CurrentLayout.Zones.size(); ++cell) {
        TouchZone& zone = CurrentLayout.Zones[first + cell];
        zone.On = FirstCell[strip] + cell < places.size();
        if (!zone.On) continue;
        zone.Value = places[FirstCell[strip] + cell];
        const ReservationRecord& record = Book.All[zone.Value].Record;
        App.DrawImage(ClassCApp::ScreenLayer,
                      CImage(Path("|s\\Reservation\\PRENO_|2#.bmp", {DataRoot(), record.State})), zone.X0, zone.Y0);
        WriteAt(ReservationsZones::GuestStyle, {zone.X0 + inside.X0, zone.Y0 + inside.Y0}, Text(record.Name));
        WriteAt(ReservationsZones::CellCoversStyle, {zone.X0 + inside.X1, zone.Y0 + inside.Y1},
                Stringx(int{record.Covers}));
    }
}
