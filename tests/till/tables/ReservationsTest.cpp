// A guest calls, and comes.
#include "till/TableHand.h"

#include "core/DateTime.h"
#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"
#include "zones/ReservationCheckZones.h"
#include "zones/ReservationEditorZones.h"
#include "zones/ReservationListZones.h"
#include "zones/ReservationRangesZones.h"
#include "zones/ReservationTablesZones.h"
#include "zones/ReservationsZones.h"
#include "zones/Screens.h"

namespace {

void OpenBook(Till& till) {
    till.Do([] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = 1, .Year = 27}); });
    till.Type("1234\r");
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Reservations);
    ASSERT_EQ(till.Screen(), Screens::Reservations);
}

void Reserve(Till& till, const std::string& guest) { // three people, now, at the first table of the room
    till.TouchButton(ReservationsZones::NewIn);
    till.Touch(ReservationEditorZones::Guest);
    till.Type(guest + "\r");
    till.Touch(ReservationEditorZones::Covers);
    till.Type("3\r");
    till.Touch(ReservationEditorZones::Table);
    Picture_Keep(till, "reservationtables");
    till.Touch(ReservationTablesZones::Table);
    till.Touch(ReservationEditorZones::Time);
    Picture_Keep(till, "reservationtimes");
    till.TouchAt({150, 100});
    Picture_Keep(till, "reservation");
    till.TouchButton(ReservationEditorZones::Ok);
    till.Answer(false); // no ticket
}

size_t Booked(Till& till) {
    size_t count = 0;
    till.Do([&] { count = DayBook::OfAllDays().All.size(); });
    return count;
}

TEST(Reservations, TheGuestGetsHisTable) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        Picture_Keep(till, "reservations");
        EXPECT_TRUE(till.Shows("DURAND"));
        till.Touch(ReservationsZones::Back);
        till.TouchKey(Command::Track, 1);
        Picture_Keep(till, "reservationcheck");
        till.Touch(ReservationCheckZones::Arrived);
        till.Do([&] {
            EXPECT_EQ(till.Records().Bill.Number, 1);
            EXPECT_EQ(till.Records().Bill.Covers, 3);
        });
        EXPECT_EQ(Booked(till), 0u);
    });
}

TEST(Reservations, AreSeatedFromTheBook) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.TouchText("DURAND");
        till.TouchButton(ReservationEditorZones::Seat);
        till.Type("5\r");
        till.Type("4\r");
        EXPECT_EQ(Table_Stored(till, 5).value_or(TrackHeader{}).Covers, 4);
    });
}

TEST(Reservations, AreFoundInTheListAndErased) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.TouchButton(ReservationsZones::List);
        till.TouchButton(ReservationListZones::FindName);
        till.Type("RAN\r");
        till.TouchText("DURAND");
        Picture_Keep(till, "reservationlist");
        till.TouchButton(ReservationListZones::Erase);
        till.Answer(true);
        till.Answer(true);
        EXPECT_EQ(Booked(till), 0u);
    });
}

TEST(Reservations, TheTimesOfAServiceAreChangedForGood) {
    TillFolder folder;
    folder.Run([](Till& till) {
        OpenBook(till);
        till.TouchButton(ReservationsZones::Ranges);
        till.TouchText("19:00");
        Picture_Keep(till, "reservationranges");
        till.Touch(ReservationRangesZones::Edit);
        till.Type("1845\r");
        till.Touch(ReservationRangesZones::Save);
    });
    folder.Run([](Till& till) { till.Do([] { EXPECT_EQ(ServiceRanges::Current().SecondStart(), 1845); }); });
}

} // namespace
