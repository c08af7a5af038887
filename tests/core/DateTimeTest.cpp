/*
 * Checks calendar sums, packed dates and a clock that can be set against worked values. Dates
 * travel as packed numbers, mostly YYMMDD, and times as HHMM, so 907 is 09:07. Tests that set the
 * clock make a TestRoot first and then read the time back; the calendar tests need neither. TZ and
 * HostKnowsTime hold for the whole process, so the tests that change them undo it at their end.
 */
#include "core/DateTime.h"

#include "TestRoot.h"
#include "platform/Clock.h"

#include <gtest/gtest.h>

namespace {

TEST(DateTime, TheClockThatWasSetIsRead) {
    const TestRoot root;
    ASSERT_TRUE(Time_SetSystem({5, 3, 2024, 9, 7, 3}));
    EXPECT_STREQ(Date_NowText().Date, "05-03-2024");
    EXPECT_STREQ(Date_NowText().Time, "09:07:03");
    EXPECT_EQ(Date_NowStamp(), "240305090703");
    EXPECT_EQ(Date_TodayYYMMDD(), 240305u);
    EXPECT_EQ(Time_NowHHMM(), 907);
    EXPECT_EQ(Time_NowSeconds(), 9 * 3600 + 7 * 60 + 3);
    // Weekdays count from Monday as 0, so this Tuesday is 1.
    EXPECT_EQ(Date_TodayWeekDay(), 1);
    // Zeros stand for today: 31 + 29 + 5 = 65.
    EXPECT_EQ(Date_DayOfYear(0, 0, 0), 65);
    EXPECT_EQ(Clock_ReadPacked().Word(), 24u << 26 | 3 << 22 | 5 << 17 | 9 << 12 | 7 << 6 | 3);
    EXPECT_EQ(Date_ValidOrToday(240231), 240305u);
    EXPECT_EQ(Date_ValidOrToday(240229), 240229u);
}

TEST(DateTime, AMomentThatDoesNotExistIsNotSet) {
    const TestRoot root;
    ASSERT_TRUE(Time_SetSystem({5, 3, 2005, 9, 7, 3}));
    for (const DateTime7& wrong : {DateTime7{30, 2, 2024, 0, 0, 0}, DateTime7{1, 13, 2024, 0, 0, 0},
                                   DateTime7{0, 1, 2024, 0, 0, 0}, DateTime7{1, 1, 2024, 24, 0, 0}})
        EXPECT_FALSE(Time_SetSystem(wrong));
    // A refused moment must leave the time that was set first.
    EXPECT_EQ(Date_NowStamp(), "050305090703");
}

TEST(DateTime, Calendar) {
    EXPECT_EQ(Date_WeekDay(1, 1, 2001), 0);
    EXPECT_EQ(Date_WeekDay(29, 2, 24), 3);
    EXPECT_EQ(Date_WeekDay(29, 2, 2024), 3);
    EXPECT_EQ(Date_DayOfYear(1, 3, 24), 61);
    EXPECT_EQ(Date_DayOfYear(1, 3, 23), 60);
    EXPECT_EQ(Date_DayNumber(1, 1, 2000), 0);
    // Year 1 is read as 2001, and 2000 was a leap year of 366 days.
    EXPECT_EQ(Date_DayNumber(1, 1, 1), 366);
    EXPECT_EQ(Date_DiffDays(240301, 240228), 2);
    EXPECT_EQ(Date_DiffDays(240228, 240301), -2);
    EXPECT_EQ(Date_DaysInMonth(2, 0), 29);

    uint8_t day, month, year;
    // The result is packed as DDMMYY, unlike the YYMMDD of other calls: 4 February 2024 gives
    // 040224, which loses its leading zero.
    EXPECT_EQ(Date_AddDays(30, 1, 2024, 5, &day, &month, &year), 40224u);
    EXPECT_EQ(std::tuple(day, month, year), std::tuple(4, 2, 24));
    EXPECT_EQ(Date_AddDays(31, 12, 2023, 1), 10124u);
    EXPECT_EQ(Date_AddDays(28, 2, 23, 0), 280223u);
}

TEST(DateTime, ValidDates) {
    for (const uint32_t date : {240229u, 20240229u, 991231u, 20000229u}) EXPECT_TRUE(Date_IsValid(date)) << date;
    for (const uint32_t date : {230229u, 20230229u, 240431u, 241301u, 240100u, 0u})
        EXPECT_FALSE(Date_IsValid(date)) << date;
    // No year is given, so 29 February passes. Day 0 passes too (1200), but month 0 doesn't (12).
    for (const int mmdd : {1200, 229, 430}) EXPECT_TRUE(Date_IsValidMonthDay(mmdd)) << mmdd;
    for (const int mmdd : {230, 431, 1301, 12}) EXPECT_FALSE(Date_IsValidMonthDay(mmdd)) << mmdd;
}

TEST(DateTime, Minutes) {
    EXPECT_EQ(Time_MinutesBetween(2330, 15), 45);
    EXPECT_EQ(Time_MinutesBetween(1000, 1000), 0);
    EXPECT_EQ(Date_DiffMinutes(231231, 2330, 240101, 15), 45);
    EXPECT_EQ(Date_DiffMinutes(240101, 800, 240103, 900), 2 * 1440 + 60);
    EXPECT_EQ(MinutesSince(2330, 15, true), 45);
    // Without the flag, an end that lies before its start on the clock counts as 0 minutes, not as
    // the next day.
    EXPECT_EQ(MinutesSince(2330, 15, false), 0);
    EXPECT_EQ(MinutesSince(1145, 1200, false), 15);
}

TEST(DateTime, TheClocksChangeInTwoNights) {
    const TestRoot root;
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const time_t now = time(nullptr);
    tm host{};
    localtime_r(&now, &host);
    ASSERT_TRUE(WallClock_Set(WallTime(std::chrono::seconds(now + host.tm_gmtoff))));
    // Adding 1 gives the next day only inside a month, which holds for the dates used here.
    const auto sinceEight = [](uint32_t evening, int hhmm) {
        return Date_DiffMinutes(evening, 2000, evening + 1, hhmm);
    };
    EXPECT_EQ(sinceEight(250328, 800), 12 * 60);
    // The night to 30 March 2025 loses an hour, the one to 26 October gains one.
    EXPECT_EQ(sinceEight(250329, 800), 11 * 60);
    EXPECT_EQ(sinceEight(251025, 800), 13 * 60);
    EXPECT_EQ(sinceEight(251025, 130), 5 * 60 + 30);
    EXPECT_EQ(sinceEight(251025, 230), 7 * 60 + 30); // the second half past two has come
    EXPECT_EQ(sinceEight(251026, 230), 6 * 60 + 30);
    unsetenv("TZ");
    tzset();
}

TEST(DateTime, ATillFollowsItsComputerOnceThatIsToldTheTime) {
    const TestRoot root;
    const WallTime before = WallClock_Now();
    const auto isAhead = [&] { return WallClock_Now() > before + std::chrono::hours(24); };
    HostKnowsTime = [] { return false; };
    ASSERT_TRUE(WallClock_Set(before + std::chrono::hours(48)));
    EXPECT_TRUE(isAhead());
    HostKnowsTime = [] { return true; };
    // The time that was set holds only until the host knows the time itself.
    EXPECT_FALSE(isAhead());
    ASSERT_TRUE(WallClock_Set(before + std::chrono::hours(48))); // somebody means it
    EXPECT_TRUE(isAhead());
    ASSERT_TRUE(WallClock_Set(before));
    HostKnowsTime = Kernel_WasToldTime;
}

} // namespace
