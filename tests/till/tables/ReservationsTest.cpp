// A guest calls, and comes.
#include "Eventually.h"
#include "FakeDevice.h"
#include "till/Books.h"
#include "till/Handheld.h"
#include "till/TableHand.h"

#include "bill/BillDesk.h"
#include "core/DateTime.h"
#include "data/records/Customers.h"
#include "data/records/Printers.h"
#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"
#include "sale/reservations/RangeTimes.h"
#include "sale/reservations/ReservationDesk.h"
#include "sale/table/lists/OpenBills.h"
#include "zones/ReservationCheckZones.h"
#include "zones/ReservationEditorZones.h"
#include "zones/ReservationListZones.h"
#include "zones/ReservationRangesZones.h"
#include "zones/ReservationTablesZones.h"
#include "zones/ReservationsZones.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

#include "paper/PaperStrip.h"

#include <atomic>

namespace {

// The clock is set before the sign-on, so that the book opens on 15 January 2027 at 12:05. Tests
// that write entries themselves date them 270115 to match. A failed assertion leaves this function
// but not the test that called it.
void OpenBook(Till& till, const char* code = "1234\r") {
    till.Do([] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = 1, .Year = 27}); });
    till.Type(code);
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Reservations);
    ASSERT_EQ(till.Screen(), Screens::Reservations);
}

// Needs the book on the screen and returns to it. Other tests rely on what is booked here: 3
// covers at table 1, in an entry that they can find by the name of the guest.
void Reserve(Till& till, const std::string& guest) { // three people, now, at the first table of the room
    till.TouchButton(ReservationsZones::NewIn);
    till.Type("x\r"); // into no field: the next one would take it
    till.Touch(ReservationEditorZones::Guest);
    till.Type(guest + "\r");
    till.Touch(ReservationEditorZones::Covers);
    till.Type("3\r");
    till.Touch(ReservationEditorZones::Table);
    Picture_Keep(till, "reservationtables");
    // The first table of the plan is number 1, which the tests touch afterwards to meet the
    // booking.
    till.Touch(ReservationTablesZones::Table);
    till.Touch(ReservationEditorZones::Time);
    Picture_Keep(till, "reservationtimes");
    // Picks a time by its place on the page, so a change to the layout of the times can move the
    // booking to another hour.
    till.TouchAt({150, 100});
    Picture_Keep(till, "reservation");
    till.TouchButton(ReservationEditorZones::Ok);
    till.Answer(false); // no ticket
}

// Counts the entries of all days, not just of the one shown. Guests who have been seated no longer
// count, so tests use 0 as proof that a booking was used up.
size_t Booked(Till& till) {
    size_t count = 0;
    till.Do([&] { count = DayBook::OfAllDays().All.size(); });
    return count;
}

// Who creates customers gives them discounts, too.
TEST(Reservations, OnlyWhoMayCreateCustomersDoesItInTheBook) {
    // The number of the button for a new customer, not of a customer.
    constexpr uint16_t newCustomer = 7;
    for (const auto& [code, mayCreate] : {std::pair("1234\r", true), std::pair("2222\r", false)}) {
        TillFolder().Run([&](Till& till) {
            OpenBook(till, code);
            till.TouchButton(ReservationsZones::NewIn);
            till.TouchButton(ReservationEditorZones::Ok);
            EXPECT_TRUE(till.Shows("needs: Guest"));
            // The refusal has to be answered before the editor takes further touches.
            till.Answer(true);
            till.Touch(ReservationEditorZones::Customer);
            // Both waiters may choose from the customers there are; the button for a new one is
            // the sole difference.
            EXPECT_TRUE(till.Shows("Atelier Moreau"));
            EXPECT_EQ(till.HasButton(newCustomer), mayCreate);
        });
    }
}

TEST(Reservations, TheBookThatLayOpenOverNightShowsTheNewDay) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        till.Do([] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 9, .Day = 16, .Month = 1, .Year = 27}); });
        // Nobody touches the page, so it has to notice the new date by itself, and the test polls
        // until it does. 15 January 2027 is a Friday, the day after a Saturday.
        EXPECT_TRUE(Eventually([&] { return till.Shows("Saturday"); }));
        Reserve(till, "BERNARD");
        // Dates are numbers of the form YYMMDD. The new booking must be under the 16th, although
        // the book was opened on the 15th.
        till.Do([] { EXPECT_EQ(DayBook::Of(270116).All.size(), 1u); });
    });
}

