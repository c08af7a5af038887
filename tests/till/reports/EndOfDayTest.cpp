// Reports on the screen and on paper, and the closings that follow them.
#include "Files.h"
#include "FullDisk.h"
#include "MealVouchers.h"
#include "Repeats.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/archive/FolderArchive.h"
#include "customers/accounts/AccountDesk.h"
#include "customers/accounts/AccountPrints.h"
#include "customers/cards/CardOperations.h"
#include "customers/cash/CashDesk.h"
#include "customers/staff/Attendance.h"
#include "data/accounts/AccountStore.h"
#include "data/items/PluRecord.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupEdit.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/store/YearNumbers.h"
#include "gui/screen/Messages.h"
#include "gui/screen/ScreenLayout.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/JournalFile.h"
#include "reports/archive/ReportArchive.h"
#include "reports/closing/ZClosing.h"
#include "reports/run/ReportRun.h"
#include "setup/items/ItemExtras.h"
#include "setup/people/WaiterChanges.h"
#include "till/Days.h"
#include "till/DeadlyDisk.h"
#include "till/Serving.h"
#include "till/SettingsHand.h"
#include "till/reports/Manager.h"
#include "zones/CashReportZones.h"
#include "zones/ReportArchiveZones.h"
#include "zones/ReportViewerZones.h"
#include "zones/WaiterReportsZones.h"

#include <fstream>

namespace {

// Joins the receipts from index before to the newest one. A test notes the number of receipts,
// lets the till print, and passes that number here, so that earlier paper can't satisfy its
// checks. With nothing printed since, the text is empty.
std::string LastSheets(Till& till, size_t before) {
    std::string text;
    const Books books = Books_Of(till);
    for (size_t i = before; i < books.Receipts.size(); i++) text += books.Receipts[i];
    return text;
}

bool Holds(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

// A reading goes through sections and period to the report on the screen, and from there to paper.
// Three Cappuccinos at 420 cents make the 12,60 looked for.
TEST(EndOfDay, AReadingShowsAndPrintsTheDayAndChangesNothing) {
    TillFolder().Run([](Till& till) {
        SellCappuccinos(till, 3);
        const size_t receipts = Books_Of(till).Receipts.size();
        OpenReportMenu(till);
        Picture(till, "report-menu");
        Choose(till, ReportEntry::Reading);
        Picture(till, "report-sections");
        till.Touch(ReportSectionsZones::Confirm);
        Picture(till, "report-period");
        till.Touch(ReportPeriodZones::Period);
        WaitFor(till, "Cappuccino");
        Picture(till, "report-x");
        till.TouchButton(DayReportZones::Down);
        // Scrolling down must take the article off the screen, while the paper printed next still
        // has to carry it.
        EXPECT_FALSE(till.Shows("Cappuccino"));
        till.Touch(DayReportZones::Print);
        WaitFor(till, [&] { return till.Screen() == Screens::ReportMenu; });
        const std::string paper = LastSheets(till, receipts);
        for (const char* part : {"Cappuccino", "Camille", "Cash", "12,60"})
            EXPECT_TRUE(Holds(paper, part)) << part << paper;
        // The three bills still stand in the totals, so the printed reading has set nothing back
        // to zero.
        Books_Of(till).ExpectTotals({420, 420, 420});

        Choose(till, ReportEntry::Waiters);
        till.TouchText("Camille");
        Picture(till, "report-waiters");
        // Counted anew, since the reading printed above holds 12,60 as well and would hide a
        // waiter report that lacks it.
        const size_t reported = Books_Of(till).Receipts.size();
        till.Touch(WaiterReportsZones::Print);
        EXPECT_TRUE(Holds(LastSheets(till, reported), "12,60"));
    });
}

// A voucher of 850 cents pays a part of the main course and the card takes the rest. The reading
// must name the voucher by count and value, as 1 x 8,50.
TEST(EndOfDay, AReadingListsMealVouchersBesideTheOtherPayments) { // or these come to less than was sold
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.Sell("Mains", "Entrec");
        till.Type("$" + VoucherCode(4711, 850, 2) + "\r");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Document, Serving::Receipt);
        // Taken after the bill is printed, so that a voucher line on the customer's own receipt
        // can't pass for one in the report.
        const size_t receipts = Books_Of(till).Receipts.size();
        SignOff(till);
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Reading);
        till.Touch(DayReportZones::Print);
        WaitFor(till, [&] { return till.Screen() == Screens::ReportMenu; });
        const std::string paper = LastSheets(till, receipts);
        EXPECT_TRUE(Holds(paper, "1 x     8,50")) << paper;
    });
}

