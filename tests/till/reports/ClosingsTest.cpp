// Closings that nobody asks for, and all that leaves the till with one.
#include "FakeFtp.h"
#include "FullDisk.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "customers/cash/CashDesk.h"
#include "customers/staff/Attendance.h"
#include "data/items/PluCursor.h"
#include "data/records/EmailSettings.h"
#include "data/records/FtpDestinations.h"
#include "data/records/Texts.h"
#include "data/system/SetupEdit.h"
#include "data/table/MasterEdit.h"
#include "fiscal/archive/ArchiveInfo.h"
#include "fiscal/archive/ArchiveStore.h"
#include "fiscal/files/FileSet.h"
#include "fiscal/files/RestaurantData.h"
#include "journal/export/PeriodExport.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"
#include "journal/store/Maintenance.h"
#include "journal/xml/XmlDelivery.h"
#include "journal/xml/XmlExport.h"
#include "link/MailServer.h"
#include "link/ServerLink.h"
#include "link/protocol/SessionCommands.h"
#include "net/cloud/MasterData.h"
#include "platform/Clock.h"
#include "platform/Registry.h"
#include "reports/Hooks.h"
#include "reports/PostedRequests.h"
#include "reports/archive/ReportMail.h"
#include "reports/archive/XmlExport.h"
#include "reports/closing/ZClosing.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "reports/stats/StatUpkeep.h"
#include "setup/items/ItemExtras.h"
#include "till/Days.h"
#include "till/Maker.h"
#include "till/Serving.h"
#include "till/link/LinkedTills.h"
#include "till/reports/Manager.h"
#include "zones/SplitMenuZones.h"

#include <future>

namespace {

constexpr uint16_t Cappuccino = 105;

// Leaves the till signed off, so a caller can open the report menu or sign on again.
void SellAsManager(Till& till) {
    till.Type("1234\r");
    till.TouchText("Cappuccino");
    till.TouchKey(Command::Document, 1);
    SignOff(till);
}

// Each use has an account of its own. A test that needs both reports and back office calls this
// once for each.
void EnableFtp(FtpUse use, const FakeFtp& server) {
    FtpRecord account{.Port = server.Port(),
                      .Host = "127.0.0.1",
                      .User = "shop",
                      .Password = "right",
                      .WorkFolder = "",
                      .Unnamed202 = {1},
                      .Crc = 0};
    EXPECT_TRUE(FtpDestination_Write(use, account));
}

// One reply for each step of an SMTP session, in order: greeting, hello, the two 334 prompts for
// name and password, 235 once they are accepted, sender, recipient, 354 for the data, the message
// itself and the farewell. A second recipient would need one more 250.
const std::vector<std::string> MailReplies = {"220 hi", "250 ok", "334 u",  "334 p",  "235 ok",
                                              "250 ok", "250 ok", "354 go", "250 ok", "221 bye"};

void UseMailServer(uint16_t port) {
    EmailSettingsRecord account{};
    Stringx("127.0.0.1").CopyTo(account.Server, '\0');
    for (auto* text : {&account.User, &account.Password, &account.Email, &account.Sender})
        Stringx("a@b").CopyTo(*text, '\0');
    account.Port = port;
    // Closings have to be mailed without anybody touching the mail button.
    account.AutoEmail = 1;
    EXPECT_TRUE(EmailSettings_Write(account));
}

TEST(Closings, WhatIsOverdueIsClosedAndTheNewYearWaitsForTheOldOne) {
    TillFolder().Run([](Till& till) {
        NfRestaurantData owner{};
        till.Do([&] {
            NF525_ReadRestaurantData(owner);
            owner.YearStart = 101;
            // The change of year is due only next year, so the first sale falls into the old one
            // and the clock must move for it to be overdue.
            owner.NextYearChange = Clock_ReadPacked().Year + 1;
            NF525_WriteRestaurantData(owner);
            SetupEdit()->PeriodSelector = 0; // this owner reads only days
        });
        SellCappuccinos(till, 1);
        till.Do([&] {
            // February, or March if the sale was made in a February, so that the number of the
            // month changes along with the year.
            const auto month = Clock_ReadPacked().Month == 2 ? 3u : 2u;
            Clock_SetPacked(
                {.Second = 0, .Minute = 5, .Hour = 12, .Day = 15, .Month = month, .Year = owner.NextYearChange});
        });
        Open(till, Screens::Start);
        Awaits(till, "The year must be closed");
        // Day and month were closed by opening the start page. There is no entry for the year,
        // which waits for somebody to do it.
        EXPECT_EQ(Audited(till).Closings, (std::map<char, int>{{'J', 1}, {'M', 1}}));
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Closing, ReportPeriod::Month);
        // Closing the month by hand must not make a second one.
        Awaits(till, "Already closed by itself");
        Open(till, Screens::Start);
        Awaits(till, "The year must be closed");
        // This sale opens a day in the new year, and the message about the year has to stay away
        // until that day is closed.
        SellCappuccinos(till, 1);
        EXPECT_FALSE(till.HasBox()) << "nobody can do it before the day is closed";
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Touch(ReportMenuZones::Back);
        Awaits(till, "The year must be closed");
        OpenReportMenu(till);
        // The month has to go before the year that contains it.
        ClosePeriod(till, ReportPeriod::Month);
        ClosePeriod(till, ReportPeriod::Year);
        till.Touch(ReportMenuZones::Back);
        Expect(till, "document numbers");
        Expect(till, "successfully");
        SellCappuccinos(till, 1);
        // Numbering starts again with the closed year, so the next receipt is the first.
        EXPECT_NE(Books_Of(till).Receipts.back().find("Ticket 1/"), std::string::npos);
        // Two closings came by themselves, day and month, and three by hand, day, month and year:
        // 2 + 3 = 5.
        EXPECT_EQ(Audited(till).Archives, 5);
    });
}

