/*
 * Checks the reports about waiters: takings, offers, voids, drawer, working hours, payments and
 * declared cash. Most tests render a section for the prepared Evening, often after committing a
 * few extra counters, and look for exact lines in the result. Open bills are the second source:
 * they are saved as track records, and the sections must add them to the counters although nothing
 * has been booked for them yet. The spacing inside the searched fragments matters, since it tells
 * a summary line from a detail line.
 */
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "reports/WaiterLog.h"
#include "reports/run/ReportRun.h"
#include "reports/sections/Evening.h"
#include "reports/sections/waiters/WaiterReport.h"

namespace {

bool Has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

// Returns what follows the first occurrence of head, or an empty text if it is missing: find then
// gives npos, min picks size - head.size(), and adding head.size() back gives exactly the end.
// This holds even for a text shorter than head, because the unsigned wrap cancels out.
std::string Behind(const std::string& text, std::string_view head) {
    return text.substr(std::min(text.find(head), text.size() - head.size()) + head.size());
}

} // namespace

TEST(Operators, SummariesStandBeforeTheDetailsOfEachWaiter) {
    Evening shop;
    // Several figures depend on each other: Ann's 60,00 + 55,00 = 115,00 sold, her offers of 9,00
    // + 2,50 = 11,50, and 55,00 at tables over 4 covers = 13,75 each. The drawer is 100,00 - 4,00
    // = 96,00, and a negative float is allowed.
    EXPECT_EQ(Behind(Evening::Text(OperatorSection), "OPERATORs.Day"), R"(
Cashed In
     001  Ann
             2 Counter               60,00
             3 Tables                55,00
                    ______________________
                                EUR 115,00
     002  Bob & Co
             1 Counter                5,00
                    ______________________
                                  EUR 5,00
                  ________________________
         Total 120,00
Offer
     001  Ann                  2 x  11,50
                  ________________________
            2 x 11,50
Refund
     001  Ann                  1 x   3,50
                  ________________________
             1 x 3,50

001 Ann
Working Hours (hh:mm)                 2:15
Sold                       EUR      115,00
       2 x Voided                     4,80
Waiter-Void-Cause ________________________
       2 x Cold                       4,80
                         _________________
                                      4,80
Cover                4     EUR       13,75
Drawer Counter____________________________
 2 Float                            100,00
16 Lemons                            -4,00
__________________________________________
                                 EUR 96,00
       1 x Refund 02                  3,50
       1 x Self Offer                 9,00
       1 x Single Offer               2,50
Waste Type________________________________
       1 x Cork                       6,20
                    ______________________
                            1         6,20
002 Bob & Co
Drawer Counter____________________________
 2 Float                            -25,00
__________________________________________
                                EUR -25,00

)");
}

TEST(Operators, AMonthSumsUpTheDrawersReasonsAndDropsAWaiterWithoutDetails) {
    Evening shop;
    shop.Put<WaiterRecord>(3, "Cleo");
    StatBatch batch;
    // Cleo has one sale and one void reason. Over a month the sale is enough for the summary but
    // the reason does not open a detail block.
    batch.Add(StatOf(3, WaiterItem::CounterSales), 1, 100);
    batch.Add(StatOfReason(StatKind::WaiterVoids, 3, 1), 1, 50);
    batch.Add(StatOf(Evening::Ann, WaiterItem::GameRefunds), 1, 800);
    ASSERT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    const std::string text = Evening::Text(OperatorSection, Evening::Run(ReportKind::Reading, ReportPeriod::Month));
    // A month keeps no separate drawer reasons: 100,00 and -4,00 become one line of 96,00. The
    // game refund of 8,00 then lowers the drawer to 88,00.
    EXPECT_TRUE(Has(text, "   Generic #                         96,00\n")) << text;
    EXPECT_TRUE(Has(text, "EUR 88,00\n")) << "what games have won leaves the drawer\n" << text;
    EXPECT_FALSE(Has(text, "Lemons"));
    EXPECT_TRUE(Has(text, "003  Cleo"));
    // Two spaces after the number mark the summary line, a single one at the start of a line the
    // detail block.
    EXPECT_FALSE(Has(text, "\n003 Cleo"));
}

