// A client that sold alone while its server was away, or comes back on a new disk.
#include "net/client/Away.h"
#include "Files.h"
#include "bill/BillDesk.h"
#include "bill/EqualSplit.h"
#include "bill/stock/StockControl.h"
#include "customers/CustomerPages.h"
#include "customers/accounts/AccountLoan.h"
#include "customers/accounts/Payments.h"
#include "customers/cards/CardOperations.h"
#include "customers/cash/CashDesk.h"
#include "data/accounts/AccountStore.h"
#include "data/accounts/Accounts.h"
#include "data/bill/BillNumbers.h"
#include "data/cards/CardBalances.h"
#include "data/cards/CardFiles.h"
#include "data/records/Cards.h"
#include "data/records/Documents.h"
#include "data/records/Menus.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/BusinessDay.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/RestaurantData.h"
#include "journal/store/Maintenance.h"
#include "link/ServerWait.h"
#include "link/protocol/BillCommands.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/OlderTills.h"
#include "platform/Paths.h"
#include "platform/Registry.h"
#include "reports/PostedRequests.h"
#include "reports/archive/ReportArchive.h"
#include "reports/booking/Deposits.h"
#include "reports/stats/StatFile.h"
#include "sale/close/DocumentQueue.h"
#include "sale/reservations/ReservationDesk.h"
#include "till/Days.h"
#include "till/SettingsHand.h"
#include "till/Technician.h"
#include "till/link/Staff.h"
#include "till/reports/Manager.h"
#include "zones/FirstStartZones.h"
#include "zones/PosRoleZones.h"

namespace {

using namespace Staff;

// One switch for both directions, to be called inside Do. Away_Begin or Away_End comes first,
// while the setup still has the old role. Then both flags get the same value: true makes the till
// its own server, false makes it a client again.
void StandAlone(bool alone) {
    EXPECT_TRUE(alone ? Away_Begin() : Away_End());
    SetupEdit setup;
    setup->Server = setup->OwnNumberAddress = alone;
}

// The server is off, and the client sells alone from its next start on.
void GoAlone(LinkedTills& shop, bool isStartedAnew = false) {
    // The server goes first, so that nothing more can pass between the two while the client
    // changes its role.
    shop.Server.Kill();
    // With isStartedAnew the client begins its time alone in a process that has never reached the
    // server. Otherwise it is the one that has just lost it.
    if (isStartedAnew) shop.Client.Kill(), shop.Client.Start();
    shop.Client.Do([port = shop.ServerPort()] {
        StandAlone(true);
        Registry_Write("Comm\\PosLink", "Port", std::to_string(port)); // it serves itself now
        const StatFile own(CSetupList::Of(false, StatSite::Till).Folder, StatKind::Payment);
        EXPECT_TRUE(own.Rows(0).empty()) << "what it sold with the server is in the server's report";
        EXPECT_TRUE(Journal_IsEmpty(Journal::Main)) << "and in its journal";
    });
    // Leaves both tills off. The callers then open the client's folder themselves with Folder.Run.
    shop.Client.Kill();
}

// The client works alone, closes its day, and is to be a client again.
template<class F> void WorkAlone(LinkedTills& shop, F work) {
    // The order is what the tests rely on: the work is done, the day is closed, the client's role
    // is restored, and then the server starts. The client stays off, so a test can still change
    // things at the server before it calls Client.Start and the two meet.
    GoAlone(shop);
    shop.Client.Folder.Run([=](Till& till) {
        work(till);
        till.Do([=] {
            // Has to come before the change of role: a till with sales in an open day is refused
            // as a client, as WhatAClientHasPaidAloneIsPaidAtItsServer shows.
            CloseBooksOf(ReportPeriod::Day);
            StandAlone(false);
        });
    });
    shop.Server.Start();
}

// The tables are open at the same time, so the numbers must differ from each other and from Table4
// to Table6. Waiting, Begun and CalledOff are the three that get a deposit of 100 when they are
// ordered.
constexpr uint32_t Table7 = 7, Table8 = 8, Divided = 9, Head = 10, Member = 11, Voided = 12, Waiting = 2, Begun = 3,
                   CalledOff = 1;

// Part counts from 0 and is the value of the button in the split menu. When one part is left,
// OpenTable leads straight to it without the menu, so the last part needs no choice.
void PayPart(Till& till, uint16_t part) {
    constexpr uint16_t confirm = 100;
    OpenTable(till, Divided);
    if (till.Screen() == Screens::SplitMenu) till.TouchButton(part), till.TouchButton(confirm); // else it is the last
    Pay(till);
}

TEST(TwoTills, WhatIsProgrammedAloneGivesWayToTheServers) {
    // Writes the same record at either till, so that both have changed menu 1 exactly once.
    static constexpr auto rename = [](const char* name) {
        auto menu = Stored<MenuRecord>(1);
        Stringx(name).CopyTo(menu.Name, '\0');
        EXPECT_TRUE(MasterEdit<MenuRecord>::Store(1, menu));
    };
    LinkedTills shop;
    WorkAlone(shop, [](Till& till) { till.Do([] { rename("Bar"); }); });
    // Has to happen while the client is still off. The count of changes can't tell which name is
    // right, and the server's must win.
    shop.Server.Do([] { rename("Evening"); }); // both have counted one change
    shop.Client.Start();
    shop.Client.Until([] { return Text(Stored<MenuRecord>(1).Name) == "Evening"; });
}

TEST(TwoTills, CashThatWasMovedAndReportedAloneIsNotReportedAgain) {
    LinkedTills shop;
    // The 1000 are in the day that WorkAlone closes before the client returns.
    WorkAlone(shop, [](Till& till) { till.Do([] { EXPECT_TRUE(CashInOut_Record(1, 1000, 3)); }); });
    shop.Client.Start();
    shop.Client.Do([] {
        // Looked at from the client after its return. A row left in here would put the same money
        // into a second report.
        const StatFile moved(CSetupList::Of(false).Folder, StatKind::WaiterDrawer);
        EXPECT_TRUE(moved.Rows(0).empty());
    });
}

// At the server the day is closed before the client is back.
TEST(TwoTills, ATableThatBothWerePaidForIsInTheReportOfTheDay) {
    // Ten tables go through the ways in which two tills can disagree: 5 is paid alone, 4 at both,
    // 8 at both but on different days, 7 is erased alone and paid at the server, 6 and 12 get
    // something new at the server afterwards, 9 is divided, 10 and 11 are linked, and 1 and 3 had
    // a deposit. Table 2 keeps its deposit and is left alone.
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    for (const uint32_t table : {Table4, Table5, Table6, Table7, Table8, Divided, Head, Voided})
        Order(shop.Client, table, "Cappuccino");
    Order(shop.Client, Waiting, "Cappuccino", "100");
    SignOn(shop.Server, Waitress);
    for (const uint32_t table : {CalledOff, Begun}) Order(shop.Server, table, "Cappuccino", "100");
    // Waits for the server's order to arrive, because the client is about to work with that table
    // on its own.
    BothSee(shop, Begun, Cappuccino);
    shop.Client.Do([] {
        constexpr std::array<uint16_t, 2> joined{Head, Member};
        EXPECT_TRUE(Bills().Link(LinkAction::Link, joined));
        EXPECT_NE(Bills().Split({0, Divided}, 2), 0);
    });
    // The halves have to be known on both sides before the server is switched off. Each is half a
    // cappuccino, 210 of 420.
    BothSee(shop, PartNumber(Divided, 2), Cappuccino / 2);
    WorkAlone(shop, [](Till& till) {
        till.Do([] { EXPECT_EQ(Deposits_Since(ReportPeriod::Day)[Cash].Amount, 0) << "the server tells of it"; });
        till.Type("1234\r");
        for (const uint32_t table : {Table4, Table5, Table6, Table8, Head, Begun}) OpenTable(till, table), Pay(till);
        till.Do([] {
            // CalledOff had a deposit, so erasing it gives 100 back out of the client's drawer.
            for (const uint32_t table : {Table7, Voided, CalledOff}) EraseBill(table);
            EXPECT_EQ(Track_NextSplitId(), 2) << "the server has given the first one";
        });
        PayPart(till, 0);
        PayPart(till, 1);
        // Six whole tables (4, 5, 6, 8, Head and Begun) and the two halves of Divided make seven
        // cappuccinos. The erased tables add nothing.
        EXPECT_EQ(Books_Of(till).Paid, 7 * Cappuccino);
        // 100 were used up when Begun was paid and 100 were given back for CalledOff. The client
        // took in neither, so its own deposits go below zero.
        till.Do([] { EXPECT_EQ(Deposits_Since(ReportPeriod::Day)[Cash].Amount, -200) << "they lie at the server"; });
        SignOff(till);
    });
    SignOn(shop.Server, Manager);
    shop.Server.Do([](Till& till) {
        // The same guests pay again here, since the server knows nothing of the client's sales:
        // table 4 and the first half of Divided count twice. Table 7 doesn't, because the client
        // has erased it without payment.
        for (const uint32_t table : {Table4, Table7}) OpenTable(till, table), Pay(till);
        PayPart(till, 0);
        Books_Of(till);
        SignOff(till);
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
        till.Type("1234\r");
        // Paid after the closing, so this one belongs to the server's next day.
        OpenTable(till, Table8), Pay(till), Books_Of(till);
    });
    // Makes these bills different from the ones the client had. They can't simply disappear when
    // it reports what it did: table 6 stays open and is paid below, and for table 12 a message has
    // to come.
    for (const uint32_t table : {Table6, Voided}) Order(shop.Server, table, "Noisette");
    shop.Client.Start();
    shop.Client.Do([](Till& till) { WaitFor(till, "Voided without the server : T #12"); });
    // An amount of -1 means that the table is gone at both tills.
    for (const uint32_t table : {Table5, Divided, uint32_t{PartNumber(Divided, 2)}, Head, Member, Begun, CalledOff})
        BothSee(shop, table, -1);
    shop.Client.Do(
        [] { EXPECT_EQ(Drawer_CashSince(ReportPeriod::Day), 0) << "its own day has told what it gave back"; });
    shop.Server.Do([] {
        // The three deposits of 100 stay in the month as they were taken in, whatever became of
        // the tables.
        EXPECT_EQ(Deposits_Since(ReportPeriod::Month)[Cash].Amount, 300) << "two tables were settled alone";
        EXPECT_EQ(Deposits_Since(ReportPeriod::Day)[Cash].Amount, 0) << "they came in yesterday";
    });
    shop.Server.Do([](Till& till) {
        // Cappuccino and noisette, 420 + 210 = 630. The first part was already paid at the client,
        // so this payment is to be reported as a second one.
        OpenTable(till, Table6), Pay(till), Books_Of(till);
        SignOff(till);
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Reading);
        till.Do([] {
            const std::string text = FileText(Report_ScreenFile());
            std::string tables;
            const std::string_view twice = "Paid twice : T #";
            // Runs through the lines that report a double payment and keeps the first and the last
            // word of each, the table and the amount. The line for table 4 becomes "4 4,20, ".
            for (size_t at = text.find(twice); at != text.npos; at = text.find(twice, at + 1)) {
                const std::string line = text.substr(at + twice.size(), text.find("\r\n", at) - at - twice.size());
                tables += line.substr(0, line.find(' ')) + line.substr(line.rfind(' ')) + ", ";
                // Both searches start at the same place. They agree only if the next text that
                // begins with "  POS #" names tills 1 and 2 and nothing more.
                EXPECT_EQ(text.find("  POS #1, POS #2\r\n", at), text.find("  POS #", at)) << text;
            }
            // Table 4, table 8, the first half of 9, and table 6 with the amount of the second
            // payment. Table 7 must not be here, nor the second half, which was paid once.
            EXPECT_EQ(tables, "4 4,20, 8 4,20, 9.1 2,10, 6 6,30, ") << text;
            // What the server has sold since its closing: table 8 with 420 and table 6 with 630.
            EXPECT_EQ(SystemData_Get().DrawerCashTotal, 420 + 630) << "two sales: what Begun had paid was there before";
        });
    });
}