TEST(Closings, AClosedMonthIsNotDueAgainWithTheFirstSaleOfTheNext) {
    // Once at noon and once in the small hours, when the date has changed but the business day may
    // not have.
    for (const uint32_t hour : {12, 1}) {
        TillFolder().Run([=](Till& till) {
            till.Do([=] {
                PackedClock clock = Clock_ReadPacked();
                clock.Month = 12;
                // The last day of December, so that the next day changes both month and year.
                clock.Day = 31;
                Clock_SetPacked(clock);
                SellAtCounter(Cappuccino, 1);
                CloseBooksOf(ReportPeriod::Day);
                NextDay();
                clock = Clock_ReadPacked();
                clock.Hour = hour;
                Clock_SetPacked(clock);
                SellAtCounter(Cappuccino, 1); // before the start page has seen the new date
            });
            Books_Of(till);
            Open(till, Screens::Start);
            // The day was closed by hand and the month by itself. The sale on the first of January
            // is still open and must not be swept into either.
            EXPECT_EQ(Audited(till).Closings, (std::map<char, int>{{'J', 1}, {'M', 1}}));
            till.Do([] {
                CloseBooksOf(ReportPeriod::Day);
                NextDay();
            });
            Open(till, Screens::Start);
            // Only the count of days has grown. Had the sale in January been taken for one of the
            // old month, M would be 2.
            EXPECT_EQ(Audited(till).Closings, (std::map<char, int>{{'J', 2}, {'M', 1}})) << "at " << hour;
        });
    }
}

TEST(Closings, TheYearChangesAlsoWhileTheTillStaysOn) { // until the next November, though it is January by then
    TillFolder().Run([](Till& till) {
        const uint32_t year = Clock_ReadPacked().Year;
        till.Do([&] {
            NfRestaurantData owner{};
            NF525_ReadRestaurantData(owner);
            // Day 1 of month 11, written as day times 100 plus month; in the test of the overdue
            // year 101 is the first of January.
            owner.YearStart = 111;
            owner.NextYearChange = static_cast<uint8_t>(year);
            NF525_WriteRestaurantData(owner);
            // The business day begins at five. Nine minutes past midnight on 1 November therefore
            // still belongs to 31 October, and the year must not end during that evening.
            SetupEdit()->StartingHour = 500;
            Clock_SetPacked({.Second = 0, .Minute = 50, .Hour = 23, .Day = 31, .Month = 10, .Year = year});
        });
        Open(till, Screens::Start); // by itself it looks at the date only with a new minute, and it may be 50 already
        SellCappuccinos(till, 1);
        till.Do([&] { Clock_SetPacked({.Second = 0, .Minute = 9, .Hour = 0, .Day = 1, .Month = 11, .Year = year}); });
        SellCappuccinos(till, 1);
        EXPECT_FALSE(till.HasBox()) << "the evening goes on";
        // Back before midnight, so that day, month and year can be closed as those of October.
        till.Do(
            [&] { Clock_SetPacked({.Second = 0, .Minute = 55, .Hour = 23, .Day = 31, .Month = 10, .Year = year}); });
        OpenReportMenu(till);
        for (const auto period : {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year})
            ClosePeriod(till, period);
        till.Touch(ReportMenuZones::Back);
        // The till isn't restarted between the years, so it has to notice the new date by itself.
        till.Do(
            [&] { Clock_SetPacked({.Second = 0, .Minute = 5, .Hour = 0, .Day = 1, .Month = 1, .Year = year + 1}); });
        // Polls because the till looks at the date in its own time. The year closed in October
        // ends the one due in this year, so the next change is due in the following November,
        // which is stored as year + 1.
        WaitFor(till, [&] {
            NfRestaurantData owner{};
            till.Do([&] { NF525_ReadRestaurantData(owner); });
            return owner.NextYearChange == year + 1;
        });
        EXPECT_FALSE(till.HasBox());
        SellCappuccinos(till, 1);
        EXPECT_NE(Books_Of(till).Receipts.back().find("Ticket 1/"), std::string::npos);
    });
}