// One waiter is turned away from the reports altogether. The other gets in, but without the
// closing, and his reading must name him and his own sales.
TEST(EndOfDay, AWaiterGetsOnlyHisOwnReport) {
    TillFolder().Run([](Till& till) {
        SellCappuccinos(till, 1, "2222");
        OpenReportMenu(till, "4444");
        Expect(till, "not allowed");
        {
            // Until the end of this block EJ.FLS has no room. The second sale is made in that
            // state, the message it brings is answered, and the sale must still count in the
            // report below.
            const NoRoomFor full("EJ.FLS");
            till.Type("2222\r");
            till.TouchText("Cappuccino");
            till.TouchKey(Command::Document, 1);
            till.Answer(true);
            SignOff(till);
            OpenReportMenu(till, "2222");
        }
        // The closing must be switched off for this waiter even though the menu itself opens for
        // him.
        EXPECT_FALSE(ScreenLayout_Zone(ReportMenuZones::Entry + static_cast<uint8_t>(ReportEntry::Closing)).On);
        Choose(till, ReportEntry::Reading);
        // His reading brings up neither the choice of sections nor that of a period: the till is
        // back at the menu straight away, with the report on paper.
        EXPECT_EQ(till.Screen(), Screens::ReportMenu);
        // Sheets 0 and 1 are the receipts of the two sales, so the report starts at 2. Its 8,40 is
        // 4,20 from before the disk filled up and 4,20 from after.
        const std::string report = LastSheets(till, 2);
        EXPECT_TRUE(Holds(report, "Hugo") && Holds(report, "8,40")) << report;
    });
}

// Of a customer who had a Cappuccino at each of two VAT rates
std::string Statement(Till& till) {
    constexpr uint16_t customer = 11;
    till.Do([] {
        // Base and VAT of one Cappuccino, in cents: 420 at 10 % is 382 + 38, and at 12 % it is 375
        // + 45. Both pairs add up to the price, so the statement can tell the rates apart by the
        // amounts posted.
        for (const auto& [base, vat] : {std::pair(382, 38), {375, 45}}) {
            // A charge is posted as a negative amount, while its VAT base and VAT stay positive.
            AccountMovement bill = AccountMovement_Build(MovementKind::Charge, -CappuccinoPrice);
            bill.VatBase[0] = base, bill.VatAmount[0] = vat;
            ASSERT_TRUE(AccountChange(customer).Post(bill, ""));
        }
        // Read after both charges are posted, so that AllIds covers them.
        const AccountFile account = AccountFile_Read(customer);
        EXPECT_TRUE(AccountStatement_Print(account, {::Setup().TicketPrinter, account.AllIds(), {}}));
    });
    return Books_Of(till).Receipts.back();
}