// Afterwards the client is off with the payment still to be told, and the server runs with table 4
// open. The tests that use this change the table first and then start the client.
void PayTable4Alone(LinkedTills& shop) { // and the manager is at the server
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Cappuccino");
    BothSee(shop, Table4, Cappuccino);
    WorkAlone(shop, [](Till& till) {
        till.Type("1234\r");
        OpenTable(till, Table4), Pay(till);
        SignOff(till);
    });
    SignOn(shop.Server, Manager);
}

TEST(TwoTills, ATableThatWasPaidAloneIsToldOfWhileAnotherTillHasItOpen) {
    LinkedTills shop;
    PayTable4Alone(shop);
    // Table 4 stays open on the server's screen, because nothing touches Done. The message has to
    // reach the client in spite of that.
    shop.Server.Do([](Till& till) { OpenTable(till, Table4); });
    shop.Client.Start();
    shop.Client.Do(
        [](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Shows("Paid without the server : T #4"); })); });
}

TEST(TwoTills, GuestsWhoPaidAloneOweNothingAtTheTableToWhichTheServerHasMovedThem) {
    LinkedTills shop;
    PayTable4Alone(shop);
    shop.Server.Do([](Till& till) {
        // Opening table 5 while table 4 is on the screen offers to move the bill, and the yes
        // accepts it.
        OpenTable(till, Table4), OpenTable(till, Table5);
        till.Answer(true);
        till.TouchKey(Command::Done);
    });
    // Without this wait the client could report its payment before the move is done, and the test
    // would show nothing about a moved bill.
    shop.Server.Until([] { return TotalOf(Table5) == Cappuccino; });
    shop.Client.Start();
    BothSee(shop, Table5, -1);
}

