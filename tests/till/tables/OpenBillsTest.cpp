// Looking at tables without taking them.
#include "till/TableHand.h"

#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/records/Customers.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "platform/Clock.h"
#include "sale/order/NextCourse.h"
#include "sale/table/lists/OpenBills.h"
#include "till/SecondTap.h"
#include "till/Serving.h"
#include "zones/OpenTracksZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"
#include "zones/TablePreviewZones.h"

#include <fstream>

namespace {

// Both runs share one folder, so the bills that the first run stores are there when the second one
// starts the till again.
TEST(OpenBills, AreListedAndOpenedFromTheStartScreen) {
    TillFolder folder;
    folder.Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino"});
        Table_Order(till, 7, {"Café viennois", "Cappuccino"});
    });
    folder.Run([](Till& till) {
        till.TouchAt({900, 100});
        till.Type("1234\r");
        ASSERT_EQ(till.Screen(), Screens::OpenTracks);
        // The sum of both tables: 4,20 for the Cappuccino of table 4, and 4,20 + 4,60 = 8,80 for
        // table 7, make 13,00.
        EXPECT_TRUE(till.Shows("13,00"));
        // Picks table 7: its 8,80 ends in ,80, while 4,20 and the sum of 13,00 don't.
        till.TouchText(",80");
        Picture_Keep(till, "openbills");
        // The temporary stream is closed at the end of this statement, so the state is in the file
        // before Print is touched.
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        till.TouchButton(OpenTracksZones::Print);
        EXPECT_TRUE(till.Shows("no paper")) << "nobody need change a setting";
        till.Answer(true);
        till.TouchButton(OpenTracksZones::Open);
        EXPECT_EQ(till.Screen(), Screens::Sales);
        TapAgain(till);
        EXPECT_FALSE(till.HasBox()) << "a finger that taps twice hits the key of the receipt";
        till.Do([&] { EXPECT_EQ(till.Records().Bill.Number, 7); });
        // Looked up while the sales page is shown, because the place is needed later, when the
        // list covers it. The copy of the place stays good after the page has changed. The page
        // must have a digit key, or there is nothing to dereference.
        const auto digit = std::ranges::find(till.Records().KeyPage.Own(), Command::Digit, &KeypadKey::Kind);
        const Rect place = digit->Place;
        till.TouchKey(Command::Done);
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::OpenTracks); });
        till.TouchText(",80");
        till.Do([&] { // the other hand is faster than the page
            const TouchZone open = ScreenLayout_Zone(OpenTracksZones::Open);
            // Both presses are posted back to back, without waiting for the sales screen in
            // between. The first hits Open, 9 units inside its corner. The second hits the place
            // of the digit key, which belongs to the page that Open has yet to bring.
            for (const Point at : {Point{open.X0 + 9, open.Y0 + 9}, Point{place.X0 + 9, place.Y0 + 9}})
                App.Touches.Post({static_cast<int16_t>(at.X), static_cast<int16_t>(at.Y), TouchPhase::Press});
        });
        // A digit in the entry proves that the second press was kept and went to the new page,
        // instead of being dropped or given to the list.
        till.Do([&] { EXPECT_NE(till.Records().Entry.DigitsTyped, 0); });
    });
}

// A number typed before the key of the open bills opens that bill at once, so the list is never
// seen. This is tried for tables (kind 0) and for parcels (kind 1), with the same number 7, so
// that the kind alone tells the two bills apart.
TEST(OpenBills, OneIsOpenedByTheNumberThatIsTypedBeforeTheirKey) {
    constexpr uint32_t openBills = 0xE001;
    constexpr uint8_t takeAway = 1;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        for (const uint8_t kind : {uint8_t{0}, takeAway}) {
            till.Do([=] {
                CTrackSetupCursor tables = TrackSetup_Of(0), parcels = TrackSetup_Of(takeAway);
                // The key holds the kind plus one: 1 for tables, 2 for parcels. All quick buttons
                // are set alike, so it doesn't matter which of them the page uses.
                for (QuickButton& key : tables.Record.QuickButtons) key.Track = kind + 1;
                // Without a request for the guest, the Cappuccino can follow at once in the pass
                // for parcels. The next test types a name at that point.
                parcels.Record.GuestRequest = 0;
                EXPECT_TRUE(tables.Write() && parcels.Write());
            });
            till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
            waiter.Type("7");
            till.TouchKey(Command::LinkPage, openBills);
            EXPECT_EQ(till.Screen(), Screens::Sales);
            // The unary plus makes ints of the small fields. Both pairs then have the same type,
            // and a failure prints numbers instead of characters.
            EXPECT_EQ(std::pair(+waiter.Bill().Kind, +waiter.Bill().Number), std::pair(+kind, 7));
            till.TouchText("Cappuccino");
            // Puts the bill away, so that the next pass starts without an open one.
            till.TouchKey(Command::Done);
        }
    });
}

