#include "sale/reservations/OpeningCheck.h"

#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ZoneText.h"
#include "sale/reservations/ReservationTexts.h"
#include "zones/Codes.h"
#include "zones/ReservationCheckZones.h"
#include "zones/Screens.h"

namespace {

constexpr uint8_t OthersSitDown = 226;

class CheckPopup : public Popup<OpeningChoice> {
public:
    explicit CheckPopup(const ReservationRecord& record) {
        Screen_LoadLayout(Event, Screens::ReservationCheck);
        const std::vector<ServiceRange> ranges = Ranges_OfDay();
        const auto range = std::ranges::find_if(ranges, [&](ServiceRange next) { return next.Start >= record.Time; });
        Reservation_DrawFields(record, ReservationCheckZones::Guest,
                               Range_Text(range == ranges.end() ? ranges.back() : *range));
        const TouchZone place = ScreenLayout_Zone(ReservationCheckZones::Keep),
                        look = ScreenLayout_Zone(ReservationCheckZones::KeepLook);
        CTextField caption{.Mode = 1,
                           .X = place.X0,
                           .Y = place.Y0,
                           .Width = place.X1,
                           .Height = place.Y1,
                           .TextColour = Zone_Colour(look.X0, look.Y0, Packing::LowHigh),
                           .Typeface = static_cast<Face>(look.Code),
                           .Size = look.Arg,
                           .H = 'C',
                           .V = 'C',
                           .Text = {}};
        caption.SetText(Word("Keep & Open"));
    }

private:
    void On(EventRecord& event) override {
        switch (event.Code) {
        case ZoneCode::Confirm: return Close(OpeningChoice::Open);
        case ZoneCode::Back: return Close(OpeningChoice::DontOpen);
        case OthersSitDown: return Close(OpeningChoice::WithoutReservation);
        }
    }
};

} // namespace

std::optional<ReservationRecord> Reservation_ExpectedAt(BillKey table) {
    const uint16_t whole = Track_HeadOf(table).Number;
    if (TrackHeader bill; Track_LoadHeader(table.Kind, whole, bill) && (bill.RowCount || !bill.Owner)) return {};
    std::vector<uint16_t> tables = TrackIndex_Members(table.Kind, whole);
    tables.insert(tables.begin(), {table.Number, whole});
    const DayBook today = DayBook::Of(Date_TodayYYMMDD());
    for (const uint16_t number : tables)
        if (const ReservationRecord* guests = today.Due(table.Kind, number)) return *guests;
    return {};
}

OpeningCheck Reservation_CheckOnTableOpen(BillKey table) {
    const auto guests = table.Number ? Reservation_ExpectedAt(table) : std::nullopt;
    if (!guests) return {OpeningChoice::Open};
    const OpeningChoice choice = CheckPopup(*guests).Run();
    const bool haveCome = choice == OpeningChoice::Open && Reservation_IsAsKnown(*guests);
    return {choice, haveCome ? guests : std::nullopt};
}
