/*
 * Checks the upkeep of the sales counters: one period ends while the others go on, a shift is
 * split over two days, a restart brings nothing back, and the files follow the settings. A test
 * sets up a Shop, mostly books through a StatBatch, commits it, calls the upkeep function and
 * reads the counters back from the folder. The commit has to come first, since the upkeep works on
 * what the folder holds.
 */
#include "reports/stats/StatUpkeep.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "customers/cash/CashMovements.h"
#include "reports/Books.h"
#include "reports/stats/ReportDay.h"

#include <gtest/gtest.h>

namespace {

// The fields are kind, waiter, key and part. The places lie in different kinds of counters, so a
// kind that the upkeep leaves out shows up.
constexpr StatPlace Places[] = {{StatKind::Item, 0, 7},
                                {StatKind::ClosedBills, 0, 8},
                                {StatKind::CustomerAccount, 0, 3},
                                {StatKind::WaiterSold, 29, 7}, // a waiter who is no longer there
                                {StatKind::Waiter, 0, 4, static_cast<uint8_t>(WaiterItem::WorkingTime)}};

// Each place gets quantity 1 and amount 10, so a period that goes on reads 1/10. A failed
// ASSERT_TRUE leaves this function only, and the calling test runs on.
void Count(const CSetupList& list) {
    StatBatch batch;
    for (const StatPlace& place : Places) batch.Add(place, 1, 10);
    batch.AddModifier(7, 1, 1, 10);
    ASSERT_TRUE(batch.Commit(list, 1));
    ASSERT_TRUE(ReportDay_Begin(list.Folder));
}

// Quantity and amount by period
std::string Kept(const CSetupList& list, const StatPlace& place) {
    const StatFile file(list.Folder, place.Kind, place.Waiter);
    std::string text;
    // The slots are day, month, year and shifts, in this order. A space follows the last one too,
    // and the expected strings need it.
    for (int slot = 0; slot < StatPeriods; slot++) {
        const StatRow row = file.Row(place.Key, slot);
        text += std::to_string(row.Quantity(place.Part)) + '/' + std::to_string(row.Amount(place.Part)) + ' ';
    }
    return text;
}

} // namespace

TEST(StatUpkeep, APeriodEndsAndTheOthersGoOn) {
    // The end of the day ends the shifts as well, so its row has two cleared slots.
    const struct {
        ReportPeriod Period;
        // The end of a month or year clears the minutes, kept as the quantity, but not the amount:
        // 0/10 instead of 0/0.
        const char *Counters, *WorkingTime;
    } cases[] = {
        {ReportPeriod::Day, "0/0 1/10 1/10 0/0 ", "0/0 1/10 1/10 0/0 "},
        {ReportPeriod::Month, "1/10 0/0 1/10 1/10 ", "1/10 0/10 1/10 1/10 "},
        {ReportPeriod::Year, "1/10 1/10 0/0 1/10 ", "1/10 1/10 0/10 1/10 "},
        {ReportPeriod::Shifts, "1/10 1/10 1/10 0/0 ", "1/10 1/10 1/10 0/0 "},
    };
    for (const auto& c : cases) {
        Shop shop;
        shop.Settings([](SetupRecord& settings) { settings.PeriodSelector = 2; });
        const CSetupList list = CSetupList::Of(false);
        Count(list);
        ASSERT_TRUE(CashMovement_Book(CashMovement_Make(4, 500, 2)));
        ASSERT_TRUE(Report_ClearStatistics(list, c.Period));
        for (const StatPlace& place : Places) {
            const char* expected = place.Kind == StatKind::Waiter ? c.WorkingTime : c.Counters;
            EXPECT_EQ(Kept(list, place), expected) << StatInfo(place.Kind).File << int(c.Period);
        }
        const bool isDay = c.Period == ReportPeriod::Day;
        // Modifiers, the report day and the till's cash movements go with the day; the end of
        // another period must leave them alone.
        EXPECT_EQ(ItemModifiers_Read(list.Folder)[0].Sold.Amount[0], isDay ? 0 : 10);
        EXPECT_EQ(ReportDay_Read(list.Folder).has_value(), !isDay);
        EXPECT_EQ(CashMovements_Read(StatSite::Till).size(), isDay ? 0u : 1u);
    }
}

// 18:00 to 1:30, and the day is closed at midnight.
TEST(StatUpkeep, AShiftOverTheClosingCountsOnceInTwoDays) {
    const Shop shop;
    const CSetupList list = CSetupList::Of(false);
    constexpr uint16_t waiter = 4;
    const auto minutes = [&](ReportPeriod period) {
        const StatFile waiters(list.Folder, StatKind::Waiter);
        return waiters.Row(waiter, static_cast<int>(period)).Sum(WaiterItem::WorkingTime).Quantity;
    };
    StatBatch arrival, leave;
    // The time is written as hhmm: 1800 is 18:00, and 130 below is 1:30.
    arrival.AddArrival(waiter, Moment_Of(261226, 1800));
    leave.AddLeave(waiter, Moment_Of(261227, 130));
    ASSERT_TRUE(arrival.Commit(list, 1));
    for (int again = 0; again < 2; again++) // a power cut
        ASSERT_TRUE(Report_ClearStatistics(list, ReportPeriod::Day, Moment_Of(261227, 0)));
    // From 18:00 to midnight are 360 minutes. The second closing must find the same -360, not
    // subtract again and reach -720.
    EXPECT_EQ(minutes(ReportPeriod::Day), -360);
    ASSERT_TRUE(leave.Commit(list, 1));
    // The leave books the whole shift of 450 minutes: -360 + 450 leaves 90 for the new day, while
    // the month keeps all 450.
    EXPECT_EQ(minutes(ReportPeriod::Day), 90);
    EXPECT_EQ(minutes(ReportPeriod::Month), 450);
}