TEST(Closings, WhoStaysSignedOnLeavesForThemOnceTheyCanBeDone) {
    LinkedTills().Server.Do([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Cappuccino", "2");
        till.TouchKey(Command::Done);
        waiter.OpenTable("5");
        Open(till, Screens::SplitMenu, 2);
        till.Touch(SplitMenuZones::Back);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        // The extra minute gives the till a new minute to notice, so even pass(0) makes it look at
        // the time again.
        const auto pass = [&](int hours) {
            till.Do([=] { WallClock_Set(WallClock_Now() + std::chrono::hours(hours) + std::chrono::minutes(1)); });
        };
        pass(48);
        till.Do([] {});
        // Two days are overdue, but the table was split and its shares aren't paid, so nobody may
        // be thrown out of the sale.
        EXPECT_EQ(till.Screen(), Screens::Sales) << "guests still pay their shares";
        // Takes away the open shares, the last thing that held the closing back. One more minute
        // then has to be enough.
        till.Do([] { ASSERT_TRUE(Track_PurgeKind(1, 0)); });
        pass(0);
        WaitFor(till, [&] { return till.Screen() == Screens::Start; });
        EXPECT_EQ(Audited(till).Closings['J'], 1);
    });
}

TEST(Closings, TheServerMayRestOnAPageBesideTheSale) {
    for (const uint16_t page : {Screens::OpenTracks, Screens::Reservations}) {
        LinkedTills().Server.Do([page](Till& till) {
            Serving waiter(till);
            waiter.Sell("Coffee", "Cappuccino");
            till.TouchKey(Command::Document, Serving::Receipt);
            Books_Of(till);
            Open(till, page);
            ASSERT_EQ(till.Screen(), page);
            // First two days and a minute, 2881 minutes, then one minute more, each followed by an
            // empty turn in which the till can react.
            for (const int minutes : {48 * 60 + 1, 1})
                till.Do([=] { WallClock_Set(WallClock_Now() + std::chrono::minutes(minutes)); }), till.Do([] {});
            // Nobody touches anything here: the till must leave the page for the start page by
            // itself.
            EXPECT_TRUE(Eventually([&] { return till.Screen() == Screens::Start; })) << page;
            EXPECT_EQ(Audited(till).Closings['J'], 1);
        });
    }
}

TEST(Closings, ATillWhoseLastWaiterHasSignedOffClosesItsDay) {
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Coffee", "Cappuccino");
        till.TouchKey(Command::Document, Serving::Receipt);
        Books_Of(till);
        waiter.Post(Command::Operator); // as when he takes his key away
        // Signing off alone doesn't bring the start page. The till has to get there from the sales
        // page once the day is overdue.
        EXPECT_EQ(till.Screen(), Screens::Sales);
        till.Do([] { WallClock_Set(WallClock_Now() + std::chrono::minutes(48 * 60 + 1)); });
        WaitFor(till, [&] { return till.Screen() == Screens::Start; });
        EXPECT_EQ(Audited(till).Closings['J'], 1);
    });
}