// Follows two days and their month through refusal, closing and archive. Both runs use the same
// folder, so the second starts on the books that the first has left: 840 cents on day one, 420 on
// day two, 1260 for the month.
TEST(EndOfDay, DaysAndAMonthAreClosedArchivedAndFoundAgain) {
    TillFolder folder;
    folder.Run([](Till& till) {
        SellCappuccinos(till, 2);
        OpenReportMenu(till);
        // The month can't be closed over an open day. The till says so and stays at the choice of
        // period, where the next touch picks the day instead.
        ShowReport(till, ReportEntry::Closing, ReportPeriod::Month);
        Expect(till, "The day must be closed");
        till.Touch(ReportPeriodZones::Period);
        WaitFor(till, "Camille");
        till.Touch(DayReportZones::Print);
        // The report is already on paper here, but the question about the counters is answered
        // with no. Both bills must stay in the totals and nothing may be archived: printing alone
        // closes no day.
        Awaits(till, "(counters to zero) ?", false);
        Books_Of(till).ExpectTotals({420, 420});
        EXPECT_EQ(Audited(till).Archives, 0);
        ShowReport(till, ReportEntry::Closing);
        // Leaving the report without printing it must leave the day open too, and the till has to
        // say so.
        till.Touch(DayReportZones::Back);
        Expect(till, "still open");

        ClosePeriod(till);
        Books_Of(till).ExpectTotals({});
        // With Q7R_GALLERY set, the paper that follows the two sale receipts is also kept as z.txt
        // in the folder it names. The test's result doesn't depend on it.
        if (const char* gallery = getenv("Q7R_GALLERY"))
            std::ofstream(std::string(gallery) + "/z.txt") << LastSheets(till, 2);
        EXPECT_EQ(Audited(till).Closed, 840);
    });
    folder.Run([](Till& till) {
        // Rates are in hundredths of a percent, so 1200 is 12,00%. It is set before the sale,
        // because the second day has to differ in rate from the first.
        till.Do([] { SetupEdit()->VatRates[0] = 1200; });
        SellCappuccinos(till, 1);
        EXPECT_TRUE(Holds(Books_Of(till).Receipts.back(), "Ticket 3/")) << "the numbers go on";
        OpenReportMenu(till);
        ClosePeriod(till);
        const size_t sheets = Books_Of(till).Receipts.size();
        till.Do([] {
            // Both days are closed by now, yet the month goes on counting: 840 + 420 = 1260.
            EXPECT_EQ(NF525_TotalSince(ReportPeriod::Month), 1260);
            ReportContext run(CSetupList::Of(false), ReportPeriod::Month, ReportKind::Reading);
            // Writes the documents section alone. Its 12,60 mixes sales at 10 % and at 12 %, so no
            // single percentage would be true of it and none may appear.
            EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), run, SectionChoice().set(DocumentSlot)));
            const std::string documents = FileText(Report_ScreenFile());
            EXPECT_TRUE(Holds(documents, "12,60") && !Holds(documents, "%")) << "sold at two rates" << documents;
        });
        ClosePeriod(till, ReportPeriod::Month);
        till.Do([] {
            // Closing the month starts the month's total again from zero but leaves the year's
            // running at 1260.
            EXPECT_EQ(NF525_TotalSince(ReportPeriod::Month), 0);
            EXPECT_EQ(NF525_TotalSince(ReportPeriod::Year), 1260);
        });
        const std::string month = LastSheets(till, sheets);
        // Each rate keeps its own line with base, VAT and gross: 7,64 + 0,76 = 8,40 for the first
        // day and 3,75 + 0,45 = 4,20 for the second. Applying today's rate to the whole month
        // would fail here.
        for (const char* part :
             {"12,60", "10,00%        7,64       0,76       8,40", "12,00%        3,75       0,45       4,20"})
            EXPECT_TRUE(Holds(month, part)) << part << month;
        const std::string statement = Statement(till);
        for (const char* part : {"10,00             3,82             0,38", "12,00             3,75             0,45"})
            EXPECT_TRUE(Holds(statement, part)) << part << statement;
        const TillBooks books = Audited(till);
        EXPECT_EQ(books.Closings, (std::map<char, int>{{'J', 2}, {'M', 1}}));
        // Two day closings and one month closing, with an archive for each.
        EXPECT_EQ(books.Archives, 3);
        EXPECT_EQ(books.Sold.Total, 1260);

        Choose(till, ReportEntry::Archive);
        // Archive number 1 is the first day, which is why the viewer and its print must both show
        // 8,40 and not the total of the month.
        till.TouchButton(ReportArchiveZones::ByNumber);
        till.Type("1\r");
        Picture(till, "report-archive");
        till.TouchButton(ReportArchiveZones::View);
        Picture(till, "report-viewer");
        EXPECT_TRUE(till.Shows("8,40"));
        const size_t before = Books_Of(till).Receipts.size();
        till.TouchButton(ReportViewerZones::Print);
        EXPECT_TRUE(Holds(LastSheets(till, before), "8,40"));
    });
}

// The first month is sold at 11 %, the second at 12 % and 13 %. A table ordered at 11 % stays open
// throughout, and neither it nor the closed month may bring an 11 % line into the second month's
// report.
TEST(EndOfDay, AMonthWithTwoVatRatesListsNoneOfTheMonthBefore) {
    TillFolder().Run([](Till& till) {
        // Makes one whole day at the given rate. It ends in the report menu, so a caller can close
        // the month at once, or must touch Back before the next day's sale.
        const auto sellAt = [&](uint16_t rate) {
            till.Do([&] { SetupEdit()->VatRates[0] = rate; });
            SellCappuccinos(till, 1);
            OpenReportMenu(till);
            ClosePeriod(till);
        };
        till.Do([] { SetupEdit()->VatRates[0] = 1100; });
        Serving(till).OpenTable("5"); // and stays open
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
        SignOff(till);
        sellAt(1100);
        ClosePeriod(till, ReportPeriod::Month);
        till.Touch(ReportMenuZones::Back);
        sellAt(1200);
        till.Touch(ReportMenuZones::Back);
        sellAt(1300);
        // Noted after the last day closing, so that the text checked below is the month's paper
        // alone.
        const size_t sheets = Books_Of(till).Receipts.size();
        ClosePeriod(till, ReportPeriod::Month);
        const std::string month = LastSheets(till, sheets);
        EXPECT_TRUE(Holds(month, "12,00%") && Holds(month, "13,00%") && !Holds(month, "11,00%")) << month;
        Audited(till);
    });
}