TEST(Reservations, TheGuestGetsHisTable) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // The charge must exist as item 20 before the setup of the tables refers to it. It
            // costs 1,50 for each cover.
            Serving::ProgramCoverCharge(20, "Couvert", 150);
            CTrackSetupCursor tables = TrackSetup_Of(0);
            tables.Record.CoverCharge = 20;
            EXPECT_TRUE(tables.Write());
        });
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
            // The covers come from the booking; nobody types them at the table.
            EXPECT_EQ(till.Records().Bill.Covers, 3);
        });
        // Who has arrived is taken out of the book, so the table isn't announced as booked again.
        EXPECT_EQ(Booked(till), 0u);

        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Track, 2); // before anything is ordered
        till.Answer(false);               // they don't move there
        till.Answer(true);                // he reads that he has to leave them first
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        till.TouchKey(Command::Done);
        Table_Touch(till, 2);
        // Table 2 must start empty: the covers and the name of the guests at table 1 must not come
        // along from the bill that was open before.
        till.Do([&] {
            EXPECT_EQ(till.Records().Bill.Number, 2);
            EXPECT_EQ(till.Records().Bill.Covers, 0);
            EXPECT_STREQ(till.Records().Bill.GuestName, "");
        });
        // Without a stored bill an empty header takes its place, so the expectations below fail
        // instead of the test breaking off.
        const TrackHeader theirs = Table_Stored(till, 1).value_or(TrackHeader{});
        EXPECT_EQ(theirs.Covers, 3);
        // Three covers at 1,50 make 4,50, although nothing was ordered: the charge alone keeps the
        // bill.
        EXPECT_EQ(theirs.RunningTotal, 3 * 150);
        EXPECT_STREQ(theirs.GuestName, "DURAND");
    });
}

// At 12:05 the guest of 12:00 hasn't come and the one of 13:30 is early. The first pass declines
// both, and the table opens without a booking; the second declines the first and seats DURAND. The
// guest of 14:30 must not be offered in either pass.
TEST(Reservations, WhoComesLaterIsToldAfterOneWhoStayedAway) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        till.Do([] {
            for (const auto& [time, name] : {std::pair(1200, "MARTIN"), {1330, "DURAND"}, {1430, "PETIT"}}) {
                ReservationEntry entry;
                entry.Record.Date = 270115;
                // Times are numbers of the form hhmm: 1330 is half past one.
                entry.Record.Time = static_cast<uint16_t>(time);
                entry.Record.Table = 1;
                std::strcpy(entry.Record.Name, name);
                EXPECT_TRUE(Reservation_Write(entry));
            }
        });
        till.Touch(ReservationsZones::Back);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        for (const uint8_t answer : {ReservationCheckZones::Others, ReservationCheckZones::Arrived}) {
            Table_Touch(till, 1);
            EXPECT_TRUE(till.Shows("MARTIN"));
            till.Touch(ReservationCheckZones::Others);
            EXPECT_TRUE(till.Shows("DURAND"));
            till.Touch(answer);
            EXPECT_FALSE(till.Shows("PETIT")) << "who comes after them";
            // The table was opened for guests without a booking, and has to be left before it is
            // touched again.
            if (answer == ReservationCheckZones::Others) till.TouchKey(Command::Done);
        }
        till.Do([&] { EXPECT_STREQ(till.Records().Bill.GuestName, "DURAND"); });
        // MARTIN and PETIT remain. To decline a booking doesn't erase it; DURAND alone is gone, as
        // he was seated.
        EXPECT_EQ(Booked(till), 2u);
    });
}