TEST(TwoTills, WhatWasTakenBackWhileAnotherTillWasPaidAloneIsNotLost) {
    LinkedTills shop;
    PayTable4Alone(shop);
    shop.Server.Do([](Till& till) {
        OpenTable(till, Table4);
        // The noisette is added and taken off again, so the total is the same as the one that was
        // paid alone.
        till.TouchText("Noisette"), till.TouchAt(SecondLine), till.TouchKey(Command::Clear);
        till.TouchKey(Command::Done);
    });
    shop.Client.Start();
    shop.Client.Do([](Till& till) { WaitFor(till, "Paid without the server : T #4"); });
    // The equal total is no proof that it is the same bill. Since something was done at the table
    // in the meantime, it has to stay open with its cappuccino instead of vanishing as paid.
    BothSee(shop, Table4, Cappuccino);
}

// It says nothing to what it doesn't know. The client is one, too.
bool IsOlderServer(LinkFrame& frame) {
    // Works on the frames between the tills. A log-on without data is the client's question and
    // loses the upper part of Param1, one with data is the reply and gets level 0. So each side
    // takes the other for an older one. The result is false for the two commands that such a
    // server leaves unanswered.
    const uint16_t command = frame.Head.Command;
    if (command == Net::LogOn::Code && frame.Data.empty()) frame.Head.Param1 &= 0xFF;
    if (command == Net::LogOn::Code && !frame.Data.empty()) frame.Data[offsetof(Net::LogonReply, Level)] = 0;
    return command != Net::PaidAlone::Code && command != Net::CardNews::Code;
}

TEST(TwoTills, WhatAClientHasPaidAloneIsPaidAtItsServer) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    // A sale at the counter while the server is still there. It takes the first receipt number,
    // which is counted again at the end.
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till); });
    for (const uint32_t table : {Table4, Table6, Table5}) Order(shop.Client, table, "Cappuccino");
    BothSee(shop, Table5, Cappuccino);
    // Set before the client goes alone, so it already applies when WorkAlone starts the server
    // again.
    shop.Meddles = IsOlderServer;
    WorkAlone(shop, [](Till& till) {
        // Tries to turn the till into a client and expects the reason why it can't be one yet.
        // Then it leaves the screen again, so the work can go on.
        const auto isRefused = [&](const char* why) {
            Open(till, Screens::PosRole);
            till.TouchButton(PosRoleZones::Client);
            Expect(till, why);
            till.Touch(PosRoleZones::Exit);
            Open(till, Screens::Start);
        };
        for (const bool isGiven : {true, false}) { // and given back
            till.Type("1234\r");
            // The first pass gives the line away and the second takes that back. After the first
            // the table differs from the server's bill and must be named. After the second it is
            // as it was, which is why the next refusal names table 6 and not 5.
            OpenTable(till, Table5), GiveAwayFirstLine(till), till.TouchKey(Command::Done);
            SignOff(till);
            if (isGiven) isRefused("T #5 : not paid yet");
        }
        till.Type("1234\r");
        // Nothing is added here. The printed pre-bill is enough to make the table one that has to
        // be paid first.
        OpenTable(till, Table6), till.TouchKey(Command::Document, PreBill);
        SignOff(till);
        isRefused("T #6 : not paid yet");
        till.Type("1234\r");
        for (const uint32_t table : {Table4, Table6}) OpenTable(till, table), Pay(till);
        // A table that the server has never heard of blocks the change of role as well.
        OpenTable(till, Table7), till.TouchText("Noisette"), till.TouchKey(Command::Done);
        SignOff(till);
        isRefused("T #7 : not paid yet");
        till.Type("1234\r");
        OpenTable(till, Table7), Pay(till);
        SignOff(till);
        // With the tables paid, the open day is the last obstacle. WorkAlone closes it right after
        // this.
        isRefused("before the day is closed");
    });
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); }); // as many days as the client
    shop.Client.Start();
    for (const uint32_t table : {Table4, Table6}) BothSee(shop, table, -1);
    // This table was changed and changed back but not paid, so it has to be open at both tills
    // with its old amount.
    BothSee(shop, Table5, Cappuccino);
    // The counter sale and tables 4, 6 and 7. The counter holds the next number, hence 5.
    constexpr uint32_t given = 4; // one of them by the server's books
    shop.Client.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), given + 1); });
    shop.Client.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, 0); }); // it begins a new day
}

TEST(TwoTills, AnotherMomentAloneEndsNoDay) {
    LinkedTills shop;
    // No work at all, yet a day is closed, so the client has one closing of its own.
    WorkAlone(shop, [](Till&) {});
    shop.Server.Do([] { // it has closed more than the client has alone
        for (int days = 0; days < 3; days++) CloseBooksOf(ReportPeriod::Day);
    });
    shop.Client.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    // Sold with the server there, so this money belongs to the day that is still open when the
    // client goes alone for the second time.
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), Books_Of(till); });
    GoAlone(shop);
    shop.Client.Folder.Run([](Till& till) {
        // The client's own number of closings is behind the server's here. Going alone again must
        // not be entered in the audit trail as a gap in the count.
        const std::string trail = FileText(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
        EXPECT_EQ(trail.find("ZReport counter misaligned"), trail.npos) << "an inspector would ask why";
        // Called without a closing before it, unlike in WorkAlone: nothing was sold in this second
        // time alone.
        till.Do([] { StandAlone(false); });
    });
    shop.Server.Start();
    shop.Client.Start();
    WaitForLink(shop.Client);
    // The sale from before is still in the drawer, so neither the change of role nor the way back
    // has ended the day.
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette); });
}

TEST(TwoTills, AMonthAndAYearThatAClientHasSoldInAloneAreClosedWhenItIsAloneAgain) {
    // The second day of the following month. December wraps round: 12 % 12 + 1 is 1, and in that
    // case the year goes up by one.
    static constexpr auto nextMonth = [] {
        PackedClock next = Clock_ReadPacked();
        next.Month = next.Month % 12 + 1;
        next.Year += next.Month == 1;
        next.Day = 2;
        return next;
    };
    LinkedTills shop;
    WorkAlone(shop, [](Till& till) { SellCappuccinos(till, 1); });
    shop.Server.Do([] { // it has begun the year that starts with the next month
        NfRestaurantData owner{};
        NF525_ReadRestaurantData(owner);
        // The year has to change exactly in the month to which the clock is moved below, so that a
        // closing of the year falls due there.
        owner.YearStart = static_cast<uint16_t>(100 + nextMonth().Month);
        owner.NextYearChange = static_cast<uint8_t>(nextMonth().Year + 1);
        NF525_WriteRestaurantData(owner);
    });
    shop.Client.Start();
    WaitForLink(shop.Client);
    shop.Server.Do([](Till& till) {
        SellCappuccinos(till, 1);
        till.Do([] { CloseBooksOf(ReportPeriod::Day), CloseBooksOf(ReportPeriod::Month); });
    });
    WaitForLink(shop.Client);
    shop.Client.Do([] {
        // Moves the client into the next month while it is linked. Its own books hold an unclosed
        // month from the sale it made alone, but asking for that closing is the server's business
        // as long as there is one.
        EXPECT_TRUE(Clock_SetPacked(nextMonth()));
        TrustClock();
        EXPECT_FALSE(ZReport_MonthlyDue()) << "by its server";
    });
    WorkAlone(shop, [](Till& till) {
        Awaits(till, "The year must be closed");
        // J is the day that the first WorkAlone closed. M has to be there before this test closes
        // anything itself, so it comes from the client being alone again in a new month.
        EXPECT_EQ(Audited(till).Closings, (std::map<char, int>{{'J', 1}, {'M', 1}}));
        till.Do([] {
            // Closing the year would be a reason to begin the receipts again at 1. The server has
            // already gone into that year, so the next number must be the same before and after.
            const uint32_t next = DocCounters_Get(Receipt);
            CloseBooksOf(ReportPeriod::Year);
            Report_ChangeFiscalYear(false);
            EXPECT_EQ(DocCounters_Get(Receipt), next) << "its server's new year goes on";
            EXPECT_EQ(NF525_FiscalYearChange(), YearChange::NotDue);
        });
    });
}