// Checks the cash in the drawer in three places: the financial section of the day's report, that
// of the shifts, and the cash report on the screen. Card money may raise the total of payments but
// not the drawer. Call it with the till at its start screen, to which the last touch leads back.
void ExpectInDrawer(Till& till, int32_t amount, int32_t byCard = 0) {
    till.Do([=] {
        for (const ReportPeriod period : {ReportPeriod::Day, ReportPeriod::Shifts}) {
            ReportContext run(CSetupList::Of(false), period, ReportKind::Reading);
            EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), run, SectionChoice().set(FinancialSlot)));
            const std::string text = FileText(Report_ScreenFile());
            EXPECT_TRUE(Holds(text, Stringx("|27a|15E", {"Total Drawer", amount}).View())) << text;
            EXPECT_TRUE(Holds(text, Stringx("|32A|10E", {"Total Payments", amount + byCard}).View())) << text;
        }
    });
    till.Type("1234");
    till.Touch(StartZones::CashReport);
    EXPECT_TRUE(till.Shows(Stringx("In the drawer EUR |E", {amount}).View())) << testing::PrintToString(till.Texts());
    till.Touch(CashReportZones::Back);
}

// A deposit belongs to the day on which the money came in, though the bill is finished on a later
// one. Three days share the folder: one takes deposits, one settles the table, and one has nothing
// but a new deposit.
TEST(EndOfDay, ADepositIsInTheDrawerOnTheDayItWasPaid) {
    constexpr int32_t deposit = 500, byCard = 100;
    TillFolder folder;
    folder.Run([](Till& till) {
        SellCappuccinos(till, 1);
        Serving waiter(till);
        waiter.OpenTable("5");
        for (int i = 0; i < 2; i++) till.TouchText("Cappuccino");
        waiter.Type("500");
        till.TouchKey(Command::Payment, Serving::Cash);
        waiter.Type("100");
        till.TouchKey(Command::Payment, Serving::Card);
        till.TouchKey(Command::Done);
        SignOff(till);
        // 420 for the sale and 500 as deposit make 920 in the drawer. The 100 by card lifts the
        // total payments to 1020.
        ExpectInDrawer(till, CappuccinoPrice + deposit, byCard);
        OpenReportMenu(till);
        ClosePeriod(till);
    });
    folder.Run([](Till& till) {
        SellCappuccinos(till, 1);
        // Yesterday's deposit must not turn up again in the new day's drawer, although its table
        // is still open.
        ExpectInDrawer(till, CappuccinoPrice);
        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchKey(Command::Document, Serving::Receipt);
        SignOff(till);
        // Two Cappuccinos on the table cost 840, of which 600 was paid the day before, so 240
        // comes in. With the day's single sale of 420 the drawer holds 660.
        ExpectInDrawer(till, 3 * CappuccinoPrice - deposit - byCard);
        OpenReportMenu(till);
        ClosePeriod(till);
        till.Touch(ReportMenuZones::Back);

        waiter.At.Type("1234\r");
        waiter.OpenTable("5"); // all that comes in on the third day
        till.TouchText("Cappuccino");
        // The third day has money but no finished bill. It must still count as a day to be closed:
        // leaving the report warns that it is open, and the closing then goes through.
        waiter.Type("300");
        till.TouchKey(Command::Payment, Serving::Cash);
        till.TouchKey(Command::Done);
        SignOff(till);
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Closing);
        till.Touch(DayReportZones::Back);
        Expect(till, "still open");
        ClosePeriod(till);
    });
}

using Posted = std::map<std::string, int32_t>; // by the lines of the financial report

// One piece of work at the till and what it must add to the month's financial report. Books names
// just the lines that the work changes, in cents, with a minus for what goes down.
struct Business {
    void (*Do)(Serving&);
    Posted Books;
};