TEST(Closings, TheServerClosesTheDayOfAllTills) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SellAsManager(till);
        till.Do([] { EXPECT_EQ(JournalList_Fill(Journal::Main, 9).size(), 1u); });
    });
    // The client's sale reaches the server on its own time. Closing sooner would close a day
    // without it.
    shop.Server.Until([] { return ReportDay_Read(CSetupList::Of(false).Folder).has_value(); });
    shop.Server.Do([](Till& till) {
        till.Do([] {
            ZClosing closing({.Operator = 1});
            EXPECT_EQ(closing.Print(), ZResult::Done);
            // Made after printing, so that only Close meets the full disk. It goes out of scope
            // with the block, and the later closing has room again.
            const FullDisk full;
            EXPECT_EQ(closing.Close(), ZResult::NoText);
        });
    });
    // Waits until the server answers again. Without this the client might keep its journal only
    // because it couldn't hear of any closing.
    shop.Client.Until([] { return Server().Ask<Net::Ping>().has_value(); });
    shop.Client.Do([](Till& till) {
        // The closing failed, so the client must still hold its one receipt.
        till.Do([] { EXPECT_EQ(JournalList_Fill(Journal::Main, 9).size(), 1u) << "the day goes on"; });
    });
    shop.Server.Do([](Till& till) {
        // Booked at the server only, to be looked for in the package of the closed day.
        till.Do([] { EXPECT_TRUE(CashInOut_RecordFreeText(1, -300, "Ice cubes")); });
        OpenReportMenu(till);
        ClosePeriod(till);
        // The only sale was made at the client, so this amount shows that the server closed the
        // day for both.
        EXPECT_EQ(Audited(till).Closed, CappuccinoPrice);
        Books_Of(till).ExpectTotals({});
        const auto packages = Folder_Entries(GfeXml_StoreFolder() + "\\*.zip", Files | Deep);
        ASSERT_EQ(packages.size(), 1u);
        ZipArchive zip;
        ASSERT_TRUE(zip.Open(packages[0].Full()) && zip.Extract("\\Flash Disk\\Seen"));
        // The at() throws when the package held no XML file, where an index would read past the
        // end.
        EXPECT_NE(FileText(Folder_Entries("\\Flash Disk\\Seen\\*.xml", Files).at(0).Full()).find("Ice cubes"),
                  std::string::npos);
    });
    // News of the closing travels to the client, which then drops its journal and the exports made
    // from it. Both have to be gone before the next sale is tried.
    shop.Client.Until([] {
        const Path exports = Journal_Path(Journal::Main).FolderPart() + "\\EJ_*.*";
        return JournalList_Fill(Journal::Main, 9).empty() && Folder_Entries(exports, Files).empty();
    });
    shop.Client.Do([](Till& till) {
        till.Type("1234\r");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, 1);
        EXPECT_FALSE(till.HasBox());
    });
    shop.Server.Until([] { return ReportDay_Read(CSetupList::Of(false).Folder).has_value(); });
    // One Cappuccino and not two: the sale before the closing doesn't come back into the new day.
    shop.Server.Do([](Till& till) { Books_Of(till).ExpectTotals({CappuccinoPrice}); });
}

TEST(Closings, AClientsReportEndsInOrdinaryLetters) {
    LinkedTills shop;
    shop.Client.Do([](Till& till) {
        SellAsManager(till);
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Closing);
        till.Touch(DayReportZones::Print);
        Awaits(till, "this till (counters to zero) ?");
        Awaits(till, "ZReport successfully");
        // The receipt is searched as plain text, so the heading has to be printed in characters
        // that can be read back.
        EXPECT_NE(Books_Of(till).Receipts.back().find("ZReport # 000001"), std::string::npos);
    });
}

TEST(Closings, TheEndOfAShiftLeavesTheDaysStock) {
    LinkedTills shop;
    shop.Server.Do([](Till& till) {
        till.Do([] {
            CPluCursor item;
            ASSERT_TRUE(item.Read(Cappuccino));
            // The item is counted, and its stock is set back at the end of the day. The test wants
            // that to happen then and not at the end of a shift.
            item.Record.Stock = item.Record.StockAutoReset = 1;
            EXPECT_TRUE(MasterEdit<PluRecord>::Store(Cappuccino, item.Record) && Stock_Change(Cappuccino, 10, 1));
        });
    });
    // The same condition must come true on both tills, as the stock is shared and a change made on
    // one arrives later on the other.
    const auto bothHave = [&](auto isSo) { shop.Server.Until(isSo), shop.Client.Until(isSo); };
    bothHave([] { return Stock().GetLevel(Cappuccino).Level == 10; });
    shop.Client.Do([](Till& till) { SellCappuccinos(till, 1); });
    shop.Server.Until([] { return ReportDay_Read(CSetupList::Of(false).Folder).has_value(); });
    shop.Server.Do([](Till& till) {
        OpenReportMenu(till);
        ClosePeriod(till, ReportPeriod::Shifts);
        till.Touch(ReportMenuZones::Back);
        SellCappuccinos(till, 1);
        const StatFile payments(CSetupList::Of(false).Folder, StatKind::Payment);
        const auto taken = [&](ReportPeriod period) { return payments.Row(1, int(period)).Amount(); };
        // The client's sale went with the closed shift, so only the server's is left here, while
        // the day still counts both.
        EXPECT_EQ(taken(ReportPeriod::Shifts), CappuccinoPrice);
        EXPECT_EQ(taken(ReportPeriod::Day), 2 * CappuccinoPrice);
    });
    // 10 less one at the client and one at the server. A shift that reset the stock would have
    // left another level.
    bothHave([] { return Stock().GetLevel(Cappuccino).Level == 8; });
    shop.Server.Do([](Till& till) {
        OpenReportMenu(till);
        ClosePeriod(till);
    });
    // Closing the day clears what was left, on the client as well.
    bothHave([] { return Stock().GetLevel(Cappuccino).Level == 0; });
}