void FillFirstRoom(uint16_t tables) { // beside those that it has, numbered from 101 on
    constexpr int perRow = 10, width = 10, height = 14;
    constexpr Point corner{620, 530};
    const uint16_t number = KeyPage_Number(KeyPage::Room);
    KeypadLayoutRecord room;
    ASSERT_TRUE(Keypad_Read(room, number));
    // Works on a copy that can grow, because the keys of the record lie in an array of fixed size.
    std::vector<KeypadKey> keys(room.Own().begin(), room.Own().end());
    // An existing table serves as the pattern, so the new ones differ from it just in number and
    // place. The room must have at least one.
    KeypadKey table = *std::ranges::find(keys, Command::Track, &KeypadKey::Kind);
    for (uint16_t i = 0; i < tables; ++i) {
        // Ten tables fill a row. For i = 79 the column is 9 and the row 7, so x = 620 + 90 = 710
        // and y = 530 + 98 = 628.
        const auto x = static_cast<uint16_t>(corner.X + i % perRow * width);
        const auto y = static_cast<uint16_t>(corner.Y + i / perRow * height);
        table.Value = 101 + i;
        // The far edges belong to the key, hence the - 1: the first key covers x from 620 to 629
        // and its neighbour starts at 630.
        table.Place = {x, y, static_cast<uint16_t>(x + width - 1), static_cast<uint16_t>(y + height - 1)};
        keys.push_back(table);
    }
    // Taken before the other keys are added, since KeyCount covers the page's own keys alone.
    const auto own = static_cast<uint16_t>(keys.size());
    // All() holds further keys behind the page's own, and they must stay behind the new ones. The
    // old KeyCount still marks where they begin, so it may not be changed before this line.
    keys.insert(keys.end(), room.All().begin() + room.KeyCount, room.All().end());
    // Has to come before the copy, which would otherwise write past the end of the array.
    ASSERT_LE(keys.size(), std::size(room.Keys));
    std::ranges::copy(keys, room.Keys);
    room.KeyCount = own;
    EXPECT_TRUE(Keypad_Write(room, number));
}

TEST(Reservations, AnyTableOfALargeTerraceCanBeBooked) {
    constexpr uint16_t tables = 80;
    // Lies in the last of the 80 keys, which covers 710 to 719 across and 628 to 641 down and has
    // the number 101 + 79 = 180.
    constexpr Point last{715, 635};
    TillFolder().Run([](Till& till) {
        // The room is filled before the book is opened, so that the plan of tables is drawn from
        // the full room.
        till.Do([] { FillFirstRoom(tables); });
        OpenBook(till);
        till.TouchButton(ReservationsZones::NewIn);
        till.Touch(ReservationEditorZones::Table);
        till.TouchAt(last);
        EXPECT_EQ(till.Screen(), Screens::Reservations);
        EXPECT_TRUE(till.Shows("180"));
    });
}

// Guests who have already bought something at the bar go to their table, and the open sale goes
// with them. If the tables are joined, table 1 is the booked one but 2 is the head, so the bill
// has to be found under 2.
TEST(Reservations, TheGuestComesFromTheBarToJoinedTables) {
    for (const bool areJoined : {false, true})
        TillFolder().Run([=](Till& till) {
            OpenBook(till);
            Reserve(till, "DURAND");
            till.Touch(ReservationsZones::Back);
            // The first number becomes the head of the group, here table 2.
            if (areJoined) till.Do([] { EXPECT_TRUE(Bills().Link(LinkAction::Link, std::array<uint16_t, 2>{2, 1})); });
            till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
            till.TouchText("Noisette");
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
            // Touched with the Noisette still in the open sale. First comes the question about the
            // booking, then the one that is answered with yes below.
            till.TouchKey(Command::Track, 1);
            till.Touch(ReservationCheckZones::Arrived);
            till.Answer(true);
            till.TouchKey(Command::Done);
            const TrackHeader bill = Table_Stored(till, areJoined ? 2 : 1).value_or(TrackHeader{});
            EXPECT_EQ(bill.Covers, 3);
            EXPECT_EQ(bill.RowCount, 2);
            // The Noisette of 2,10 from the bar, taken over once.
            EXPECT_EQ(bill.RunningTotal, 210);
            EXPECT_STREQ(bill.GuestName, "DURAND");
            EXPECT_EQ(bill.Owner, areJoined ? HeadOfGroup : 0);
            EXPECT_EQ(Booked(till), 0u);
        });
}