// Sells one Cappuccino for 420, paid with the amount typed. Cash of 1000 leaves 420 in the drawer,
// since the change goes back out. A card charged with 500 stays at 500, and the 80 too much is
// booked as tips of -80.
void SellOne(Serving& waiter, const char* paid, uint32_t payment) {
    waiter.Sell("Coffee", "Cappuccino");
    waiter.Type(paid);
    waiter.At.TouchKey(Command::Payment, payment);
    waiter.At.TouchKey(Command::Document, Serving::Receipt);
}

// Runs work that may ask questions with no one there to touch the screen. The answer hook is
// shared, so it is taken out again at the end, or later messages would be agreed to unseen.
void Agree(Serving& waiter, bool (*work)()) { // to whatever is asked
    waiter.At.Do([=] {
        AnswerMessage = [](const Msg&, const Stringx&) { return true; };
        EXPECT_TRUE(work());
        AnswerMessage = nullptr;
    });
}

// Regular is the customer whose 11 is typed in the sale on account below, so his payment of 400
// meets the charge of 420 and the accounts balance ends at -20. OnAccount is the number of the
// document key.
constexpr uint16_t Regular = 11, PrepaidCard = 11, OnAccount = 12;
// The order matters: the table opened by the last entry keeps its deposit of 500 overnight, and
// the second day settles it. Until then the deposit counts in the drawer but not in Total.
const Business FirstDay[] = {
    {[](Serving& w) { SellOne(w, "1000", Serving::Cash); }, {{"Total", 420}, {"Total Drawer", 420}}},
    {[](Serving& w) { SellOne(w, "500", Serving::Card); }, {{"Total", 420}, {"Card", 500}, {"Tips", -80}}},
    {[](Serving& w) {
         w.Sell("Coffee", "Cappuccino");
         w.Function("11", Command::Customer);
         w.At.TouchKey(Command::Document, OnAccount);
     },
     {{"Total", 420}, {"Account", 420}, {"Accounts Balance", -420}}},
    {[](Serving& w) { Agree(w, [] { return AccountDesk(Regular, 1).Pay(PaymentCash, 400); }); },
     {{"Total Drawer", 400}, {"Accounts Balance", 400}}},
    {[](Serving& w) { Agree(w, [] { return Card_ApplyOperation(CardOperation::Reload, PrepaidCard, 1, 2000); }); },
     {{"Total Drawer", 2000}}},
    {[](Serving& w) { Agree(w, [] { return CashInOut_RecordFreeText(1, -1250, "flowers"); }); },
     {{"Total Drawer", -1250}}},
    {[](Serving& w) {
         w.Sell("Coffee", "Cappuccino");
         w.Function(Command::Refund);
     },
     {{"Total", -420}, {"Total Drawer", -420}}},
    {[](Serving& w) {
         w.OpenTable("5");
         w.Sell("Coffee", "Cappuccino", "2");
         w.Type("500");
         w.At.TouchKey(Command::Payment, Serving::Cash);
         w.At.TouchKey(Command::Done);
     },
     {{"Total Drawer", 500}}},
};
// The table's 840 is sold today, but with 500 already paid just 340 reaches the drawer. Then the
// bill is reopened and paid by card: 840 leaves the drawer for the card, and Total gets no second
// entry because nothing more was sold.
const Business SecondDay[] = {
    {[](Serving& w) {
         w.OpenTable("5");
         w.At.TouchKey(Command::Document, Serving::Receipt);
     },
     {{"Total", 840}, {"Total Drawer", 340}}},
    {[](Serving& w) {
         w.Reopen("Cappuccino", "7");
         w.At.TouchKey(Command::Payment, Serving::Card);
         w.At.TouchKey(Command::Document, Serving::Receipt);
     },
     {{"Total Drawer", -840}, {"Card", 840}}},
};

// Reads the amount at the end of a report line, in cents: 12,60 gives 1260 and -0,80 gives -80.
// The two spaces after the name keep Total from matching Total Drawer. A line that is missing
// counts as 0, so an amount the report leaves out shows up as a difference.
int32_t LineOf(const std::string& report, const std::string& name) {
    const size_t line = report.find("\n" + name + "  "), end = report.find_first_of("\r\n", line + 1);
    if (line == report.npos) return 0;
    std::string amount = report.substr(report.rfind(' ', end) + 1, end - report.rfind(' ', end) - 1);
    std::erase(amount, ',');
    return std::stoi(amount);
}