// Starts from the entry that is given, so a change keeps what it doesn't mention, such as the
// customer. The old record goes along to the store and tells which one is replaced. With the empty
// default it is a new reservation.
void Book(uint16_t table, uint32_t date, const ReservationEntry& before = {}) {
    ReservationEntry next = before;
    next.Record.Table = table;
    next.Record.Date = date;
    EXPECT_TRUE(Reservation_Store(next, before.Record));
}

TEST(TwoTills, ReservationsThatAreTakenChangedAndErasedAloneAreKnownAtTheServer) {
    static constexpr uint32_t later = 991231;
    LinkedTills shop;
    shop.Client.Do([] { Book(4, Date_TodayYYMMDD()), Book(5, Date_TodayYYMMDD()), Book(6, Date_TodayYYMMDD()); });
    // Table 6 isn't touched again, so the server must have all three before it is switched off.
    shop.Server.Until([] { return DayBook::OfAllDays().All.size() == 3; });
    WorkAlone(shop, [](Till& till) {
        till.Do([] {
            // Read before the changes, since both the erasing and the moving need the entries as
            // they were taken.
            const DayBook today = DayBook::Of(Date_TodayYYMMDD());
            sleep(3); // they are told apart by the second
            EXPECT_TRUE(Reservation_Erase(today.ForTable(4)->Record));
            // Moves table 5 to another date with the old entry as the base. The server must
            // therefore lose it today and have it once on the later day.
            Book(5, later, *today.ForTable(5));
            Book(7, Date_TodayYYMMDD());
        });
    });
    shop.Client.Start();
    for (TillProcess* at : {&shop.Client, &shop.Server})
        at->Until([] {
            const DayBook today = DayBook::Of(Date_TodayYYMMDD()), then = DayBook::Of(later);
            // Today 6 (untouched) and 7 (new) are left, and on the later day the one that was
            // moved. A count of three on today would mean that a deletion or a move got lost.
            return today.All.size() == 2 && today.ForTable(6) && today.ForTable(7) && then.All.size() == 1;
        });
}

// Alone three times. Each time 10,00 come onto the account, 15,00 go off the card and two noisettes are sold.
TEST(TwoTills, CardsAccountsAndStockUsedAloneAreRightAtTheServer) {
    constexpr uint16_t customer = 11, card = 11, fidelity = 12, waiter = 1, noisette = 103;
    constexpr int32_t onCard = 5000, spent = 1500, paidIn = 1000, inStock = 10, sold = 2, points = 20, refunded = 3;
    LinkedTills shop;
    // Card money, account, cash in the drawer, stock and points, in the order of the tuple that is
    // expected at the end of each round. Where there is no card or account, it counts as 0.
    const auto balances = [=] {
        return std::tuple(Card_Balance(card).value_or(CardBalance{}).Amount,
                          CustomerAccount_Find(customer).value_or(AccountRecord{}).Balance,
                          +SystemData_Get().DrawerCashTotal, +Stock().GetLevel(noisette).Level,
                          +Card_Balance(fidelity).value_or(CardBalance{}).Points);
    };
    shop.Server.Do([=] {
        EXPECT_TRUE(Card_Book(card, {CardOperation::Reload, onCard, waiter, 1}));
        EXPECT_TRUE(Card_AddPoints(fidelity, points));
    });
    for (TillProcess* at : {&shop.Server, &shop.Client}) at->Do([] { CountStock(noisette, inStock); });
    WaitForLink(shop.Client);
    for (int days = 1; days <= 3; days++) {
        // The loan is given back as soon as it is made. The account has then been in use at the
        // client before the server goes away.
        shop.Client.Do([=] { const AccountLoan seen(customer); });
        GoAlone(shop, days == 2);
        shop.Client.Folder.Run([=](Till& till) {
            till.Do([=] {
                EXPECT_EQ(Card_Balance(card).value_or(CardBalance{}).Amount, 0) << "the server has it";
                EXPECT_TRUE(AccountFile_Read(customer).Entries.empty());
                // The card shows 0 while the client is alone, and still 15,00 go off it. What is
                // kept is the movement and not a new balance, so the server can apply it to the
                // amount that it has.
                EXPECT_TRUE(Card_Book(card, {CardOperation::Payment, spent, waiter, 2}));
                EXPECT_TRUE(Card_AddPoints(fidelity, -refunded));
                EXPECT_TRUE(PostToAccount({MovementKind::Deposit, customer, waiter, Cash, paidIn}, 2));
                SellAtCounter(noisette, sold);
                EXPECT_TRUE(TrackQueue_Finish());
                // StandAlone calls Away_End once more in the next line. The second call must
                // succeed too and must not report the bookings twice.
                EXPECT_TRUE(Away_End()); // somebody changes his mind
                StandAlone(false);
            });
        });
        // Each round loses the answer to another kind of news: cards in the first, accounts in the
        // second, stock in the third. The client then can't know that its message was booked and
        // has to send it again.
        constexpr std::array cuts{Net::CardNews::Code, Net::AccountNews::Code, Net::StockNews::Code};
        shop.CutAtAnswerTo(cuts[days - 1]);
        shop.Meddles = IsOlderServer;
        shop.Server.Start();
        shop.Client.Start();
        WaitForLink(shop.Client);
        // The server still plays the older one, so none of the news may have been answered yet.
        // The bookings have to wait at the client.
        EXPECT_FALSE(shop.WasCut());
        shop.Client.Until([] { return OlderTills_Text() == "To be updated : Server"; });
        shop.Server.Until([] { return OlderTills_Text() == "To be updated : POS 2"; });
        // From here on the server counts as updated. The two see that at the next log-on, which
        // pulling the cable and putting it back brings about.
        shop.Meddles = nullptr;
        shop.Unplug(true);
        shop.Unplug(false);
        WaitForLink(shop.Client);
        EXPECT_TRUE(shop.WasCut());
        shop.Server.Until([] { return OlderTills_Text().IsEmpty(); });
        shop.Server.Do([=] {
            // After the third round: 5000 - 3 * 1500 = 500 on the card, 3 * 1000 on the account,
            // 10 - 3 * 2 = 4 in stock and 20 - 3 * 3 = 11 points. A message booked twice would
            // show here. The cash stays 0, because the client took it in.
            EXPECT_EQ(balances(), std::tuple(onCard - days * spent, days * paidIn, 0, inStock - days * sold,
                                             points - days * refunded));
        });
    }
}