// The booking is for table 1, but the guests are looked for at table 2. With head 1 the booked
// table leads the group, with head 2 it is the other one; both ways the booking must be told and
// the bill stored at the head.
TEST(Reservations, AreToldAtEachOfTheirJoinedTables) {
    for (const uint16_t head : {1, 2})
        TillFolder().Run([=](Till& till) {
            OpenBook(till);
            Reserve(till, "DURAND");
            till.Touch(ReservationsZones::Back);
            till.Do([=] {
                // 3 - head is the other table: 2 for head 1, and 1 for head 2.
                const uint16_t tables[] = {head, static_cast<uint16_t>(3 - head)};
                EXPECT_TRUE(Bills().Link(LinkAction::Link, tables));
            });
            // The handheld, too, asks for table 2 and must hear of the booking of table 1.
            EXPECT_EQ(Handheld(Handheld::Listen(till), 1, 1).Ask(TableRequest, 2),
                      static_cast<int>(HxuStatus::Reserved));
            till.TouchKey(Command::Track, 2);
            till.Touch(ReservationCheckZones::Arrived);
            till.TouchText("Noisette");
            till.TouchKey(Command::Done);
            const TrackHeader bill = Table_Stored(till, head).value_or(TrackHeader{});
            EXPECT_EQ(bill.Covers, 3);
            EXPECT_STREQ(bill.GuestName, "DURAND");
            EXPECT_EQ(Booked(till), 0u);
        });
}

// The customer comes with the booking, and his discount must apply to every order of the table
// without being taken twice. Each way brings the first order to the table by another path; later
// visits go through the till.
TEST(Reservations, ARegularGetsHerDiscountOnceAtAnyTable) {
    static constexpr uint16_t regular = 1, cappuccino = 105;
    enum Way { ATable, JoinedTables, FromAHandheld, FromTheBar };
    for (const Way way : {ATable, JoinedTables, FromAHandheld, FromTheBar})
        TillFolder().Run([=](Till& till) {
            OpenBook(till);
            Reserve(till, "DURAND");
            till.Do([=] {
                CCustomerCursor customer;
                customer.Read(regular);
                // In hundredths of a percent: 500 is 5 %, so a Cappuccino of 4,20 costs 3,99.
                customer.Record.Discount = 500;
                EXPECT_TRUE(customer.Write(regular));
                ReservationEntry booked = DayBook::OfAllDays().All.at(0);
                // Has to be in the booking before the guests are seated, as the seating passes the
                // record on.
                booked.Record.Customer = regular;
                EXPECT_TRUE(Reservation_Write(booked));
                const uint16_t tables[] = {1, 2};
                // Joins the tables for that one way; for the others the left side is true already
                // and Link isn't called.
                EXPECT_TRUE(way != JoinedTables || Bills().Link(LinkAction::Link, tables));
                EXPECT_EQ(Reservation_Seat(booked.Record), Seated::Yes);
            });
            till.Touch(ReservationsZones::Back);
            till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
            for (int visit = 1; visit <= 3; ++visit) {
                if (way == FromAHandheld && visit == 1) {
                    Handheld terminal(Handheld::Listen(till), 1, 1);
                    HxuOrder order = terminal.Open(1);
                    Handheld::Add(order, RowType::Item, cappuccino);
                    EXPECT_EQ(terminal.Order(order), 0);
                } else if (way == FromTheBar && visit == 1) {
                    till.TouchText("Cappuccino");
                    // The customer is named at the bar as well, although the booking names the
                    // same one. This is where the discount could be counted twice.
                    Serving(till, "").Post(Command::Customer, regular);
                    Table_Touch(till, 1);
                    till.Answer(true);
                    till.TouchText("Cappuccino"); // at once
                    till.TouchKey(Command::Done);
                    // Two Cappuccinos are on the bill after this one pass, one from the bar and
                    // one from the table, so the total to expect is 2 * 399 = 798.
                    ++visit;
                } else {
                    Table_Order(till, 1, {"Cappuccino"});
                }
                // Each visit adds one Cappuccino at 3,99. A discount taken twice would bring the
                // first total below 399, a forgotten one would leave it at 420.
                EXPECT_EQ(Table_Total(till, 1), 399 * visit) << way;
            }
        });
}