TEST(Operators, AWaiterAtWorkCountsHisMostHoursADay) {
    Evening shop;
    StatBatch batch;
    // Working time is counted in minutes: 600 are ten hours on top of the 2:15 of the evening.
    batch.Add(StatOf(Evening::Ann, WaiterItem::WorkingTime), 600, 0);
    ASSERT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    // Emptied, so that the second commit carries the arrival alone.
    batch = {};
    // Date and time share 32 bits. The time is at most 2359 and fits in the lower 12, and a date
    // of six digits such as 261226 fits in the 20 above.
    batch.AddArrival(Evening::Ann,
                     static_cast<int32_t>(Date_TodayYYMMDD() << 12 | static_cast<uint32_t>(Time_NowHHMM())));
    ASSERT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    EXPECT_TRUE(Has(Evening::Text(OperatorSection), " 8:00\n"));
    // The day stops at 8:00 but the month shows the whole 12:15. The last digit is left open
    // because minutes may pass between the arrival and the report.
    EXPECT_TRUE(Has(Evening::Text(OperatorSection, Evening::Run(ReportKind::Reading, ReportPeriod::Month)), " 12:1"));
}

TEST(Operators, ADiscountOnAnOpenBillFallsOnNoStranger) {
    BillShop shop;
    // The index of open bills has to be up before the first bill is saved.
    TrackIndex_Startup();
    // Writes an open bill directly, with the waiter in slot 0 and one quick erase of 7,00 noted in
    // the same slot. The assertion inside leaves only the lambda, not the test.
    const auto open = [](uint16_t table, uint16_t waiter, std::initializer_list<std::pair<RowType, uint32_t>> rows) {
        TrackRecord bill{};
        bill.Number = table;
        bill.WaiterSlots[0] = waiter;
        bill.VoidQuantities[0] = 1, bill.VoidAmounts[0] = 700;
        for (const auto& [type, amount] : rows) {
            TrackRow& row = bill.Row[bill.RowCount++];
            row.Type = type;
            row.Item = row.Quantity = 1;
            row.Amount = amount & MostAmount;
        }
        ASSERT_TRUE(Track_Save(0, table, bill));
    };
    open(1, 1, {{RowType::Item, 1000}, {RowType::FixedDiscount, 100}});
    open(2, 2,
         {{RowType::FixedDiscount, 300}, {RowType::Item, 500}, {RowType::Addition, 50}, {RowType::DayMenu, 1790}});
    // Discounts are left out wherever they stand in the bill: waiter 1 has 10,00, and waiter 2 has
    // 5,00 + 0,50 + 17,90 = 23,40.
    EXPECT_EQ(SoldOnOpenBills(false), (std::map<uint16_t, int32_t>{{1, 1000}, {2, 2340}}));
    const std::string text = Evening::Text(OperatorSection);
    EXPECT_TRUE(Has(text, " 23,40\n")) << "of a waiter who did nothing else in the period\n" << text;
    EXPECT_TRUE(Has(text, "1 x Quick Erase")) << "whenever the bill is closed\n" << text;
    EXPECT_TRUE(SoldOnOpenBills(true).empty());
    PrinterOut own;
    ReportContext run = Evening::Run();
    WaiterPaymReport_Write(own, run, 1);
    EXPECT_TRUE(Has(own.Bytes(), "1 x Quick Erase")) << "his own report says the same\n" << own.Bytes();

    TrackRecord dropped{};
    ASSERT_TRUE(Track_Load(0, 2, dropped));
    // Row 1 is the item of 5,00 behind the leading discount. Once it has a reason and an amount
    // offered, both sections must name the reason while the bill is still open.
    dropped.Row[1].OfferReason = 1;
    dropped.Row[1].OfferedAmount = 500;
    ASSERT_TRUE(Track_Save(0, 2, dropped));
    for (const auto& section : {OperatorSection, StatisticSection})
        EXPECT_TRUE(Has(Evening::Text(section), "1 x Broken")) << Evening::Text(section);

    open(3, 1, {{RowType::Covers, 450}, {RowType::Item, 1000}});
    TrackRecord gift{};
    ASSERT_TRUE(Track_Load(0, 3, gift));
    // Moves the whole bill to the second total, covers included. The operator section then counts
    // 4,50 + 10,00 = 14,50, but the list of offered items only the 10,00.
    for (TrackRow& row : Rows(gift)) row.SecondTotal = 1;
    ASSERT_TRUE(Track_Save(0, 3, gift));
    EXPECT_TRUE(Has(Evening::Text(OperatorSection), " 14,50\n")) << "with its covers, as when it is closed";
    EXPECT_TRUE(Has(Evening::Text(PluOfferSection), " 10,00\n")) << "and what it was";
}

