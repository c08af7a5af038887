// A shop grows older, and nobody waits longer. What people wait for is printed; a whole year of 800 sales a day takes
// some minutes:
//
//     Q7R_LONG=1 build/release/test_till --gtest_filter='Year.*'
#include "Repeats.h"
#include "data/keys/KeyPages.h"
#include "fiscal/files/RestaurantData.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/JournalFile.h"
#include "till/Days.h"
#include "till/reports/Manager.h"
#include "zones/DocumentFilterZones.h"
#include "zones/JournalBrowserZones.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr uint16_t Cappuccino = 105;
constexpr int SalesByHand = 5;
constexpr int Signed = 10; // sales of a day; the others only stand in its journal

// A steady clock is needed because the test sets the till's date forward while it runs.
double MillisecondsOf(const std::function<void()>& work) {
    const auto before = Clock::now();
    work();
    return std::chrono::duration<double, std::milli>(Clock::now() - before).count();
}

// Runs the same day's work on a new and on an old till so that the two printed lines can be
// compared. It adds SalesByHand sales and one closing to the books, which the sums at the end take
// into account.
void ShowWhatPeopleWaitFor(Till& till, const char* age, double start) {
    constexpr int pulseOfDrawer = 300'000; // nobody sells faster
    double sale = 0;
    till.Type("1234\r");
    for (int i = 0; i < SalesByHand; i++) {
        // In microseconds, so 0.3 seconds; the pause lies outside the measured part.
        usleep(pulseOfDrawer);
        till.TouchText("Cappuccino");
        // Each sale adds a fifth of its time, so the sum is the average. Choosing the item isn't
        // measured, only the key that makes the document.
        sale += MillisecondsOf([&] { till.TouchKey(Command::Document, 1); }) / SalesByHand;
    }
    Books_Of(till);
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    const double history = MillisecondsOf([&] { till.TouchKey(Command::Bills); });
    till.TouchButton(JournalBrowserZones::Filter);
    till.Touch(DocumentFilterZones::Number);
    const double search = MillisecondsOf([&] { till.Type("1\r"); });
    till.Touch(JournalBrowserZones::Back);
    SignOff(till);
    const double closing = MillisecondsOf([&] { till.Do([] { CloseBooksOf(ReportPeriod::Day); }); });
    const double packing = MillisecondsOf([&] { till.Do([] { EXPECT_TRUE(JournalPacking_Finish()); }); });
    printf("%-12s start %.0f ms, sale %.0f, history %.0f, search %.0f, closing %.0f; in the background %.0f\n", age,
           start, sale, history, search, closing, packing);
}

// What was closed isn't packed meanwhile: the last day is packed with all others, so once is enough.
void LiveOn(Till& till, int days, int sales) {
    till.Do(JournalPacking_Stop);
    // Gives up at the first failure instead of repeating it for hundreds of days.
    for (int day = 0; day < days && !testing::Test::HasFailure(); day++) {
        till.Do([&] {
            NextDay();
            SellAtCounter(Cappuccino, Signed);
            // With 800 sales a day, 10 are signed and 790 only lengthen the journal; with 10 a day
            // nothing is added.
            LengthenJournal(sales - Signed);
        });
        till.Do([] {
            CloseBooksOf(ReportPeriod::Day);
            Files_Delete(Journal_Path(Journal::Main).FolderPart() + "\\EJ??_*.raw");
        });
    }
}

TEST(Year, NobodyWaitsLongerInAnOldShop) {
    const int days = Repeats(3, 360), sales = Repeats(10, 800);
    TillFolder folder;
    auto switchedOn = Clock::now();
    // Takes switchedOn by reference, so setting that variable before a run starts the measurement
    // anew.
    const auto sinceThen = [&] { return std::chrono::duration<double, std::milli>(Clock::now() - switchedOn).count(); };
    folder.Run([](Till& till) {
        till.Do([] {
            NfRestaurantData owner{};
            NF525_ReadRestaurantData(owner);
            // The days begin at noon on 1 January of the coming year, and the next change of year
            // is set one further on: with 26 on the clock, 27 and 28. The 360 days thus stay
            // within one business year.
            const auto year = static_cast<uint8_t>(Clock_ReadPacked().Year + 1);
            owner.YearStart = 101;
            owner.NextYearChange = static_cast<uint8_t>(year + 1);
            NF525_WriteRestaurantData(owner);
            Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = 12, .Day = 1, .Month = 1, .Year = year});
            TrustClock();
        });
    });
    switchedOn = Clock::now();
    folder.Run([&](Till& till) {
        ShowWhatPeopleWaitFor(till, "first day", sinceThen());
        LiveOn(till, days, sales);
        till.Do([] {
            NextDay();
            TrustClock();
        });
    });
    switchedOn = Clock::now();
    folder.Run([&](Till& till) {
        ShowWhatPeopleWaitFor(till, "a year later", sinceThen());
        TillBooks books = Audited(till);
        // Only signed sales count: 360 × 10 by the days and 2 × 5 by hand make 3610 × 420 =
        // 1516200. The lines that lengthen the journal must not appear in the books.
        EXPECT_EQ(books.Closed, (int64_t{days} * Signed + 2 * SalesByHand) * CappuccinoPrice);
        // One closing for each day, and one for each of the two measured rounds.
        EXPECT_EQ(books.Closings['J'], days + 2);
    });
}

} // namespace