// The table is stored without payment, so its bill survives the waiter signing off.
void LeaveOpen(Till& till, const char* table) { // with a Cappuccino
    Serving(till).OpenTable(table);
    till.TouchText("Cappuccino");
    till.TouchKey(Command::Done);
    SignOff(till);
}

TEST(Closings, AMonthFollowsItsLastDayThoughATableWithItsNoteStaysOpenAndTheTillIsRestarted) {
    TillFolder folder;
    folder.Run([](Till& till) {
        LeaveOpen(till, "5");
        Serving(till).OpenTable("5");
        // The note is printed but not paid, so the table stays open across the closing of the day.
        till.TouchKey(Command::Document, Serving::PreBill);
        Books_Of(till);
        SignOff(till);
        till.Do([] { CloseBooksOf(ReportPeriod::Day); });
    });
    // The same folder is run a second time, so this till knows only what the first one stored.
    folder.Run([](Till& till) { till.Do([] { CloseBooksOf(ReportPeriod::Month); }); });
}

int32_t SoldBy(const CSetupList& tills) {
    // Bills still open are added to what has been paid, so a table left with one Cappuccino counts
    // as sold.
    const StatFile waiters = Waiters_WithOpenBills(tills);
    return waiters.Row(1, 0).Sum(WaiterItem::Sold).Amount;
}

TEST(Closings, AGroupOfTillsHasAReportOfItsOwn) {
    static constexpr uint16_t hugo = 2;
    LinkedTills shop;
    shop.Server.Do([](Till& till) {
        till.Do([] {
            // The mask 0b10 picks the client alone, as the sums below show: 2 Cappuccinos for the
            // group against 5 for all tills.
            ReportAggregateRecord terrace{"Terrace", 0b10, 1, {}, 0};
            ASSERT_TRUE(Table_Write(1, terrace) && ReportAggregates_Rebuild(CSetupList::Of(false)));
        });
        SellCappuccinos(till, 2);
        LeaveOpen(till, "5");
    });
    shop.Client.Do([](Till& till) {
        // Signing on and off at the client makes Hugo's working time begin there, which the
        // group's report is to show later.
        till.Type("2222\r"), SignOff(till);
        SellCappuccinos(till, 1);
        LeaveOpen(till, "6");
        till.Do([] { EXPECT_EQ(SoldBy(CSetupList::Of(false)), 2 * CappuccinoPrice); });
    });
    shop.Server.Until([] { return ReportDay_Read(CSetupList::Of(false).GroupFolder(1)).has_value(); });
    shop.Server.Do([] {
        CSetupList tills = CSetupList::Of(false);
        // The server has two paid and one open, the client one paid and one open: 2 + 1 + 1 + 1 =
        // 5.
        EXPECT_EQ(SoldBy(tills), 5 * CappuccinoPrice);
        EXPECT_TRUE(Attendance_Step(ClockStep::Out, hugo, 1)); // who came at the client
        // The list of tills is kept and only its folder changed, so the same sum is now read from
        // the group's own files.
        tills.Folder = tills.GroupFolder(1);
        EXPECT_EQ(SoldBy(tills), 2 * CappuccinoPrice);
        const StatFile waiters(tills.Folder, StatKind::Waiter);
        EXPECT_GT(waiters.Row(hugo, 0).Sum(WaiterItem::WorkingTime).Quantity, 0);
    });
    shop.Server.Do([](Till& till) {
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Reading);
        // Three paid Cappuccinos at 4,20 make 12,60. The two on open tables aren't in this figure.
        // The group has one paid, hence 4,20 below.
        WaitFor(till, "12,60");
        till.TouchText("Terrace");
        WaitFor(till, "4,20");
        Picture(till, "report-group");
        EXPECT_FALSE(till.Shows("12,60"));
        till.Touch(DayReportZones::Back);
        ClosePeriod(till);
        // Closing the whole shop must clear the group's figures too, or its next report would
        // count this day twice.
        till.Do([] { EXPECT_FALSE(ReportDay_Read(CSetupList::Of(false).GroupFolder(1))); });
    });
}

