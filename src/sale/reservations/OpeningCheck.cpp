/*
 * Asks the waiter who opens a table what to do about guests who have reserved it.
 * Reservation_CheckOnTableOpen collects the bookings due at the table and at those joined with it,
 * and shows a popup for one after another until an answer settles the matter. If the guests have
 * come, their booking is handed back as Taken. Reservation_TakeGuests puts the guests of a booking
 * on a bill.
 */
#include "sale/reservations/OpeningCheck.h"

#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/system/Dictionary.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ZoneText.h"
#include "sale/pay/BillCustomer.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/reservations/ReservationTexts.h"
#include "zones/Codes.h"
#include "zones/ReservationCheckZones.h"
#include "zones/Screens.h"

#include <set>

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

std::vector<ReservationRecord> Reservation_ExpectedAt(BillKey table) {
    const uint16_t whole = Track_HeadOf(table).Number;
    // A bill with rows, or one without an owner, means that nobody is expected any more. A bill
    // that has an owner but no rows yet doesn't stop the question.
    if (TrackHeader bill; Track_LoadHeader(table.Kind, whole, bill) && (bill.RowCount || !bill.Owner)) return {};
    const std::vector<uint16_t> members = TrackIndex_Members(table.Kind, whole);
    // The set holds a table once, even if the members include the head: head 12 with members 12
    // and 14 gives 12 and 14, so 12 is looked up once.
    std::set<uint16_t> tables(members.begin(), members.end());
    tables.insert(whole);
    const DayBook book = DayBook::Expected();
    std::vector<ReservationRecord> expected;
    for (const uint16_t number : tables) std::ranges::copy(book.Due(table.Kind, number), std::back_inserter(expected));
    return expected;
}

OpeningCheck Reservation_CheckOnTableOpen(BillKey table) {
    OpeningChoice choice = OpeningChoice::Open;
    if (table.Number == 0) return {choice};
    for (const ReservationRecord& guests : Reservation_ExpectedAt(table)) {
        choice = CheckPopup(guests).Run();
        // Checked after the popup, as the booking may have changed while it was open. If it has,
        // the table still opens, but without Taken.
        if (choice == OpeningChoice::Open && Reservation_IsAsKnown(guests)) return {choice, guests};
        if (choice != OpeningChoice::WithoutReservation) break; // others may have booked it for later
    }
    return {choice};
}

void Reservation_TakeGuests(TrackRecord& bill, const ReservationRecord& guests) {
    // Must be read before the guests are put on the bill, as they may bring a customer with them.
    // A customer who was on the bill already isn't greeted again.
    const bool isKnown = bill.Customer;
    Track_TakeGuests(bill, Reservation_Guests(guests));
    if (!isKnown) Bill_GreetRegular(bill);
}