TEST(StatUpkeep, WhoCameBeforeTheClockWasPutBackHasWorkedNothingYet) {
    const Shop shop;
    const CSetupList list = CSetupList::Of(false);
    constexpr uint16_t waiter = 4;
    StatBatch arrival;
    arrival.AddArrival(waiter, Moment_Of(270201, 900)); // a month ahead
    ASSERT_TRUE(arrival.Commit(list, 1));
    // The closing lies before the arrival, so there are no minutes to carry over and the day
    // starts at 0.
    ASSERT_TRUE(Report_ClearStatistics(list, ReportPeriod::Day, Moment_Of(270101, 1900)));
    const StatFile waiters(list.Folder, StatKind::Waiter);
    EXPECT_EQ(waiters.Row(waiter, 0).Sum(WaiterItem::WorkingTime).Quantity, 0);
}

TEST(StatUpkeep, WhatWasClearedDoesNotComeBackAfterAPowerCut) {
    Shop shop;
    StatBatch batch;
    batch.Add(StatOf(StatKind::Item, 7), 1, 250);
    batch.AddDrawer(250);
    ASSERT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    ASSERT_TRUE(Report_ClearStatistics(CSetupList::Of(false), ReportPeriod::Day));
    ASSERT_TRUE(SystemData_AddDrawerCash(-250)); // the drawer is emptied, too
    // Starts again as after a power cut. Were the last batch booked once more, the item would read
    // 1 x 250 and the drawer 250.
    Shop::Start();
    ASSERT_TRUE(Statistics_Start());
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 7)), "0 x 0");
    EXPECT_EQ(SystemData_Get().DrawerCashTotal, 0);
}

TEST(StatUpkeep, WhenPaymentsAreAddedOrTakenAwayTheChangeStaysTheChange) {
    Shop shop;
    const CSetupList list = CSetupList::Of(false);
    // The change sits behind the last payment, and for WaiterPayment one key further: the
    // comparison adds 1.
    const auto change = [](StatKind kind) { return Stat_Entries(kind) + (kind == StatKind::WaiterPayment); };
    StatBatch batch;
    batch.Add(StatOf(StatKind::Payment, change(StatKind::Payment)), 0, 70);
    batch.Add({StatKind::WaiterPayment, 4, static_cast<uint16_t>(change(StatKind::WaiterPayment))}, 1, 70);
    ASSERT_TRUE(batch.Commit(list, 1));
    // Taken before the settings change, because the key of the change moves with the number of
    // payments.
    const uint16_t before = Stat_Entries(StatKind::Payment);
    shop.Settings([](SetupRecord& settings) { settings.Tables.Pairs[PaymentPair].Capacity += 50; });
    ASSERT_TRUE(Report_GrowStatFiles());
    // A second run must find nothing left to move.
    ASSERT_TRUE(Report_GrowStatFiles());
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, before)), "0 x 0");
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, before + 50)), "0 x 70");
    EXPECT_EQ(Counted({StatKind::WaiterPayment, 4, static_cast<uint16_t>(before + 51)}), "1 x 70");
    shop.Settings([](SetupRecord& settings) { settings.Tables.Pairs[PaymentPair].Capacity -= 70; });
    for (int starts = 0; starts < 2; starts++) ASSERT_TRUE(Report_GrowStatFiles());
    // 50 more and then 70 fewer make 20 fewer than at first.
    EXPECT_EQ(Counted(StatOf(StatKind::Payment, before - 20)), "0 x 70");
}

TEST(StatUpkeep, ANewFolderHasAllFilesInFullLength) {
    Shop shop;
    const Path folder = CSetupList::Of(false).Folder;
    ASSERT_TRUE(Statistics_Start());
    EXPECT_EQ(File_GetSize(folder + "\\ReportSystem.bin"), 800);
    EXPECT_EQ(File_GetSize(folder + "\\ReportItem.bin"), 600 * 32);
    EXPECT_EQ(Folder_Entries(folder + "\\*.bin", Files).size(), 21u);
    Count(CSetupList::Of(false));
    ASSERT_TRUE(StatFolder_Reset(folder));
    EXPECT_EQ(Counted(StatOf(StatKind::Item, 7)), "0 x 0");
    // Count booked something for waiter 29. The reset has to remove that waiter's file, not just
    // clear it.
    EXPECT_FALSE(File_Exists(Stat_File(folder, StatKind::WaiterSold, 29)));
}