TEST(Closings, TrainingIsClearedWithoutAClosing) {
    TillFolder().Run([](Till& till) {
        SellCappuccinos(till, 1);
        till.Do([] {
            // The closing carries the training flag, and the real sale made before must not be
            // touched by it.
            ZClosing closing({.Operator = 1, .Training = true});
            EXPECT_EQ(closing.Print(), ZResult::Done);
            EXPECT_EQ(closing.Close(), ZResult::Done);
        });
        const Books books = Books_Of(till);
        // The real sale is still in the books and no archive was made, so nothing was closed in
        // earnest.
        books.ExpectTotals({CappuccinoPrice});
        EXPECT_EQ(Audited(till).Archives, 0);
        std::string paper;
        for (const std::string& sheet : books.Receipts) paper += sheet;
        // The paper has to say that it was training and must not carry the heading of a real
        // report.
        EXPECT_TRUE(paper.find("TRAINING") != paper.npos && paper.find("Z Report") == paper.npos) << paper;
    });
}

TEST(Closings, AReportGoesByMailAndAsXml) {
    TillFolder().Run([](Till& till) {
        // Port 0 lets the system choose a free one. The settings take the number that was really
        // given.
        const TcpListener door({{127, 0, 0, 1}, 0});
        FakeFtp server;
        SellCappuccinos(till, 2);
        till.Do([&] {
            UseMailServer(door.Port());
            EnableFtp(FtpUse::Reports, server);
        });
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Reading);
        // The answering side runs in a thread of its own and starts before the touch, since the
        // till waits for replies. It gets the listener by reference because std::async copies its
        // arguments.
        auto heard = std::async(std::launch::async, MailServer, std::cref(door), MailReplies);
        till.Touch(DayReportZones::Mail);
        Awaits(till, "successfully");
        EXPECT_NE(heard.get().find("Cappuccino"), std::string::npos);
        till.Touch(DayReportZones::Back);

        ShowReport(till, ReportEntry::Closing);
        till.Touch(DayReportZones::Print);
        WaitFor(till, "(counters to zero) ?");
        // No connection may be opened before the question is answered, since a mail server
        // wouldn't wait as long as the box may stay.
        EXPECT_FALSE(Socket_Wait(door.Handle(), SocketReady::ToRead, 0)) << "it may stay open";
        heard = std::async(std::launch::async, MailServer, std::cref(door), MailReplies);
        till.Answer(true);
        Awaits(till, "ZReport successfully");
        EXPECT_NE(heard.get().find("ZReport # 1"), std::string::npos);
        const auto sent = server.Names("/home/Q7RReport");
        // Only the closing leaves a file. The reading before it was mailed but adds none, so there
        // is one and not two.
        ASSERT_EQ(sent.size(), 1u);
        EXPECT_NE(server.File(sent[0]).find("Cappuccino"), std::string::npos);
    });
}

TEST(Closings, AClosingThatHasToWaitIsMailedOnce) {
    TillFolder().Run([](Till& till) {
        const TcpListener door({{127, 0, 0, 1}, 0});
        SellCappuccinos(till, 1);
        till.Do([&] {
            UseMailServer(door.Port());
            // The hook now says that the sale can't be interrupted. std::exchange keeps the former
            // one to be put back below.
            const auto wait = std::exchange(SalesWait.Call, [] { return true; });
            PackedClock nextYear = Clock_ReadPacked();
            nextYear.Year++, nextYear.Day = 1; // which every month has
            Clock_SetPacked(nextYear);
            // The closing is due but must wait. Nothing may be mailed for it yet, which the next
            // line checks by finding no caller at the door.
            Report_CloseWhenDue();
            EXPECT_FALSE(Socket_Wait(door.Handle(), SocketReady::ToRead, 0));
            SalesWait.Call = wait;
            auto heard = std::async(std::launch::async, MailServer, std::cref(door), MailReplies);
            // The same call again, now with the way free: this time it closes and its mail goes
            // out.
            Report_CloseWhenDue();
            const std::string mails = heard.get();
            EXPECT_NE(mails.find("ZReport # 1"), std::string::npos) << mails;
            EXPECT_NE(mails.find("Cappuccino"), std::string::npos);
        });
    });
}

TEST(Closings, AReportThatNobodySawFailToBeMailedIsNamedUntilOneIsMailed) {
    TillFolder().Run([](Till& till) {
        const TcpListener door({{127, 0, 0, 1}, 0});
        // Nothing is expected to listen on this port, so the attempt to send fails.
        constexpr uint16_t closed = 1;
        till.Type("1234\r");
        till.Do([] {
            UseMailServer(closed);
            Report_SendClosingEmail("ZReport # 1", false);
        });
        // The failure happened without a box for anybody to see, so it has to appear on the screen
        // of whoever is signed on.
        WaitFor(till, "Report not sent by e-mail");
        till.Do([&] {
            UseMailServer(door.Port());
            auto heard = std::async(std::launch::async, MailServer, std::cref(door), MailReplies);
            Report_SendClosingEmail("ZReport # 2", false);
            EXPECT_NE(heard.get().find("ZReport # 2"), std::string::npos);
        });
        // The message goes only after a mail has got through. Until then it would stand there for
        // every waiter.
        WaitFor(till, [&] { return !till.Shows("Report not sent"); });
    });
}