TEST(WaiterSections, ChangeLowersAWaitersPaymentsAndTipsStandBelow) {
    Evening shop;
    // Change is taken off at once, 20,00 - 5,00 = 15,00, whereas tips get a total of their own and
    // leave the 15,00 alone.
    EXPECT_EQ(Behind(Evening::Text(WaiterPaymSection), "Waiter-Paym.Day"), R"(
0001 Ann__________________________________
         1 x Cash                    20,00
         1 x Change                  -5,00
__________________________________________
                                 EUR 15,00
         1 x Tips                    -2,00
__________________________________________

                               Total 15,00

                                Tips -2,00

)");
}

TEST(WaiterSections, TellForeignMoneyToTheLastCent) {
    Evening shop;
    constexpr uint16_t francs = 9;
    shop.Put<PaymentRecord>(francs, "Francs suisses",
                            [](PaymentRecord& payment) { payment.IsCash = payment.Currency = 1; });
    StatBatch batch;
    // The quantity is the foreign amount in cents, not a count, and is printed as 1234,56 beside
    // its worth of 1313,36. The name gives way and is cut to twelve characters.
    batch.Add({StatKind::WaiterPayment, Evening::Ann, francs}, 123456, 131336);
    ASSERT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    const std::string text = Evening::Text(WaiterPaymSection);
    EXPECT_TRUE(Has(text, "1 x 1234,56 Francs suiss  1313,36\n")) << text;
}

TEST(WaiterSections, CountAWaiterWhoIsGone) {
    Evening shop;
    // The same offers are listed once by item and once by waiter. Both lists must come to 7,50, or
    // the share of a waiter without a record would be missing from the second.
    EXPECT_TRUE(Has(Evening::Text(PluOfferSection), "     3 x Item                        7,50\n"));
    EXPECT_TRUE(Has(Evening::Text(WaiterOfferSection), "Total 7,50")) << Evening::Text(WaiterOfferSection);
    EXPECT_TRUE(Has(Evening::Text(WaiterSoldSection), "Total 115,00"));
}

TEST(WaiterReport, ShowsOneWaiterOnly) {
    Evening shop;
    PrinterOut paper;
    ReportContext run = Evening::Run();
    WaiterPaymReport_Write(paper, run, Evening::Ann);
    // The average is 60,00 over 2 counter sales = 30,00; the sales at tables do not enter it.
    for (const char* line :
         {"001 Ann", "EUR 115,00", "Average Ticket       2           EUR 30,00", "EUR 11,50", "EUR 15,00"})
        EXPECT_TRUE(Has(paper.Bytes(), line)) << line;
    EXPECT_FALSE(Has(paper.Bytes(), "Bob"));
}

TEST(WaiterReport, TellsWhatWasGivenBackBeyondTheTakings) {
    Evening shop;
    StatBatch refund;
    // Bob has sold for 5,00, so 8,00 given back leaves -3,00. The report must print the negative
    // sum and not stop at zero.
    refund.Add(StatOf(Evening::Bob, WaiterItem::CounterSales), -1, -800);
    EXPECT_TRUE(refund.Commit(CSetupList::Of(false), 1));
    PrinterOut paper;
    ReportContext run = Evening::Run();
    WaiterPaymReport_Write(paper, run, Evening::Bob);
    EXPECT_TRUE(Has(paper.Bytes(), "EUR -3,00")) << paper.Bytes();
}

TEST(WaiterLog, DeclarationsAreComparedWithTheTakingsAndFollowTheOperators) {
    Evening shop;
    const Stringx lines[] = {"Cash 100,00"};
    // Both declare 100,00. The first is set against Ann's takings of 115,00 and is 15,00 short;
    // the second, with the last argument true, is set against the 120,00 of all waiters and is
    // 20,00 short.
    ASSERT_TRUE(WaiterLog_AppendDeclaration(CSetupList::Of(false), lines, 10000, Evening::Ann, false));
    ASSERT_TRUE(WaiterLog_AppendDeclaration(CSetupList::Of(false), lines, 10000, Evening::Ann, true));
    // Only the operator slot is chosen, yet the declarations must follow it.
    const std::string text = Evening::Text(
        [](ReportOut& out, ReportContext& run) { Report_Write(out, run, SectionChoice().set(OperatorSlot)); });
    const std::string log = Behind(text, "\n00001 Ann\n");
    // The nested search also fixes the order: Ann's balance comes first, the one for all after it.
    EXPECT_TRUE(Has(Behind(log, "Balance      -15,00\n"), "Balance      -20,00\n")) << text;
    EXPECT_FALSE(Has(log, "00001 Ann"));
}