// The waiter doesn't know that, and books it once more alone.
TEST(TwoTills, MoneyThatAServerHadWhenItDiedIsToldOfWhenTheClientIsBack) {
    static constexpr auto load = [](Till& till) {
        till.Do([] { EXPECT_TRUE(Card_ApplyOperation(CardOperation::Reload, 11, 1, 1000)); });
    };
    LinkedTills shop;
    // The charge reaches the server and is booked there, but the answer is lost with the cable.
    shop.UnplugAtAnswerTo(Net::CardCharge::Code);
    shop.Client.DoUntilKilled([](Till& till) {
        // Ends the client's process while load() is still waiting for the answer, so it can't
        // store how the booking went. The thread needs to start first, because load() blocks.
        const std::jthread power([] {
            while (Server().IsConnected()) Thread_Sleep(1); // until the answer is lost
            raise(SIGKILL);
        });
        load(till);
    });
    EXPECT_TRUE(shop.WasCut());
    shop.Client.Start();
    WorkAlone(shop, load);
    // The cable has been out since the lost answer. The server runs again since WorkAlone, but
    // only now can the client reach it.
    shop.Unplug(false);
    shop.Client.Start();
    // The money was loaded once over the line and once alone. The program doesn't decide which one
    // was meant but tells of the 1000, shown as 10,00.
    shop.Client.Do([](Till& till) { WaitFor(till, "Booked already : EUR 10,00"); });
}

struct GuestsWhoAreNewAlone : testing::TestWithParam<uint16_t> {}; // and the first answer to this is lost

// At the server, others have got their numbers.
TEST_P(GuestsWhoAreNewAlone, KeepTheirMoneyAtTheServer) {
    static constexpr uint16_t waiter = 1;
    static constexpr int32_t paidIn = 1000, loaded = 5000;
    // Takes the next free numbers of the till on which it runs. Called at the client for Dupont
    // and at the server for Martin, it can give the same numbers to two different people, and that
    // is the conflict this test is about.
    static constexpr auto add = [](const char* name, const char* code) {
        CustomerRecord customer{};
        Stringx(name).CopyTo(customer.FullName, '\0');
        CardRecord card{};
        card.Type = CardType::CashLess;
        const uint16_t holder = Customer_Add(customer, 0).Number;
        card.Holder = holder;
        Stringx(code).CopyTo(card.Code, '\0');
        CCardCursor free;
        EXPECT_TRUE(free.FindFree() && MasterEdit<CardRecord>::Store(free.Number, card));
        return std::pair(holder, free.Number);
    };
    // Looks the card up by its code and the holder through the card, not by numbers, since those
    // may change when the client's customer is entered at the server. Money that has landed with
    // the wrong person makes it false.
    static constexpr auto has = [](const char* name, const char* code, int32_t balance, int32_t onCard) {
        CCardCursor card;
        CCustomerCursor holder;
        return card.FindByCode(code) && holder.Read(card.Record.Holder) && holder.Name == name &&
               CustomerAccount_Find(holder.Number).value_or(AccountRecord{}).Balance == balance &&
               Card_Balance(card.Number).value_or(CardBalance{}).Amount == onCard;
    };
    LinkedTills shop;
    WorkAlone(shop, [](Till& till) {
        till.Do([] {
            const auto [customer, card] = add("Dupont", "7777");
            EXPECT_TRUE(PostToAccount({MovementKind::Deposit, customer, waiter, Cash, paidIn}, 2));
            EXPECT_TRUE(Card_Book(card, {CardOperation::Reload, loaded, waiter, 1}));
            ReservationEntry guests;
            guests.Record.Customer = customer;
            // The reservation carries the customer's number from the client, so it is one more
            // place that would point to somebody else if the numbers change.
            Book(6, Date_TodayYYMMDD(), guests);
            StandAlone(false);
            StandAlone(true); // once more: the server hasn't heard of him yet
            CCustomerCursor moved;
            EXPECT_TRUE(moved.Read(customer));
            Stringx("Lyon").CopyTo(moved.Record.City, '\0');
            // A change to a customer who is himself still waiting to be told to the server, made
            // in a second time alone. Both have to arrive as one person.
            EXPECT_TRUE(Customer_Change(customer, moved.Record));
        });
    });
    // Added while the client is off, so the server fills its free numbers without knowing that the
    // client has used them.
    shop.Server.Do([] { add("Martin", "8888"); });
    const int lost = shop.Server.Ask([](Till& till) { // an older backup was restored
        CCardCursor card;
        till.Do([&] {
            EXPECT_TRUE(card.FindFree());
            const uint16_t number = card.Number;
            card.Record.Type = CardType::CashLess;
            EXPECT_TRUE(card.Write(number) && Card_Book(number, {CardOperation::Reload, loaded, waiter, 1}));
            // Leaves a number without a card but with 5000 booked on it. The number looks free,
            // and the card from the client must not get this money. It is kept in a local for the
            // return value.
            EXPECT_TRUE(card.Delete(number));
            card.Number = number;
        });
        return int{card.Number};
    });
    shop.CutAtAnswerTo(GetParam());
    shop.Client.Start();
    // Dupont has exactly what was paid in alone, and Martin, who came first at the server, has
    // nothing of it.
    shop.Server.Until([] { return has("Dupont", "7777", paidIn, loaded) && has("Martin", "8888", 0, 0); });
    EXPECT_TRUE(shop.WasCut());
    shop.Server.Do([=] {
        const DayBook today = DayBook::Of(Date_TodayYYMMDD());
        CCustomerCursor booked;
        ASSERT_TRUE(today.ForTable(6));
        // The number in the reservation may lead to nobody yet, but it must not lead to another
        // customer.
        EXPECT_TRUE(!booked.Read(today.ForTable(6)->Record.Customer) || booked.Name == "Dupont");
        EXPECT_EQ(Card_MoneyLeft(static_cast<uint16_t>(lost)), loaded);
        // The lost answer makes the client send again, so a second Dupont would be the sign that
        // the repetition was taken for a new customer.
        int customers = 0;
        for (const auto& customer : Table<CustomerRecord>()) customers += customer.Name == "Dupont";
        EXPECT_EQ(customers, 1);
    });
    shop.Client.Until([] { // it has heard that all is booked
        return Folder_Entries(DataFolder(DataFolders::Tracks) + "\\AwayMoney\\News*.bin", Look::Files).empty();
    });
    // The other direction: with the server off, the client has to know Martin from its own files.
    GoAlone(shop);
    shop.Client.Folder.Run([](Till& till) { till.Do([] { EXPECT_TRUE(has("Martin", "8888", 0, 0)); }); });
}
// Two runs that differ in the moment of the loss: once while records are exchanged and once while
// an account is fetched.
INSTANTIATE_TEST_SUITE_P(TwoTills, GuestsWhoAreNewAlone,
                         testing::Values(Net::DbSyncUpdate::Code, Net::FetchAccount::Code));