TEST(JournalExports, ATillWithoutOthersHasAPackageForTheBackOffice) {
    TillFolder().Run([](Till& till) {
        FakeFtp server;
        SellCappuccinos(till, 1);
        till.Do([&] {
            EnableFtp(FtpUse::BackOffice, server);
            Journal_ExportPeriod(Journal_PlanExport(Journal::Main, 1));
            // The till is neither networked nor a server here, yet a package must be waiting in
            // the queue.
            EXPECT_FALSE(Folder_Entries(GfeXml_QueueFolder() + "\\*.*", Files | Deep).empty());
        });
    });
}

TEST(JournalExports, APackageIsSentUntilTheBackOfficeAcceptsIt) {
    TillFolder().Run([](Till& till) {
        FakeFtp server;
        const TcpListener office({{127, 0, 0, 1}, 0});
        // Plays the back office and says yes to every request. Being declared after the listener,
        // it is stopped and joined before the listener goes.
        const std::jthread grantsLocks([&](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                // Waits 50 ms at most, so that a request to stop is noticed even when nobody
                // calls.
                if (!Socket_Wait(office.Handle(), SocketReady::ToRead, 50)) continue;
                TcpStream caller = office.Accept();
                // Reads the request to its end and throws it away, as the answer is the same for
                // all.
                for (std::string line; caller.Line(line, 50);) {
                }
                caller.Write("HTTP/1.1 200 OK\r\n\r\nRESULT:=1\r\n");
                caller.Flush(5000);
            }
        });
        Registry_Write("Cloud", "Host", "127.0.0.1");
        Registry_Write("Cloud", "Port", std::to_string(office.Port()));
        SellCappuccinos(till, 1);
        till.Do([&] {
            const SetupRecord alone = ::Setup();
            SetupRecord settings = alone;
            // Makes the till act as the server of a network. The former settings are kept in alone
            // and restored at the end.
            settings.Networked = settings.Server = 1;
            Setup_Use(settings);
            EnableFtp(FtpUse::BackOffice, server);
            const Path package = GfeXml_Export(Journal_Path(Journal::Main), {1, 261231, 235900}).value();
            const std::string remote = "/home/ejz/" + std::string(package.FileName().View()) + ".zip";
            const auto markers = [] { return Folder_Entries(GfeXml_QueueFolder() + "\\*.*", Files | Deep).size(); };
            // The first pass sends the package and .ERR rejects it, so the second sends it again.
            // Then .OK accepts it, and the third pass below only removes the marker.
            for (const char* answer : {".ERR", ".OK"}) {
                // Emptied before each pass, so that equal contents afterwards prove a new upload
                // and not the remains of the last one.
                server.Put(remote, "");
                EXPECT_TRUE(GfeXml_RunQueuePass());
                EXPECT_TRUE(server.File(remote) == FileText(package + ".zip")) << "before " << answer;
                EXPECT_EQ(markers(), 1u);
                server.Put(remote + answer, "");
            }
            EXPECT_TRUE(GfeXml_RunQueuePass());
            EXPECT_EQ(markers(), 0u);

            server.Put(remote, ""); // one that was made alone, and the till is a client again
            EXPECT_TRUE(GfeXml_Queue(package.FileName()));
            EnableFtp(FtpUse::Reports, server);
            EXPECT_TRUE(Report_WriteXmlFile(1, 1, ReportPeriod::Day));
            // As a client the till no longer runs the queue as a server would, yet what it made
            // before must still go out.
            settings.Server = 0;
            Setup_Use(settings);
            // From here the sending happens in the background, which is why the two checks below
            // wait. It is stopped before the settings are put back.
            BackOfficePoll_Start();
            EXPECT_TRUE(Eventually([&] { return server.File(remote) == FileText(package + ".zip"); }));
            EXPECT_TRUE(Eventually([&] { return server.Names("/home/Q7RReport").size() == 1; }));
            BackOfficePoll_Stop();
            Setup_Use(alone);
        });
    });
}