// Does the work of both days, closes each day, and adds up on the side what each piece should
// post. The month's lines must equal these sums; the drawer, for one, comes to 1650 - 500 = 1150.
// A deposit or a changed payment counted on both days would break them.
TEST(EndOfDay, AMonthTellsEachKindOfBusinessOnce) {
    TillFolder().Run([](Till& till) {
        Posted all;
        for (const std::span<const Business> day : {std::span<const Business>(FirstDay), {SecondDay}}) {
            for (const auto& [work, books] : day) {
                Serving waiter(till);
                work(waiter);
                Books_Of(till);
                for (const auto& [line, amount] : books) all[line] += amount;
                SignOff(till);
            }
            // Closes the books directly, without going through the report screens. It stands
            // outside the inner loop, so the deposit and the settling of its table fall on
            // different days.
            till.Do([] { CloseBooksOf(ReportPeriod::Day); });
        }
        till.Do([&] {
            ReportContext run(CSetupList::Of(false), ReportPeriod::Month, ReportKind::Reading);
            EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), run, SectionChoice().set(FinancialSlot)));
            const std::string month = FileText(Report_ScreenFile());
            for (const auto& [line, amount] : all) EXPECT_EQ(LineOf(month, line), amount) << line << month;
            // The fiscal total of the month must agree with the report's own: 840 from each day,
            // 1680 together.
            EXPECT_EQ(NF525_TotalSince(ReportPeriod::Month), all["Total"]);
        });
    });
}

TEST(EndOfDay, TheMonthTellsWhatOneHasWorkedWhoLeft) {
    TillFolder().Run([](Till& till) {
        till.Do([] {
            constexpr uint16_t hugo = 2;
            // Clocks in at 10 and out at 15 on the same day, which makes the 5:00 expected below.
            for (const uint32_t hour : {10u, 15u}) {
                Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = hour, .Day = 4, .Month = 1, .Year = 27});
                EXPECT_TRUE(Attendance_Step(hour == 10 ? ClockStep::In : ClockStep::Out, hugo, 1));
            }
            // Erased before the report is written, so the hours must be found without the waiter's
            // record.
            EXPECT_TRUE(Waiter_Erase(hugo));
            ReportContext run(CSetupList::Of(false), ReportPeriod::Month, ReportKind::Reading);
            EXPECT_TRUE(Report_WriteFile(Report_ScreenFile(), run, SectionChoice().set(OperatorSlot)));
            const std::string month = FileText(Report_ScreenFile());
            EXPECT_TRUE(Holds(month, " 5:00")) << month;
        });
    });
}

// Open bills are listed before a closing in any of three forms: a table, a counter sale and a seat
// bill. Here just the table's kind has the lock set, so the table stops the closing while the
// counter sale merely gives notice.
TEST(EndOfDay, AnOpenTableLocksTheClosingWhereItsKindSaysSo) {
    TillFolder().Run([](Till& till) {
        till.Do([] { ChangeRecord<CTrackSetupCursor>(1, [](auto& tables) { tables.LockZReport = 1; }); });
        Serving waiter(till);
        waiter.OpenTable("5");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Done);
        SignOff(till);
        OpenReportMenu(till);
        Choose(till, ReportEntry::Closing);
        EXPECT_TRUE(till.Shows("Some bills are open") && till.Shows("1 - Table"));
        // A touch beside the list dismisses it. With the lock on, this leads back to the menu and
        // not on to the sections.
        till.TouchAt({500, 400});
        EXPECT_EQ(till.Screen(), Screens::ReportMenu);
        EXPECT_FALSE(till.Shows("Some bills are open"));

        // Removes the locked table, or it would go on blocking the closing and appear in the next
        // list.
        till.Do([] { ASSERT_TRUE(Track_PurgeKind(1, 0)); });
        till.Touch(ReportMenuZones::Back);
        till.Type("2222\r");
        till.TouchText("Cappuccino");
        SignOff(till); // it waits for him
        OpenReportMenu(till);
        Choose(till, ReportEntry::Closing);
        EXPECT_TRUE(till.Shows("Counter") && !till.Shows("1 - Table")) << testing::PrintToString(till.Texts());
        EXPECT_FALSE(till.Shows("Not possible now")) << "one touch goes on";
        // The same touch as before now goes on to the sections, as the touch on Back there shows.
        till.TouchAt({500, 400});
        till.Touch(ReportSectionsZones::Back);
        till.Touch(ReportMenuZones::Back);
        till.Do([] { SetupEdit()->BistrotDocument = 1; });
        Serving waitress(till, "3333");
        till.TouchText("Cappuccino");
        waitress.Function(Command::Seat); // guests who pay one after the other
        till.TouchKey(Command::Quit);
        OpenReportMenu(till);
        Choose(till, ReportEntry::Closing);
        EXPECT_TRUE(till.Shows("Seat bill"));
    });
}