class LastNightsDisk {
public:
    // The till is off during the copy, so no file changes under it. It runs again afterwards, and
    // a test has to wait for the link itself.
    explicit LastNightsDisk(TillProcess& till) : Owner(till) {
        Owner.Kill();
        std::filesystem::copy(Disk, Copy, std::filesystem::copy_options::recursive);
        Owner.Start();
    }
    // Can be used once, since the copy is moved and not copied back. The caller has to kill the
    // till before, and this starts it again.
    void PutBack() const { // while the till is off
        std::filesystem::remove_all(Disk);
        std::filesystem::rename(Copy, Disk);
        Owner.Start();
    }

private:
    TillProcess& Owner;
    // Both paths are built from members declared before them, Disk from Owner and Copy from Disk,
    // so the order of these declarations has to stay.
    const std::string Disk = Owner.Folder.Root + "/Flash Disk", Copy = Disk + " before";
};

TEST(TwoTills, WhatAServerHasLostWithItsDiskItsClientsGiveBack) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table5, "Noisette");
    BothSee(shop, Table5, Noisette);
    const LastNightsDisk lastNight(shop.Server);
    // The copy holds table 5 with one noisette. Table 4 and the second noisette are what the old
    // disk doesn't know.
    for (const uint32_t table : {Table4, Table5}) Order(shop.Client, table, "Noisette");
    shop.Client.Do([] {
        constexpr std::array<uint16_t, 2> joined{Table4, Table6};
        EXPECT_TRUE(Bills().Link(LinkAction::Link, joined));
        Book(7, Date_TodayYYMMDD()), Book(7, 991231);
    });
    BothSee(shop, Table6, 0);
    // The cappuccino reaches the server but the client hears nothing of it. The bill is then at
    // stake twice over: its answer is lost, and so is the disk it was saved on.
    shop.UnplugAtAnswerTo(Net::SaveBill::Code);
    shop.Client.Do([](Till& till) {
        till.Do([] { ServerWaitTouchableMs = 0; });
        OpenTable(till, Table4);
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
    });
    shop.Server.Kill();
    // The server comes back without tables 4 and 6, with half of table 5 and without the
    // reservations.
    lastNight.PutBack();
    shop.Unplug(false);
    // Tables 4, 5 and 6 are the three. Table 6 counts although it is empty, because it is linked
    // to table 4.
    shop.Client.Do([](Till& till) { WaitFor(till, "Lost by the server, given back : 3"); });
    BothSee(shop, Table4, Noisette + Cappuccino);
    BothSee(shop, Table5, 2 * Noisette);
    BothSee(shop, Table6, 0);
    for (TillProcess* at : {&shop.Client, &shop.Server}) at->Until([] { return DayBook::OfAllDays().All.size() == 2; });
    shop.Unplug(true);
    SignOn(shop.Server, Waitress);
    // Erased while the cable is out, so the client still has a bill that the server doesn't. This
    // time nothing was lost, and the bill must go at the client instead of coming back.
    shop.Server.Do([] { EraseBill(Table5); });
    shop.Unplug(false);
    BothSee(shop, Table5, -1);
}

TEST(TwoTills, ATableOfTheDayBeforeThatIsGoneIsNotGivenBack) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    // Closes the day over the open table, so the bill is older than the server's current day.
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
    WaitForLink(shop.Client);
    Thread_Sleep(1000); // bills are stamped by the second
    shop.Client.Do([](Till& till) {
        // Opening and leaving the table gives the client a reason to regard its bill as a new one,
        // although nothing was ordered.
        OpenTable(till, Table4);
        till.TouchKey(Command::Done); // nothing new
    });
    BothSee(shop, Table4, Noisette);
    shop.Unplug(true);
    SignOn(shop.Server, Waitress);
    shop.Server.Do([] { EraseBill(Table4); });
    shop.Unplug(false);
    WaitForLink(shop.Client);
    // The server has erased the table on purpose. The client must not take its absence for a loss.
    BothSee(shop, Table4, -1);
}

TEST(TwoTills, AClientThatWasToSellAloneForAMomentGivesBackWhatItsServerHasLost) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table5, "Noisette");
    BothSee(shop, Table5, Noisette);
    const LastNightsDisk lastNight(shop.Server);
    WaitForLink(shop.Client);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    GoAlone(shop);
    // Goes back to being a client without any work and without a closing. What it knew of the
    // server's tables before has to survive both changes of role.
    shop.Client.Folder.Run([](Till& till) { till.Do([] { StandAlone(false); }); });
    // GoAlone has already killed the server, which PutBack needs.
    lastNight.PutBack();
    shop.Client.Start();
    BothSee(shop, Table4, Noisette);
}

// For good. The card has the balances as they were when the server died.
enum class CardOf { ShopWithoutAccounts, Shop, AnotherShop };
// The same story is run with three memory cards: one of this shop without a customer's account on
// it, one with an account, and one that belongs to another shop.
class ServersPlace : public testing::TestWithParam<CardOf> {};
INSTANTIATE_TEST_SUITE_P(TwoTills, ServersPlace,
                         testing::Values(CardOf::ShopWithoutAccounts, CardOf::Shop, CardOf::AnotherShop));

