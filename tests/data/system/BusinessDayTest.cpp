/*
 * Sets the clock to a row of moments and checks whether the daily and monthly Z reports are due
 * when a business day begins at five. Settings, Business and the hooks are shared with the whole
 * program, so the test clears them at its end. The monthly checks build on each other and must
 * stay in order.
 */
#include "data/system/BusinessDay.h"

#include "data/system/SetupRecord.h"
#include "platform/Clock.h"

#include <gtest/gtest.h>

using namespace std::chrono;

TEST(BusinessDay, EndsAtTheHourOfTheSettings) {
    SetupRecord setup{};
    setup.StartingHour = 500;
    Setup_Use(setup);
    // Static, so that the lambda can count without a capture.
    static int told = 0;
    TellReportDue.Call = [] { told++; };
    // Documents carry their day as year, month and day: 241231 is 31 December 2024. At four on 1
    // January that day still runs, so the report is late but not due; at five it is due. Without
    // documents (0) nothing is.
    const struct {
        local_days Day;
        int Hour;
        uint32_t FirstDocument;
        bool Due, Late;
        uint32_t LastDocument = FirstDocument;
    } cases[] = {
        {local_days(2024y / 12 / 31), 23, 241231, false, false},
        {local_days(2025y / 1 / 1), 4, 241231, false, true},
        {local_days(2025y / 1 / 1), 5, 241231, true, false},
        {local_days(2025y / 1 / 2), 4, 241231, true, false},
        {local_days(2025y / 1 / 2), 4, 0, false, false},
        {local_days(2024y / 12 / 30), 12, 241231, false, false}, // the clock was set back
        {local_days(2024y / 12 / 30), 12, 251230, false, false, 241230},
        {local_days(2024y / 12 / 31), 12, 251230, true, false, 241230},
    };
    int due = 0;
    for (const auto& one : cases) {
        WallClock_Set(one.Day + hours(one.Hour));
        Business.FirstDocument = one.FirstDocument;
        Business.LastDocument = one.LastDocument;
        EXPECT_EQ(ZReport_DailyDue(), one.Due);
        EXPECT_EQ(BusinessDay_InLateHours(), one.Late);
        due += one.Due;
    }
    // The hook is called once for each row that is due.
    EXPECT_EQ(told, due);

    Business.SettledMonth = 12;
    EXPECT_FALSE(ZReport_MonthlyDue());
    Business.SettledMonth = 11;
    EXPECT_TRUE(ZReport_MonthlyDue());
    setup.ClockReferenceDate = 241201;
    Setup_Use(setup);
    // This lies before the reference date 241201, so the clock cannot be believed and no month is
    // due.
    WallClock_Set(local_days(1970y / 1 / 1) + hours(5)); // it was without power
    EXPECT_FALSE(ZReport_MonthlyDue());
    WallClock_Set(local_days(2024y / 12 / 1) + hours(4)); // the last night of November
    EXPECT_FALSE(ZReport_MonthlyDue());
    Business.FirstDocument = 0; // its day was closed in the evening, and the baker opens
    EXPECT_TRUE(ZReport_MonthlyDue());
    WallClock_Set(local_days(2024y / 12 / 1) + hours(5));
    EXPECT_TRUE(ZReport_MonthlyDue());
    // A hook that settles the month itself leaves nothing due.
    SettleMonth.Call = [] { return true; };
    EXPECT_FALSE(ZReport_MonthlyDue());
    SettleMonth.Call = nullptr;
    TellReportDue.Call = nullptr;
    Business = {};
    Setup_Use({});
}
