/*
 * Closes days, months and years and checks the totals that the closings leave in the grand total
 * file. The GrandTotals tests write closings straight from made-up tax counters, and the
 * PeriodTaxes tests register sales and close the day through the real counters. Results are read
 * back from the files, so they show what a restarted till would know. Amounts are in cents.
 */
#include "fiscal/rows/GrandTotals.h"

#include "DiskModel.h"
#include "data/system/Audit.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/FiscalStarts.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/PeriodTaxes.h"

#include <gtest/gtest.h>

namespace {

using enum ReportPeriod;

// The total includes 20 % tax, so a sixth of it is the tax: 1200 gives 200 tax and 1000 net. The
// refund is booked as a negative amount at rate 0.
TaxCounterRecord Counted(int32_t total, int32_t refunded = 0) {
    TaxCounterRecord taxes = TaxCounter_Empty();
    TaxCounter_AddAmounts(taxes, 2000, total, total / 6, total - total / 6);
    TaxCounter_AddAmounts(taxes, 0, -refunded, 0, -refunded);
    return taxes;
}

bool Close(ReportPeriod period, uint32_t number, const TaxCounterRecord& taxes = TaxCounter_Empty()) {
    return GrandTotal_WriteClosing({period, "20261231235900", number}, taxes).has_value();
}

GrandTotalState Loaded() {
    GrandTotalState state;
    EXPECT_EQ(GrandTotal_Load(state), FileCheck::Sound);
    return state;
}

void Falsify(const char* old, const char* next) {
    const auto bytes = File_Read(GrandTotal_File());
    std::string text(bytes->begin(), bytes->end());
    // Changes the last place where the text occurs. If there is none, replace throws and the test
    // fails.
    text.replace(text.rfind(old), strlen(old), next);
    EXPECT_TRUE(File_Replace(GrandTotal_File(), {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

// Two items at 200 and one at 100 make 500, the sum that the PeriodTaxes tests reckon with.
TrackRecord Sale(uint32_t number) { return ClosedBill({Item(2, 2), Item(1)}, number); }

bool CloseDay(uint32_t number) {
    // The closing takes the held guard as an argument, so it has to be locked here first.
    const Held held(FiscalDocuments.Guard);
    return TaxCounter_ClosePeriod(held, Day, number).has_value();
}

// Gives what was sold since the last closing; a closing that succeeds brings it to 0.
int32_t TaxedNow() {
    TaxCounterRecord taxes;
    EXPECT_EQ(TaxCounter_Read(taxes), CounterCheck::Sound);
    return TaxCounter_SumTotals(taxes);
}

} // namespace

TEST(GrandTotals, MonthsAndYearsBeginAnew) {
    const FiscalShop shop;
    // Total holds the day, the month and the year. Day 2 adds 600 to 1200, so month and year stand
    // at 1800. The month's closing still shows its 1800, and day 3 then begins the month with 300
    // while the year grows to 2100. After the year's closing day 4 begins all three with 60.
    const struct {
        ReportPeriod Period;
        uint32_t Number;
        int32_t Sold;
        PeriodAmounts Total;
    } closings[] = {
        {Day, 1, 1200, {1200, 1200, 1200}}, {Day, 2, 600, {600, 1800, 1800}}, {Month, 1, 0, {0, 1800, 1800}},
        {Day, 3, 300, {300, 300, 2100}},    {Month, 2, 0, {0, 300, 2100}},    {Year, 1, 0, {0, 0, 2100}},
        {Day, 4, 60, {60, 60, 60}},
    };
    for (const auto& c : closings) {
        EXPECT_TRUE(Close(c.Period, c.Number, Counted(c.Sold)));
        const GrandTotalState state = Loaded();
        EXPECT_EQ(state.Total, c.Total) << c.Number << ReportPeriod_Letter(c.Period);
        EXPECT_EQ(state.Rates[0].Total, c.Total) << c.Number << ReportPeriod_Letter(c.Period);
    }
    // No closing resets this total: 1200 + 600 + 300 + 60.
    EXPECT_EQ(Loaded().Grand, 2160);
    EXPECT_EQ(GrandTotal_VerifyFile(GrandTotal_File()), FileCheck::Sound);
    EXPECT_EQ(GrandTotal_LastGdh(), "20261231235900");
}

TEST(GrandTotals, RefundsCountInThePerpetualTotals) {
    const FiscalShop shop;
    EXPECT_TRUE(Close(Day, 1, Counted(1200, 200)));
    const GrandTotalState state = Loaded();
    // Grand takes the refund off (1200 - 200), Absolute adds it without its sign (1200 + 200), and
    // Negative keeps the refunds alone.
    EXPECT_EQ(state.Grand, 1000);
    EXPECT_EQ(state.Absolute, 1400);
    EXPECT_EQ(state.Negative, -200);
}

TEST(GrandTotals, FindWhatWasChanged) {
    // Loading judges the end of the file and verifying all of it, so a change in day 1 is found
    // only by verifying. Its text has the amounts of 600, which day 2 doesn't contain, so Falsify
    // hits the right row.
    const struct {
        const char *What, *Old, *Next;
        FileCheck Loads, Verifies;
    } cases[] = {
        {"the last day's total", ";12,00;", ";13,00;", FileCheck::BadSignature, FileCheck::BadSignature},
        {"the last number", ";2;0;0;", ";3;0;0;", FileCheck::Broken, FileCheck::Broken},
        {"an earlier day's total", ";20,00;5,00;1,00;6,00;", ";20,00;5,00;1,00;7,00;", FileCheck::Sound,
         FileCheck::BadSignature},
        {"a lost foot", "\r\nF;", "\r\nX;", FileCheck::Broken, FileCheck::Broken},
    };
    for (const auto& c : cases) {
        const FiscalShop shop;
        EXPECT_TRUE(Close(Day, 1, Counted(600)) && Close(Day, 2, Counted(1200)));
        Falsify(c.Old, c.Next);
        EXPECT_EQ(GrandTotal_VerifyFile(GrandTotal_File()), c.Verifies) << c.What;
        GrandTotalState state;
        EXPECT_EQ(GrandTotal_Load(state), c.Loads) << c.What;
        // A new closing is written only behind an end that loads as sound.
        EXPECT_EQ(Close(Day, 3), c.Loads == FileCheck::Sound) << c.What;
    }
}

TEST(GrandTotals, LeaveAStrangersFileAsItIs) {
    const FiscalShop shop;
    // Loading must not tidy up here: cutting off an unfinished last line would empty the file.
    const Buffer strange(17, 'x'); // without a line's end
    EXPECT_TRUE(File_Replace(GrandTotal_File(), strange));
    GrandTotalState state;
    EXPECT_EQ(GrandTotal_Load(state), FileCheck::Broken);
    EXPECT_EQ(File_Read(GrandTotal_File()), strange);
}

TEST(PeriodTaxes, RefusedClosingChangesNothing) {
    const FiscalShop shop;
    TrackRecord bill = Sale(1);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    EXPECT_TRUE(CloseDay(1));
    EXPECT_EQ(TaxedNow(), 0);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    EXPECT_FALSE(CloseDay(3)) << "a number is missing";
    // The refused closing leaves the second sale in the counters, and closing with the right
    // number still finds it there.
    EXPECT_EQ(TaxedNow(), 500);
    EXPECT_TRUE(CloseDay(2));
    EXPECT_EQ(Loaded().Grand, 1000);
}

TEST(PeriodTaxes, NoPowerCutLosesOrDoublesADay) {
    const FiscalShop shop;
    TrackRecord bill = Sale(1);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    // The model begins after the first sale, so a cut can hit the closing or the second sale but
    // not the first.
    DiskModel disk;
    EXPECT_TRUE(CloseDay(1));
    disk.Acknowledge();
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    disk.EachCut([&] {
        Shop::Start();
        ASSERT_TRUE(NF525_Start());
        int documents = 0;
        // The condition holds for each document, so the walk just counts them.
        FiscalDocuments_Walk([&](const DocumentLines&) { return ++documents > 0; });
        // Each sale is either in the grand total or still in the counters. A lost day would make
        // the sum too small, one counted twice too large.
        EXPECT_EQ(Loaded().Grand + TaxedNow(), documents * 500);
        // Once the closing was reported, its 500 must be in the grand total after any later cut.
        EXPECT_GE(Loaded().Grand, disk.Acknowledged() * 500);
    });
}