// The guest sits down at his booked table 1, then joins friends at table 2, whose bill has no
// name. His name must survive the move, or nobody finds him there.
TEST(Reservations, TheGuestIsFoundByNameAtTheTableOfHisFriends) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.Touch(ReservationsZones::Back);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        Table_Order(till, 2, {"Noisette"});
        Table_Touch(till, 1);
        till.Touch(ReservationCheckZones::Arrived);
        till.TouchText("Cappuccino");
        // Touching table 2 while the bill of table 1 is open offers to move there, and the yes
        // below accepts.
        Table_Touch(till, 2);
        till.Answer(true);
        till.TouchKey(Command::Done);
        const TrackHeader bill = Table_Stored(till, 2).value_or(TrackHeader{});
        // The Noisette of the friends and his Cappuccino: 2,10 + 4,20 = 6,30.
        EXPECT_EQ(bill.RunningTotal, 630);
        EXPECT_STREQ(bill.GuestName, "DURAND");
    });
}

// One drink is split from the bill of table 2 and sent to the booked table 1. The booking must be
// asked about in the middle of the split, and used up as if he had come in by the door.
TEST(Reservations, AGuestWhoLeavesHisFriendsForTheTableThatHeHasBookedHasCome) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.Touch(ReservationsZones::Back);
        till.TouchKey(Command::LinkPage, KeyPage::FirstChoice);
        Table_Order(till, 2, {"Noisette", "Cappuccino"});
        Table_Touch(till, 2);
        till.TouchKey(Command::Store);
        till.TouchText("Noisette");
        till.TouchButton(SplitKeys::MoveToPart);
        // The number of the table is typed before the key that sends the part there.
        till.TouchDigits("1");
        till.TouchButton(SplitKeys::ToTable);
        till.Touch(ReservationCheckZones::Arrived);
        till.Answer(true);
        const TrackHeader bill = Table_Stored(till, 1).value_or(TrackHeader{});
        // Just the Noisette has moved; the Cappuccino stays with the friends.
        EXPECT_EQ(bill.RunningTotal, 210);
        EXPECT_STREQ(bill.GuestName, "DURAND");
        EXPECT_EQ(Booked(till), 0u);
    });
}

TEST(Reservations, AreSeatedFromTheBook) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.TouchText("DURAND");
        till.TouchButton(ReservationEditorZones::Seat);
        // Table and covers are asked for again, and the answers count more than the booking, which
        // says table 1 and 3 covers.
        till.Type("5\r");
        till.Type("4\r");
        EXPECT_EQ(Table_Stored(till, 5).value_or(TrackHeader{}).Covers, 4);
        constexpr uint16_t billList = 0x2083, waiterOfHisOwnTables = 2;
        Handheld terminal(Handheld::Listen(till), 1, waiterOfHisOwnTables);
        // This waiter sees his own tables and has not opened table 5 himself. The table must be in
        // his list all the same, on the handheld here and in the query of the till below.
        terminal.Ask(billList, waiterOfHisOwnTables);
        EXPECT_EQ(terminal.Last.Payload.size(), 12u) << "they wait for whoever comes";
        till.Do([] {
            OpenBillsQuery his;
            his.Waiter = waiterOfHisOwnTables;
            his.Columns = {BillColumn::Number};
            EXPECT_EQ(OpenBills_List(his).size(), 1u);
        });

        Reserve(till, "MARTIN");
        till.TouchText("MARTIN");
        till.TouchButton(ReservationEditorZones::Seat);
        // Table 5 still has the guests from above.
        till.Type("5\r");
        till.Type("2\r");
        EXPECT_TRUE(till.Shows("the table is taken"));
        Picture_Keep(till, "reservation-taken");
        till.Answer(true);
        // The refused booking must leave the bill as it was: still 4 covers, not 2.
        EXPECT_EQ(Table_Stored(till, 5).value_or(TrackHeader{}).Covers, 4);
    });
}

// The handheld first hears that the table is booked and may then insist. Once an order is stored,
// the same request must be answered with the bill and no longer with the booking.
TEST(Reservations, AHandheldIsToldUntilSomebodySitsThere) {
    constexpr uint16_t openAllTheSame = 0x200C, noisette = 103;
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        Handheld terminal(Handheld::Listen(till), 1, 1);
        EXPECT_EQ(terminal.Ask(TableRequest, 1), static_cast<int>(HxuStatus::Reserved));
        // The other request skips the warning, and the table counts as free because it has no bill
        // yet.
        EXPECT_EQ(terminal.Ask(openAllTheSame, 1), static_cast<int>(HxuStatus::Free));
        HxuOrder order{};
        // The order is put together by hand for table 1, as no bill was handed to the terminal
        // that it could continue.
        order.Number = 1;
        Handheld::Add(order, RowType::Item, noisette);
        EXPECT_EQ(terminal.Order(order), 0);
        EXPECT_EQ(terminal.Ask(TableRequest, 1), static_cast<int>(HxuStatus::BillFollows));
    });
}