TEST_P(ServersPlace, HasTheBalancesWithWhatWasBookedAlone) {
    const bool isOthers = GetParam() == CardOf::AnotherShop; // which knows nothing of that
    // Only the card of the shop with accounts gets a debt of 900, so the deposit of 500 made alone
    // has something to be set against.
    const int32_t owed = GetParam() == CardOf::Shop ? 900 : 0;
    constexpr uint16_t card = 11, customer = 12, waiter = 1;
    constexpr int32_t loaded = 5000, spent = 1500, paidIn = 500;
    constexpr uint16_t noisette = 103;
    constexpr int inStock = 10, sold = 2;
    LinkedTills shop;
    shop.Server.Do([] { PlugIn("Storage Card"); });
    shop.Server.Until([] { return File_Exists(CardBackupFolder() + "\\CardBackupValue.bin"); });
    for (TillProcess* at : {&shop.Server, &shop.Client}) at->Do([] { CountStock(noisette, inStock); });
    shop.Server.Do([=] {
        EXPECT_TRUE(Card_Book(card, {CardOperation::Reload, loaded, waiter, 1}));
        // Everything up to here is what the card knows. The bookings made alone come later and are
        // in the client's files alone.
        EXPECT_EQ(Database_BackupToCard(waiter), BackupResult::Done);
        if (owed == 0) return;
        // The charge is posted as a negative amount, so the account stands at -900 on the card.
        EXPECT_TRUE(AccountChange(customer).Post(AccountMovement_Build(MovementKind::Charge, -owed), ""));
        AwaitFile(Path(CardBackupRoot) + "\\CUSTOMER\\00012_Customer.bin");
    });
    // The stock reaches the card on its own time. Without the wait the server could be killed
    // before the file is there.
    shop.Server.Until([] { return File_Exists(Path(CardBackupRoot) + "\\StockControlData.bin"); });
    GoAlone(shop);
    shop.Client.Folder.Run([=](Till& till) {
        till.Do([=] {
            EXPECT_TRUE(Card_Book(card, {CardOperation::Payment, spent, waiter, 2}));
            EXPECT_TRUE(PostToAccount({MovementKind::Deposit, customer, waiter, Cash, paidIn}, 2));
            EXPECT_TRUE(Stock().StoreEntry({noisette, inStock - sold, 0}));
            // In this case the till is a client again when it is to take the server's place, in
            // the other two it still stands alone. The takeover has to work from both.
            if (GetParam() == CardOf::ShopWithoutAccounts) StandAlone(false); // but its server never came back
        });
    });
    // The card is carried over to the client, which has no other source for the server's data.
    std::filesystem::rename(shop.Server.Folder.Root + "/Storage Card", shop.Client.Folder.Root + "/Storage Card");
    // Directs the path functions that are called here, outside the till, to the client's folder,
    // where the card now lies.
    Root_Set(shop.Client.Folder.Root);
    if (isOthers) {
        PutFile(Nf525_CardStore() + "\\2612\\ArchiveFiscal_J00001_261227235900_98765432100017.zip", "");
        const std::vector<uint32_t> theirNext{9, 0xFFFFFFFF, 1000};
        EXPECT_TRUE(File_Replace(Path(CardBackupRoot) + "\\DocProgCounter.bin", ArrayBytes(theirNext)));
    }
    // The dialogs up to the last question, which is left to the caller so that it can be refused
    // or accepted. The card of another shop brings one more message.
    const auto takeOver = [=](Till& till) {
        constexpr uint16_t restore = 213;
        Expect(till, "Found unknown SD");
        if (isOthers) Expect(till, "signs for");
        till.TouchText(":");
        till.TouchButton(restore);
        AgreeTwice(till, "Database Restore ?");
        Expect(till, "sales since the last closing");
    };
    if (owed) // then the next start asks again
        shop.Client.Folder.Run([=](Till& till) {
            // The last question is answered with no. The restore must not be half done then, and
            // the next start has to put the same questions again.
            takeOver(till);
            Expect(till, "use SD-Card", false);
        });
    shop.Client.Folder.Run([=](Till& till) {
        takeOver(till);
        AgreeTwice(till, "use SD-Card");
    });
    // The second start repeats the checks, because bookings that are added to the restored
    // balances once more would show up only then.
    for (int start = 1; start <= 2; start++)
        shop.Client.Folder.Run([=](Till& till) {
            till.Do([=] {
                EXPECT_TRUE(Till_IsServer() && ::Setup().PosNumber == 1);
                // The card's balance less what was spent alone: 5000 - 1500 = 3500. On another
                // shop's balances the client's bookings must not be applied, so there it stays
                // 5000.
                EXPECT_EQ(Card_Balance(card)->Amount, isOthers ? loaded : loaded - spent);
                // The deposit of 500 set against the debt: 500 - 900 = -400 with the account on
                // the card, 500 without it, and nothing at all with the card of another shop.
                EXPECT_EQ(CustomerAccount_Find(customer).value_or(AccountRecord{}).Balance,
                          isOthers ? 0 : paidIn - owed);
                EXPECT_EQ(Stock().GetLevel(noisette).Level, isOthers ? inStock : inStock - sold);
                EXPECT_EQ(DocCounters_Get(Receipt), 1u);
            });
        });
}

// Edits the files from outside, which is why the till has to be off. The different Siret is what
// makes it another shop. Root_Set isn't undone, so the path functions go on pointing to this
// till's folder.
void MakeAnotherShops(const TillProcess& till) { // that is off
    Root_Set(till.Folder.Root);
    NfRestaurantData owner{};
    EXPECT_TRUE(NF525_ReadRestaurantData(owner));
    Stringx("98765432100017").CopyTo(owner.Siret, '\0');
    EXPECT_TRUE(NF525_WriteRestaurantData(owner));
}

TEST(TwoTills, WhatIsOfAnotherShopStaysThere) {
    LinkedTills shop;
    const std::filesystem::path disk = shop.Server.Folder.Root + "/Flash Disk", others = disk.string() + " there";
    shop.Server.Kill();
    // Done by hand and not with LastNightsDisk, because PutBack would start the server at once,
    // and the owner has to be changed between the exchange of the disks and the start.
    std::filesystem::copy(disk, others, std::filesystem::copy_options::recursive);
    shop.Server.Start();
    WaitForLink(shop.Client);
    SignOn(shop.Client, Manager);
    // Gives the client a receipt number and a sale in its books, both of which belong to the first
    // shop.
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), Books_Of(till); });
    for (const uint32_t table : {Table4, Table5}) Order(shop.Client, table, "Noisette");
    BothSee(shop, Table5, Noisette);
    shop.Client.Kill(); // and carried to the other shop
    shop.Server.Kill();
    std::filesystem::remove_all(disk);
    std::filesystem::rename(others, disk);
    MakeAnotherShops(shop.Server);
    shop.Server.Start();
    shop.Server.Do([] {
        CPluCursor item;
        EXPECT_TRUE(item.Read(Coffee));
        // A price that the first shop doesn't have, so it is plain whose items the client shows
        // later.
        item.Record.Prices[0] = 999;
        EXPECT_TRUE(item.Write());
    });
    SignOn(shop.Server, Waitress);
    Order(shop.Server, Table6, "Cappuccino");
    shop.Client.Start();
    BothSee(shop, Table6, Cappuccino);
    // For the client this looks like a server that has lost its disk, and there it would give the
    // tables back. The other owner is the difference: here the two tables have to go.
    BothSee(shop, Table4, -1);
    BothSee(shop, Table5, -1);
    shop.Client.Do([](Till& till) { EXPECT_EQ(PriceOfCoffee(till), 999); }); // with the prices of this one
    shop.Client.Do([] {
        // The next receipt is the first one in this shop, although the client has already given
        // one in the other.
        EXPECT_EQ(DocCounters_Get(Receipt), 1u);
        const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
        // The sale of the old shop must not turn up in the month of the new one either.
        EXPECT_TRUE(payments.Rows(static_cast<int>(ReportPeriod::Month)).empty());
    });
}