TEST(Closings, FilesOfAnOlderReleaseOrAnotherOwnerGoOnlyWhenNothingIsLost) {
    TillFolder folder;
    folder.Run([](Till& till) {
        FiscalLog silent;
        SellCappuccinos(till, 1);
        // The sale belongs to a day that is still open, so the data can't be given up yet.
        till.Do([&] { EXPECT_EQ(NF525_RefurbishTerminal("1", silent), Refurbishing::NeedsDailyZ); });
        OpenReportMenu(till);
        ClosePeriod(till);
        PlugIn("USB DISK");
        till.Do([&] {
            ArchiveInfoRow row = ArchiveInfo_ReadLast().value();
            // Rewrites the last archive entry as one of release "1", so the files look older than
            // the software.
            row[ArchiveColumn::Release] = "1";
            ArchiveInfo_Write(row);
            EXPECT_EQ(NF525_AlignFileSet(), Alignment::NeedsDowngrade);
            // The day is closed now, but its archive is stored only on this till, so the data
            // still can't go. The export to the stick on the next line removes that obstacle.
            EXPECT_EQ(NF525_RefurbishTerminal("1", silent), Refurbishing::NeedsPurge);
            EXPECT_EQ(NF525_ExportArchiveStore(1), StoreExport::Done);
        });
    });
    folder.Run([](Till& till) {
        // With the archives exported the till starts as usual, and the files have been brought to
        // this release without losing the closed amount.
        ASSERT_EQ(till.Screen(), Screens::Start) << testing::PrintToString(till.Texts());
        EXPECT_TRUE(ArchiveInfo_ReadLast().value().IsOfThisRelease());
        EXPECT_EQ(Audited(till).Closed, CappuccinoPrice);
        FiscalLog silent;
        till.Do([&] { EXPECT_EQ(NF525_RefurbishTerminal("1", silent), Refurbishing::Done); });
    });
    // The former owner's data are gone, so the third start finds no restaurant to work for.
    folder.Run([](Till& till) { EXPECT_TRUE(till.Shows("Not found Fiscal-Restaurant-Data")); });
}

TEST(Closings, FilesOfAnOlderReleaseWithDocumentsWaitForTheirOwnSoftware) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SellCappuccinos(till, 1);
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Do([] {
            ArchiveInfoRow row = ArchiveInfo_ReadLast().value();
            // As in the test before, but nothing is exported this time, so the documents exist
            // only here and the files may not be converted.
            row[ArchiveColumn::Release] = "1";
            ArchiveInfo_Write(row);
        });
    });
    const Maker maker;
    folder.Run([&](Till& till) {
        EXPECT_TRUE(till.Shows("former version is needed"));
        PlugIn("USB DISK");
        // The upgrade and the file beside it are both on the stick before the message is answered,
        // because the till looks for them there.
        maker.PutUpgrade("\\USB DISK\\");
        PutFile("\\USB DISK\\QuendalServiceMenu.On");
        Awaits(till, "Upgrade Successful");
        WaitFor(till, "Switch Power Off");
    });
    // Checked after the run has ended: the new library must be in its folder, waiting for the next
    // start.
    EXPECT_EQ(FileText(DataRoot() + "\\Dll\\New.dll"), "new");
}

TEST(Reading, BooksFirstWhatAFullDiskKeptOut) {
    // Rooms from 2000 to 5500 in steps of 500 let the disk fill up at different points of one
    // booking.
    for (int room = 2000; room < 6000; room += 500) {
        TillFolder().Run([=](Till& till) {
            int booked = 0;
            till.Do([&] {
                // Any message about the full disk is answered by this function, so no box waits
                // for a touch while the booking runs.
                AnswerMessage = [](const Msg&, const Stringx&) { return true; };
                {
                    // The disk is full only within this block. The report opened later has room to
                    // book what was kept out.
                    const FullDisk full(room);
                    // Becomes 1 if the movement was accepted and 0 if not, and the checks below
                    // use it as a count.
                    booked = CashInOut_RecordFreeText(1, -300, "Ice cubes");
                }
                AnswerMessage = nullptr;
            });
            OpenReportMenu(till);
            ShowReport(till, ReportEntry::Reading);
            till.Do([&] {
                int journalled = 0;
                Journal_Walk(Journal::Main, Direction::Forward, [&](uint32_t, std::span<const JournalRecord> records) {
                    journalled +=
                        static_cast<int>(std::ranges::count(records, JournalKind::CashMovement, &JournalRecord::Kind));
                    return Walk::Go;
                });
                // An accepted movement must be in the journal exactly once and a refused one not
                // at all, wherever the disk gave out.
                EXPECT_EQ(journalled, booked) << room;
                // The drawer must agree with the journal: -300 after an accepted movement and 0
                // after a refused one.
                EXPECT_EQ(SystemData_Get().DrawerCashTotal, -300 * booked) << room;
            });
        });
    }
}

} // namespace