// Turns the printer for tickets into one on the network, so that a FakeDevice can play its part.
// Has to run before the first print, and inside Do like other work on the records.
void UseLanPrinter() {
    CPrinterCursor printer;
    EXPECT_TRUE(printer.Read(::Setup().TicketPrinter));
    printer.Record.PortType = static_cast<uint8_t>(PortKind::Lan);
    printer.Record.Port = 1;
    printer.Record.TimeOut = 5000; // on a busy machine
    EXPECT_TRUE(printer.Write());
}

// The paper ends after three of five tickets. When it is printed again, the till must go on with
// the fourth instead of starting over, which the number of sheets tells in the end.
TEST(Reservations, TicketsGoOnWhereThePaperEnded) {
    constexpr size_t guests = 5;
    TillFolder().Run([](Till& till) {
        // Atomic, because the test refills it while the device may be answering.
        std::atomic<int> ticketsLeft = 3;
        char lastAsked = 0;
        FakeDevice printer(false, [&](std::string& arrived) -> std::optional<std::string> {
            // The status request of ESC/POS printers, DLE EOT, followed by one byte that says what
            // is asked: 1 for the printer, 4 for the paper. In the answer, 0x12 are the bits that
            // are always set.
            constexpr std::string_view question = "\x10\x04";
            constexpr char isReady = 1, isPaperIn = 4, ready = 0x12, offLine = 0x08, isOut = 0x20;
            // Waits until the byte behind the question has arrived, too. The size is checked
            // first, so that there is a last byte to cut off.
            if (arrived.size() <= question.size() || !arrived.substr(0, arrived.size() - 1).ends_with(question))
                return "";
            const char asked = arrived.back();
            // Forgets what was answered, or the next bytes would find the old question again.
            arrived.clear();
            const bool isForNext = std::exchange(lastAsked, asked) != isPaperIn; // else it ends the one before
            // Counts a ticket when the till asks before printing it. From 3 this gives 2, 1 and 0
            // for the tickets that are printed; the fourth makes it -1, and the printer is off
            // line and out of paper.
            if (asked == isReady && isForNext) ticketsLeft--;
            if (asked == isReady) return std::string(1, ticketsLeft >= 0 ? ready : ready | offLine);
            return std::string(1, ticketsLeft < 0 ? ready | isOut : +ready);
        });
        till.Do([] {
            UseLanPrinter();
            for (uint32_t guest = 0; guest < guests; ++guest) {
                ReservationEntry entry;
                // Gives each entry an identity of its own, so that five are stored and none
                // replaces another.
                entry.Record.IdTime = guest + 1; // as from other tills
                entry.Record.IdDate = entry.Record.Date = 270115;
                entry.Record.Time = 1230;
                EXPECT_TRUE(Reservation_Write(entry));
            }
        });
        OpenBook(till);
        const auto print = [&] {
            till.TouchButton(ReservationsZones::PrintMenu);
            till.TouchButton(ReservationsZones::PrintTickets);
        };
        print();
        EXPECT_TRUE(till.HasBox());
        while (till.HasBox()) till.Answer(true);
        // New paper, enough for all five, so that tickets printed twice would come out and be
        // counted.
        ticketsLeft = guests;
        print();
        EXPECT_FALSE(till.HasBox());
        // Three from the first attempt and two from the second. Starting over would give 3 + 5 =
        // 8.
        EXPECT_EQ(PaperStrip(printer.Unplug(), 42).Sheets().size(), +guests);
    });
}