TEST(TwoTills, AnotherShopsServerHearsNothingOfWhatWasPaidAlone) {
    constexpr uint16_t card = 11, waiter = 1;
    constexpr int32_t loaded = 5000, spent = 1500;
    LinkedTills shop;
    shop.Server.Do([=] { EXPECT_TRUE(Card_Book(card, {CardOperation::Reload, loaded, waiter, 1})); });
    SignOn(shop.Client, Manager);
    Order(shop.Client, Table4, "Noisette");
    BothSee(shop, Table4, Noisette);
    GoAlone(shop);
    shop.Client.Folder.Run([=](Till& till) {
        till.Type("1234\r");
        // The payment, the card booking and the reservation are the three kinds of news that are
        // waiting when the client looks for its server.
        OpenTable(till, Table4), Pay(till), SignOff(till);
        till.Do([=] {
            EXPECT_TRUE(Card_Book(card, {CardOperation::Payment, spent, waiter, 2}));
            Book(5, Date_TodayYYMMDD());
            StandAlone(false);
        });
    });
    // The server has the same disk and the same table, and only the owner is changed. That alone
    // has to hold the news back.
    MakeAnotherShops(shop.Server);
    shop.Server.Start();
    shop.Client.Start();
    WaitForLink(shop.Client);
    // Still open with its noisette, because the server was not told of the payment. The card keeps
    // its 5000 and no reservation arrives for the same reason.
    BothSee(shop, Table4, Noisette);
    shop.Server.Do([=] {
        EXPECT_EQ(Card_Balance(card)->Amount, loaded);
        EXPECT_TRUE(DayBook::OfAllDays().All.empty());
    });
}

TEST(TwoTills, ANewMachineInTheServersPlaceTakesNoWaitersFromItsClients) {
    LinkedTills shop;
    shop.Server.Do([](Till& till) { SetPriceOfCoffee(till, 190); });
    shop.Client.Until([] { return SystemData_GetCycle() != 0; }); // else it believes to have all that a new one has
    shop.Server.Kill();
    TillFolder newOne(WithShop::None);
    // The first start has to be gone through once, so that the disk is that of a machine in use,
    // though without the shop's data.
    newOne.Run([](Till& till) { till.Touch(FirstStartZones::Begin); });
    const char* disk = "/Flash Disk";
    std::filesystem::remove_all(shop.Server.Folder.Root + disk);
    std::filesystem::rename(newOne.Root + disk, shop.Server.Folder.Root + disk);
    shop.Server.Start();
    WaitForLink(shop.Client);
    // This is the check: the client can sign its manager on only if it still has its waiters after
    // linking to a server that has none of them.
    SignOn(shop.Client, Manager);
}

TEST(TwoTills, ATillOfAnotherShopHasNotTakenTheMoneyOfTheBrokenOne) {
    LinkedTills shop;
    const std::filesystem::path disk = shop.Client.Folder.Root + "/Flash Disk", others = disk.string() + " there";
    // One sale, then the till is switched off so that its disk can be copied or exchanged.
    const auto sell = [&] {
        SignOn(shop.Client, Manager);
        shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), Books_Of(till); });
        shop.Client.Kill();
    };
    sell();
    std::filesystem::copy(disk, others, std::filesystem::copy_options::recursive);
    shop.Client.Start();
    WaitForLink(shop.Client);
    // The server has now heard of two sales from this client, while the copy of the disk knows of
    // one.
    sell();
    std::filesystem::remove_all(disk);
    std::filesystem::rename(others, disk);
    MakeAnotherShops(shop.Client);
    shop.Client.Start();
    WaitForLink(shop.Client);
    // The till keeps the one sale of its own disk. Taking over what the server knows of the
    // machine that had this place before would make it two.
    shop.Client.Do([] { EXPECT_EQ(SystemData_Get().DrawerCashTotal, Noisette); });
}

TEST(TwoTills, ASaleWithoutPaperIsBookedThoughAClientWhoseDiskWasPutBackGivesItsNumberAgain) {
    LinkedTills shop;
    SellWithoutPaper(shop);
    // The copy is made before the first noisette is sold, so after PutBack the client gives the
    // same number a second time.
    const LastNightsDisk lastNight(shop.Client);
    for (const bool isAgain : {false, true}) {
        // The loop has killed the client at the end of the first pass, as PutBack requires.
        if (isAgain) lastNight.PutBack();
        WaitForLink(shop.Client);
        SignOn(shop.Client, Manager);
        shop.Client.Do([=](Till& till) {
            till.TouchText("Noisette");
            till.Do([=] {
                DateTime7 time = Time_GetSystem();
                // The first day exists in every month, so adding a year can't lead to a date like
                // 29 February in a common year.
                time.Day = 1;
                time.Year++;
                // The clock is set in the second pass alone, as the first condition ends the
                // expression before that.
                EXPECT_TRUE(!isAgain || Time_SetSystem(time)); // it is closed long after the other
            });
            Pay(till);
        });
        shop.Client.Kill();
    }
    // Two sales with the same number but different times. Taking the second for a repetition of
    // the first would leave one noisette in the books.
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, 2 * Noisette); });
}

TEST(TwoTills, AServerThatWasPutBackMakesNoClientGiveItsNumbersTwice) {
    LinkedTills shop;
    const auto sell = [&] {
        WaitForLink(shop.Client);
        SignOn(shop.Client, Manager);
        shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), SignOff(till); });
    };
    sell();
    // The copy knows the first receipt and not the second, nor the closing that follows.
    const LastNightsDisk lastWeek(shop.Server);
    sell();
    shop.Server.Do([] { CloseBooksOf(ReportPeriod::Day); });
    // Waits until the client has handed over its journal and has no entries of its own left that
    // would show its last number.
    shop.Client.Until([] { return Journal_IsEmpty(Journal::Main); });
    shop.Server.Kill();
    lastWeek.PutBack();
    for (int logOn = 0; logOn < 2; logOn++) {
        WaitForLink(shop.Client);
        shop.Client.Do([] {
            // Two receipts were given, so the next is 3. The server that was put back has heard of
            // one, and going by its word would give number 2 twice. The second round logs on once
            // more, because the number must hold then as well.
            EXPECT_EQ(DocCounters_Get(Receipt), 3u);
            Server().Close();
        });
    }
}

TEST(TwoTills, ANewClientGoesOnBehindTheNumbersOfTheBrokenOne) {
    LinkedTills shop;
    SignOn(shop.Client, Manager);
    shop.Client.Do([](Till& till) { till.TouchText("Noisette"), Pay(till), SignOff(till); });
    shop.Server.Do([](Till& till) {
        Books_Of(till);
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
    });
    shop.Client.Kill();
    // Takes away the client's own counter, as on a machine with a new disk. The next number then
    // has to come from the server.
    EXPECT_TRUE(std::filesystem::remove(shop.Client.Folder.Root + "/Flash Disk/Q7R/Dati/Interna/DocProgCounter.bin"));
    shop.Client.Start();
    WaitForLink(shop.Client);
    // The day of the first receipt is already closed at the server, and still it has to know that
    // number 1 is taken.
    shop.Client.Do([] { EXPECT_EQ(DocCounters_Get(Receipt), 2u); });
}

} // namespace