TEST(OpenBills, TellWhoFetchesAParcel) {
    constexpr uint16_t number = 5;
    constexpr uint8_t takeAway = 1;
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.Do([&] {
            // The last argument packs the kind into the upper half and the number into the lower
            // 16 bits: 1 << 16 | 5 is 65541.
            Screen_Post(till.Records().Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, number,
                        takeAway << 16 | number);
        });
        till.Type("petit\r");
        EXPECT_TRUE(till.Shows("petit")) << "beside the number of his bill";
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
        till.Do([&] {
            // Set before the list is opened, because the parcel is of kind 1 and would not be
            // among the tables of kind 0.
            till.Records().Event.TrackKind = takeAway;
            Screen_GoTo(till.Records().Event, Screens::OpenTracks);
        });
        EXPECT_TRUE(till.Shows("petit"));
    });
}

TEST(OpenBills, AreFoundByTheTelephoneOfWhoeverAsksForHisFood) {
    constexpr uint16_t regular = 13;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            CCustomerCursor customer;
            CTrackSetupCursor tables = TrackSetup_Of(0);
            ASSERT_TRUE(customer.Read(regular));
            std::strcpy(customer.Record.Telephone1, "06 55 66 77 88");
            // The column must be part of the list, as its heading is touched further down.
            tables.Record.InfoColumns[0] = BillColumn::Telephone;
            EXPECT_TRUE(customer.Write() && tables.Write());
        });
        Serving waiter(till);
        waiter.OpenTable("4");
        // The customer goes onto the bill while the table is open; his telephone number reaches
        // the list through him.
        waiter.Post(Command::Customer, regular);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Done);
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::OpenTracks); });
        till.TouchText("TEL. #");
        till.TouchButton(OpenTracksZones::Search);
        // Typed without the spaces that the record has, so the search must compare the digits and
        // not the text as it is written.
        till.Type("0655667788\r");
        EXPECT_TRUE(till.Shows("06 55 66 77 88")) << testing::PrintToString(till.Texts());
    });
}

// The bill disappears between the press on Open and the moment when the till acts on it. The till
// must then stay in the list and read it anew, instead of opening an empty table 7.
TEST(OpenBills, OneThatIsClosedElsewhereUnderTheFingerIsNotOpened) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino"});
        Table_Order(till, 7, {"Café viennois", "Cappuccino"});
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::OpenTracks); });
        till.TouchText(",80");
        till.Do([] {
            // Static, so that the lambda below can use it without a capture.
            static const auto services = BackgroundTick.Call;
            const TouchZone open = ScreenLayout_Zone(OpenTracksZones::Open);
            App.Touches.Post({static_cast<int16_t>(open.X0 + 9), static_cast<int16_t>(open.Y0 + 9), TouchPhase::Press});
            BackgroundTick.Call = [] { // once the touch is taken
                // Put back first, so that the bill is deleted in a single tick and later ticks run
                // as usual.
                BackgroundTick.Call = services;
                // The usual work of this tick is still done; just its result is replaced by the
                // one below, which reports the deleted bill.
                services();
                Track_DeleteForGood(0, 7);
                return TickResult::BillsChanged;
            };
        });
        EXPECT_EQ(till.Screen(), Screens::OpenTracks);
        EXPECT_FALSE(till.Shows("8,80"));
    });
}

TEST(OpenBills, TellAManagerWhoHasToTakeASaleThatWaits) {
    TillFolder().Run([](Till& till) {
        // Sold without opening a table, so the sale waits under the name of its waiter and not
        // under a table number.
        Serving(till, "3333").Sell("Coffee", "Cappuccino");
        Serving(till, "").Function(Command::Quit);
        // No Return follows the code here: the touch on the start screen takes what has been
        // typed.
        till.Type("1234");
        till.Touch(StartZones::OpenBills);
        // Compares whole texts, so it would find a time column of exactly 00:00, as a sale without
        // a time of opening would show.
        EXPECT_EQ(std::ranges::count(till.Texts(), "00:00"), 0) << "it didn't begin at midnight";
        till.TouchText("Léa");
        till.TouchButton(OpenTracksZones::Open);
        EXPECT_TRUE(till.Shows("Camille (needs: Léa)"));
    });
}

TEST(OpenBills, AreLookedAtAnewEachMinute) { // some have waited too long by then
    TillFolder().Run([](Till& till) {
        till.Type("2222\r");
        Table_Order(till, 4, {"Cappuccino"});
        till.Do([&] { Screen_GoTo(till.Records().Event, Screens::OpenTracks); });
        EXPECT_TRUE(till.Shows(",20"));
        till.Do([] {
            // The bill is deleted behind the back of the list, before the clock moves on. Nothing
            // but the new minute makes the list look again, and by then the bill is gone.
            Track_DeleteForGood(0, 4);
            WallClock_Set(WallClock_Now() + std::chrono::minutes(1));
        });
        EXPECT_FALSE(till.Shows(",20"));
    });
}