TEST(Reservations, TheListOfAShortSecondServiceIsPrinted) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            // Starts from the current times, so that nothing but the hours shown is replaced.
            RangeTimes times(ServiceRanges::Current());
            // The second service has two times and the first has three, so the list must not count
            // on both being of the same length.
            times.Shown = {{{1100, 1130, 1200}, {1300, 1330}}};
            EXPECT_TRUE(ServiceRanges::Replace(times.Image()));
            for (const auto& [time, name] : {std::pair(1200, "MARTIN"), std::pair(1300, "DURAND")}) {
                ReservationEntry entry;
                entry.Record.Date = 270115;
                entry.Record.Time = static_cast<uint16_t>(time);
                // The comparison gives the index of the service: 0 for MARTIN at 12:00, 1 for
                // DURAND at 13:00.
                entry.Record.Service = time == 1300;
                std::strcpy(entry.Record.Name, name);
                EXPECT_TRUE(Reservation_Write(entry));
            }
        });
        // Opened after the new times are stored, so that the book shows them.
        OpenBook(till);
        till.TouchButton(ReservationsZones::SecondService);
        EXPECT_FALSE(till.Shows("MARTIN"));
        till.TouchButton(ReservationsZones::PrintMenu);
        till.TouchButton(ReservationsZones::PrintList);
        const std::string list = Books_Of(till).Receipts.back();
        // The list must hold the guest of the service that is shown and leave out the other one.
        EXPECT_TRUE(list.find("DURAND") != list.npos && list.find("MARTIN") == list.npos) << list;
    });
}

TEST(Reservations, AListThatMayBeCutOffIsTold) {
    TillFolder().Run([](Till& till) {
        // Answers the three bytes of a status question as a ready printer, then breaks off as soon
        // as more than that arrives at once. To the till the printer looks fine until the list
        // itself is sent.
        const FakeDevice losesItsPower(false, [](std::string& arrived) -> std::optional<std::string> {
            if (constexpr size_t question = 3; arrived.size() > question) return std::nullopt;
            // The comma empties the buffer before the answer is returned, so that the next
            // question is counted from zero.
            return arrived.clear(), "\x12";
        });
        till.Do(UseLanPrinter);
        OpenBook(till);
        Reserve(till, "DURAND");
        till.TouchButton(ReservationsZones::PrintMenu);
        till.TouchButton(ReservationsZones::PrintList);
        // The till can't know how much came out before the connection was lost, so it sends the
        // waiter to look instead of claiming success or failure.
        EXPECT_TRUE(till.Shows("look at its paper")) << testing::PrintToString(till.Texts());
        till.Answer(true);
    });
}

TEST(Reservations, AreFoundInTheListAndErased) {
    TillFolder().Run([](Till& till) {
        OpenBook(till);
        Reserve(till, "DURAND");
        till.Do([] {
            // A changed copy of the stored entry. It keeps its identity, so writing it replaces
            // the booking instead of adding a second.
            ReservationEntry guests = DayBook::OfAllDays().All.at(0);
            std::strcpy(guests.Record.Phone, "06 55 66 77 88");
            EXPECT_TRUE(Reservation_Write(guests));
        });
        till.TouchButton(ReservationsZones::List);
        till.TouchButton(ReservationListZones::FindPhone);
        // The record has spaces between the digits and the typed number has none; both must match.
        till.Type("0655667788\r");
        EXPECT_TRUE(till.Shows("DURAND"));
        till.TouchButton(ReservationListZones::FindName);
        // Stands in the middle of DURAND, so the search by name can't be limited to how a name
        // begins.
        till.Type("RAN\r");
        till.TouchText("DURAND");
        Picture_Keep(till, "reservationlist");
        till.TouchButton(ReservationListZones::Erase);
        // Erasing takes two answers, and the entry is counted after the second.
        till.Answer(true);
        till.Answer(true);
        EXPECT_EQ(Booked(till), 0u);
    });
}

// The second run starts the till again in the same folder, so the changed time can come from
// nowhere but what Save has stored.
TEST(Reservations, TheTimesOfAServiceAreChangedForGood) {
    TillFolder folder;
    folder.Run([](Till& till) {
        OpenBook(till);
        till.TouchButton(ReservationsZones::Ranges);
        // Chooses the time to change: 19:00 is where the second service starts, which is why
        // SecondStart is read in the end.
        till.TouchText("19:00");
        Picture_Keep(till, "reservationranges");
        till.Touch(ReservationRangesZones::Edit);
        // Typed without a colon, in the form hhmm in which it is also stored.
        till.Type("1845\r");
        till.Touch(ReservationRangesZones::Save);
    });
    folder.Run([](Till& till) { till.Do([] { EXPECT_EQ(ServiceRanges::Current().SecondStart(), 1845); }); });
}

} // namespace