// A closing needs its report on paper first. Without paper the day stays open with its 420, and
// once there is paper again the same report can be printed and the day closed.
TEST(EndOfDay, WithoutItsPaperTheDayStaysOpen) {
    TillFolder().Run([](Till& till) {
        SellCappuccinos(till, 1);
        till.Do([] {
            CPrinterCursor printer;
            printer.Read(::Setup().ReportPrinter);
            // Makes the till heed the printer's state; the state file written below gives that
            // state.
            printer.Record.NoCheck = 0;
            printer.Write();
        });
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper end";
        OpenReportMenu(till);
        ShowReport(till, ReportEntry::Closing);
        till.Touch(DayReportZones::Print);
        Awaits(till, "Receipt: no paper");
        Books_Of(till).ExpectTotals({420});
        EXPECT_EQ(Audited(till).Open, 420);
        // Paper running low must not stop the closing. The report is still on the screen, so
        // touching Print again is enough.
        std::ofstream(Root_Folder() + "/host/devices/receipt.prn.state") << "paper low";
        till.Touch(DayReportZones::Print);
        Awaits(till, "(counters to zero) ?");
        Awaits(till, "ZReport successfully");
        EXPECT_EQ(Audited(till).Closed, 420);
    });
}

// The day is open in all books, or closed in all of them.
void ExpectWholeDays(Till& till, int sales) {
    // A failed assertion here ends this function but not its caller, so a caller that would go on
    // to do damage has to ask for failures itself.
    ASSERT_EQ(till.Screen(), Screens::Start) << testing::PrintToString(till.Texts());
    const Books open = Books_Of(till);
    open.ExpectTotals(open.Signed);
    TillBooks books = Audited(till);
    // Closed and open money together must make up the sales: less means a lost day, more means one
    // counted twice.
    EXPECT_EQ(books.Closed + books.Open, sales * CappuccinoPrice);
    EXPECT_EQ(books.Sold.Total, sales * CappuccinoPrice);
    // One archive for each day closing. The day counter must give the same number, so a closing
    // that stopped halfway shows up as a difference between them.
    EXPECT_EQ(books.Archives, books.Closings['J']);
    till.Do([&] {
        EXPECT_EQ(SystemData_GetCounter32(ReportPeriod::Day), static_cast<uint32_t>(books.Archives));
        EXPECT_EQ(YearNumbers().Get({1, Serving::Receipt}), static_cast<uint32_t>(sales)) << "its clients go on there";
        // The list of archived reports is expected to stop at 30, however many days have been
        // closed.
        EXPECT_EQ(ReportArchive_List(ArchiveSite::Till).size(), static_cast<size_t>(std::min(books.Archives, 30)));
    });
}