TEST(OpenBills, StandInTheOrderInWhichTheyWereOpenedAlsoAfterMidnight) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        // Table 7 is opened at 23:05 on the 15th, table 4 at 00:05 on the 16th. Sorted by the hour
        // alone, or by number, table 4 would come first; the date has to count for 7, 4 to come
        // out.
        for (const auto& [day, hour, table] : {std::tuple(15u, 23u, 7u), {16u, 0u, 4u}}) {
            till.Do(
                [&] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = hour, .Day = day, .Month = 1, .Year = 27}); });
            Table_Order(till, table, {"Cappuccino"});
        }
        till.Do([] {
            for (const BillColumn time : {BillColumn::Opened, BillColumn::Changed}) {
                OpenBillsQuery query;
                // With the time as the sole column, neither number nor amount can decide the
                // order.
                query.Columns = {time};
                std::vector<uint16_t> tables;
                for (const OpenBillLine& line : OpenBills_List(query)) tables.push_back(line.Number);
                EXPECT_EQ(tables, (std::vector<uint16_t>{7, 4}));
            }
        });
    });
}

TEST(OpenBills, WaitForTheNextWaiterWhereEachSignsOffWithHisBill) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            SetupEdit settings;
            settings->LogonMode = Logon::Automatic;
            settings->CounterModeWindow = 1;
            // Makes the list the screen that follows the sign-on, which the first assertion below
            // relies on.
            SystemData_SetOpenTracksHome(true);
        });
        till.Type("1234\r");
        ASSERT_EQ(till.Screen(), Screens::OpenTracks);
        till.TouchButton(OpenTracksZones::Exit);
        till.TouchText("Noisette");
        till.TouchKey(Command::Document, 1);
        ASSERT_EQ(till.Screen(), Screens::LastSale);
        till.TouchAt({100, 100});
        // The list is the home of a waiter who has signed on. After this sale nobody is, so the
        // till waits at the sales page instead.
        EXPECT_EQ(till.Screen(), Screens::Sales);
        EXPECT_EQ(till.Records().Bill.CurrentOperator, 0);
    });
}

TEST(TablePreview, ShowsTheOrderBeforeTheTableIsTaken) {
    TillFolder().Run([](Till& till) {
        till.Do(Tables_AreLookedAtFirst);
        till.Type("1234\r");
        Table_Order(till, 4, {"Cappuccino", "Café viennois"});
        Table_Touch(till, 4);
        Picture_Keep(till, "preview");
        EXPECT_TRUE(till.Shows("8,80"));
        till.Touch(TablePreviewZones::Back);
        // Looking must not load anything: after Back, the current bill has no rows.
        till.Do([&] { EXPECT_EQ(till.Records().Bill.RowCount, 0); });
        till.TouchKey(Command::Track, 4);
        // Taking the table needs this second step; the key of the table alone leads to the preview
        // again.
        till.Touch(TablePreviewZones::Open);
        till.Do([&] { EXPECT_EQ(till.Records().Bill.Number, 4); });
    });
}

// The preview is opened first and a colleague calls the next course afterwards, so what it shows
// is out of date when CallNext is touched. The till has to compare with the stored bill and ask,
// instead of calling one course more.
TEST(TablePreview, CallsNoCourseThatAColleagueHasCalledMeanwhile) {
    TillFolder().Run([](Till& till) {
        till.Do(Tables_AreLookedAtFirst);
        Serving waiter(till);
        waiter.OpenTable("5");
        for (const auto& [group, dish] :
             {std::pair("Starters", "Terrine"), {"Mains", "Poulet"}, {"Desserts", "Tarte"}}) {
            // Starts a new course before each dish, so the bill has three and at least one is left
            // to be called.
            waiter.Post(Command::CourseLevel);
            waiter.Sell(group, dish);
        }
        till.TouchKey(Command::Done);
        // Counts in the stored bill and not on the screen, since that is where the calls of both
        // hands meet.
        const auto called = [&] {
            TrackRecord bill{};
            till.Do([&] { EXPECT_TRUE(Track_Load(0, 5, bill)); });
            return std::ranges::count_if(
                Rows(bill), [](const TrackRow& row) { return Is(row, RowType::Course) && row.Amount == CourseCalled; });
        };
        const auto before = called();
        Table_Touch(till, 5);
        till.Do([] {
            TrackRecord bill{};
            EXPECT_TRUE(Track_Load(0, 5, bill) && Track_FireNextCourse(bill));
            // Firing leaves the row at CourseFired, which called() doesn't count. Turned into
            // CourseCalled, it looks as if the colleague's call were complete.
            for (TrackRow& row : Rows(bill))
                if (Is(row, RowType::Course) && row.Amount == CourseFired) row.Amount = CourseCalled;
            EXPECT_TRUE(Track_Save(0, 5, bill));
        });
        till.Touch(TablePreviewZones::CallNext);
        EXPECT_TRUE(till.HasBox());
        till.Answer(true);
        // The one more is the colleague's. Had the preview called a course as well, it would be
        // before + 2.
        EXPECT_EQ(called(), before + 1);
    });
}

} // namespace