// Nobody restores anything for it: the start closes the day when there is room again.
TEST(EndOfDay, AFullDiskIsNamedAndTheDayIsClosedOnce) {
    constexpr uint16_t cappuccino = 105;
    TillFolder folder;
    folder.Run([](Till& till) {
        SellCappuccinos(till, 1);
        till.Do([] {
            // Gives the article a stock that the closing has to reset. The level of 0 at the end
            // shows that this step was also made up for after the failed closing.
            auto daily = Stored<PluRecord>(cappuccino);
            daily.Stock = daily.StockAutoReset = 1;
            EXPECT_TRUE(MasterEdit<PluRecord>::Store(cappuccino, daily) && Stock_Change(cappuccino, 10, 1));
            // Static, so that the lambda can collect the messages without a capture. It agrees to
            // each of them.
            static std::string said;
            AnswerMessage = [](const Msg&, const Stringx& text) { return said += text.View(), true; };
            ZClosing closing({.Operator = 1});
            ASSERT_EQ(closing.Print(), ZResult::Done);
            // The disk fills up after the report is printed, so it is the closing proper that
            // fails and not the paper.
            const FullDisk full(20'000);
            const ZResult result = closing.Close();
            EXPECT_EQ(result, ZResult::FiscalFailed);
            closing.Tell(result);
            EXPECT_NE(said.find("disk full"), said.npos) << said;
            AnswerMessage = nullptr;
        });
    });
    {
        // Lasts through a whole start of the till, which must name the full disk on its screen.
        const FullDisk still;
        folder.Run([](Till& till) { EXPECT_TRUE(till.Shows("disk full")) << testing::PrintToString(till.Texts()); });
    }
    folder.Run([](Till& till) {
        // With room again, the start alone has closed the day: one sale, one closing and one
        // archive, with nothing touched in between.
        ExpectWholeDays(till, 1);
        EXPECT_EQ(Audited(till).Closed, CappuccinoPrice);
        till.Do([] { EXPECT_EQ(Stock().GetLevel(cappuccino).Level, 0); });
    });
}

// The start has packed what the power left.
void ExpectAllJournalsPacked(Till& till) {
    till.Do([] {
        const Path folder = Journal_Path(Journal::Main).FolderPart(), seen = "\\Flash Disk\\Seen";
        // Completes the packing before looking, so that the count below doesn't depend on how far
        // it had come.
        EXPECT_TRUE(JournalPacking_Finish());
        const auto archives = Folder_Entries(folder + "\\EJ*.Qgz", Files);
        ASSERT_EQ(archives.size(), 1u);
        FolderArchive archive;
        ASSERT_TRUE(archive.Open(archives[0].Full()) && archive.Extract(seen));
        const auto exports = [](const Path& where) {
            return Folder_Entries(where + "\\EJ_*.FLS", Files | Deep).size();
        };
        // Unpacks the one archive and compares the number of exports in it with those in the
        // journal folder, subfolders included. An export left out of the archive makes the counts
        // differ.
        EXPECT_EQ(exports(seen), exports(folder));
    });
}

constexpr int ClosingTills = 6, StepsOfClosing = 600; // more than one takes
constexpr int Stride = 17;                            // between the steps at which ./check cuts

// Sells and closes day after day in one folder, with the till killed at a later step of the
// closing each time. From step 0 the cuts fall at 0, 102, 204, 306, 408 and 510. What a cut has
// left is checked by the next start, and the last one by the run after the loop.
void CutOffClosings(int firstStep) {
    TillFolder folder;
    int sales = 0;
    for (int step = firstStep; step < StepsOfClosing; step += ClosingTills * Stride, sales++) {
        SCOPED_TRACE("before step " + std::to_string(step));
        folder.RunUntilKilled([&](Till& till) {
            ExpectWholeDays(till, sales);
            SellCappuccinos(till, 1);
            // Stops before closing anything on books that are already wrong.
            if (testing::Test::HasFailure()) return;
            till.Do([&] {
                ZClosing closing({.Operator = 1});
                if (closing.Print() != ZResult::Done) return;
                // Put in place after the printing, so that the steps counted are those of the
                // closing.
                const DeadlyDisk disk(step);
                // A closing that finishes before its step is reached is killed here, so this run
                // ends as the others do.
                if (closing.Close() == ZResult::Done) raise(SIGKILL);
            });
        });
        ASSERT_FALSE(testing::Test::HasFailure());
    }
    folder.Run([&](Till& till) {
        ExpectWholeDays(till, sales);
        ExpectAllJournalsPacked(till);
        SellCappuccinos(till, 1);
        till.Do([] {
            ZClosing closing({.Operator = 1});
            closing.Print();
            // This closing must survive with the limit at the end of the range. If it ever takes
            // more steps than StepsOfClosing, the cuts above no longer reach its end and the
            // constant has to grow.
            const DeadlyDisk disk(StepsOfClosing); // no step has been left out
            EXPECT_EQ(closing.Close(), ZResult::Done);
            Disk_Use(nullptr);
        });
    });
}

class CutOffClosing : public testing::TestWithParam<int> {};

TEST_P(CutOffClosing, NoDayIsLostOrCountedTwice) {
    // The six tills start 17 steps apart and each moves on by 102, so together they cut at each
    // 17th step. With more repeats the offsets 3, 6, 9, 12 and 15 fill the gaps between. The
    // highest first step is 5 * 17 + 15 = 100, still below 102, so no two rounds cut at the same
    // step.
    for (int offset = 0; offset < Repeats(1, Stride); offset += 3) CutOffClosings(GetParam() * Stride + offset);
}

// The parameter runs from 0 to 5, and each value is a test with a folder of its own, so the tills
// don't depend on one another.
INSTANTIATE_TEST_SUITE_P(Till, CutOffClosing, testing::Range(0, ClosingTills));

} // namespace
