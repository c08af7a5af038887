/*
 * Reads and sets the till's clock and calculates with decimal dates and times. The current moment
 * runs from Time_GetSystem through the packed clock into one number, yymmddhhmmss, from which the
 * shorter forms are cut by division and remainder. Calendar questions go the other way: DayOf
 * turns the parts into a count of days, so that differences and weekdays are plain arithmetic.
 * Most of these functions don't check their dates; Date_IsValid is there for that.
 */
#include "core/DateTime.h"

#include "core/ErrorLog.h"
#include "platform/Clock.h"

using namespace std::chrono;

namespace {

int FullYear(int year) { return year < 100 ? 2000 + year : year; }

sys_days DayOf(int day, int month, int year) {
    // Days are added to the first of the month, so one past its end runs on into the next: 31
    // April becomes 1 May.
    return sys_days(std::chrono::year(FullYear(year)) / month / 1) + days(day - 1);
}

// Eight digits work as well: 20240315 leaves 2024 as the year, which FullYear keeps.
sys_days DayOf(uint32_t yymmdd) { return DayOf(yymmdd % 100, yymmdd / 100 % 100, yymmdd / 10000); }

sys_days Today() { return DayOf(Date_TodayYYMMDD()); }

bool Exists(int day, int month, int year) {
    return day >= 1 && month >= 1 && month <= 12 && day <= Date_DaysInMonth(month, year);
}

// The ISO number runs from 1, Monday, to 7, Sunday.
int WeekDayOf(sys_days date) { return static_cast<int>(weekday(date).iso_encoding()) - 1; }

// 1345 gives 13 * 60 + 45 = 825.
int MinutesOf(int hhmm) { return hhmm / 100 * 60 + hhmm % 100; }

} // namespace

DateTime7 Time_GetSystem() {
    const WallTime now = WallClock_Now();
    const auto midnight = floor<days>(now);
    const year_month_day date(midnight);
    const hh_mm_ss time(floor<seconds>(now - midnight));
    DateTime7 t;
    t.Day = unsigned(date.day());
    t.Month = unsigned(date.month());
    t.Year = std::max(int(date.year()), 2000); // a clock that has lost its power begins in 1970
    t.Hour = time.hours().count();
    t.Minute = time.minutes().count();
    t.Second = time.seconds().count();
    return t;
}

bool Time_SetSystem(const DateTime7& t) {
    const bool exists = Exists(t.Day, t.Month, t.Year) && t.Hour < 24 && t.Minute < 60 && t.Second < 60;
    // The same day count, now taken as local time, which is what the wall clock is set in. It is
    // used only if the moment exists.
    const local_days date(DayOf(t.Day, t.Month, t.Year).time_since_epoch());
    const bool set = exists && WallClock_Set(date + hours(t.Hour) + minutes(t.Minute) + seconds(t.Second));
    return set || ErrorLog().Report(Error::ClockSet);
}

PackedClock Clock_ReadPacked() {
    const DateTime7 t = Time_GetSystem();
    // Time_GetSystem never gives a year before 2000, so the difference can't be negative. Six bits
    // reach 2063.
    return {t.Second, t.Minute, t.Hour, t.Day, t.Month, static_cast<uint32_t>(t.Year - 2000)};
}

bool Clock_SetPacked(PackedClock c) {
    DateTime7 t;
    t.Day = c.Day;
    t.Month = c.Month;
    t.Year = 2000 + c.Year;
    t.Hour = c.Hour;
    t.Minute = c.Minute;
    t.Second = c.Second;
    return Time_SetSystem(t);
}

DateText Date_NowText() {
    const DateTime7 t = Time_GetSystem();
    DateText text;
    // The remainders limit the digits, so that the text and its closing zero fit the array
    // exactly.
    snprintf(text.Date, sizeof text.Date, "%02d-%02d-%04d", t.Day % 100, t.Month % 100, t.Year % 10000);
    snprintf(text.Time, sizeof text.Time, "%02d:%02d:%02d", t.Hour % 100, t.Minute % 100, t.Second % 100);
    return text;
}

uint64_t Date_NowNumber() {
    const PackedClock c = Clock_ReadPacked();
    // 15 March 2024, 13:45:30 gives 240315134530. That is beyond 32 bits, hence the 64-bit factor.
    return (c.Year * 10000 + c.Month * 100 + c.Day) * 1000000ull + c.Hour * 10000 + c.Minute * 100 + c.Second;
}

std::string Date_NowStamp() {
    const std::string digits = std::to_string(Date_NowNumber());
    // The number loses its leading zeros in the years 2000 to 2009; they are put back to keep
    // twelve digits.
    return std::string(12 - digits.size(), '0') + digits;
}

uint32_t Date_TodayYYMMDD() { return static_cast<uint32_t>(Date_NowNumber() / 1000000); }
int Time_NowHHMMSS() { return static_cast<int>(Date_NowNumber() % 1000000); }
int Time_NowHHMM() { return Time_NowHHMMSS() / 100; }
int Time_NowMinutes() { return MinutesOf(Time_NowHHMM()); }

int Time_NowSeconds() {
    const int hhmmss = Time_NowHHMMSS();
    return MinutesOf(hhmmss / 100) * 60 + hhmmss % 100;
}

int Date_TodayWeekDay() { return WeekDayOf(Today()); }

bool Date_IsLeapYear(int year) { return std::chrono::year(year).is_leap(); }

int Date_DaysInMonth(int month, int year) {
    if (month == 2) return Date_IsLeapYear(FullYear(year)) ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

bool Date_IsValid(uint32_t date) { return Exists(date % 100, date / 100 % 100, date / 10000); }

bool Date_IsValidMonthDay(int mmdd) {
    const int month = mmdd / 100, leapYear = 2000;
    return month >= 1 && month <= 12 && mmdd % 100 <= Date_DaysInMonth(month, leapYear);
}

uint32_t Date_ValidOrToday(uint32_t yymmdd) { return Date_IsValid(yymmdd) ? yymmdd : Date_TodayYYMMDD(); }

int Date_WeekDay(int day, int month, int year) { return WeekDayOf(DayOf(day, month, year)); }

int Date_DayOfYear(int day, int month, int year) {
    const sys_days date = day ? DayOf(day, month, year) : Today();
    // 1 January is day 1, so 1 March 2024 is 31 + 29 + 1 = 61.
    return static_cast<int>((date - sys_days(year_month_day(date).year() / 1 / 1)).count()) + 1;
}

int Date_DayNumber(int day, int month, int year) {
    return static_cast<int>(((day ? DayOf(day, month, year) : Today()) - DayOf(1, 1, 2000)).count());
}

int Date_DiffDays(uint32_t yymmdd1, uint32_t yymmdd2) {
    return static_cast<int>((DayOf(yymmdd1) - DayOf(yymmdd2)).count());
}

int Date_DiffDaysParts(int day1, int month1, int year1, int day2, int month2, int year2) {
    return static_cast<int>((DayOf(day1, month1, year1) - DayOf(day2, month2, year2)).count());
}

uint32_t Date_AddDays(int day, int month, int year, int n, uint8_t* newDay, uint8_t* newMonth, uint8_t* newYear) {
    const year_month_day date(DayOf(day, month, year) + days(n));
    const uint32_t d = unsigned(date.day()), m = unsigned(date.month()), y = int(date.year()) % 100;
    if (newDay) *newDay = static_cast<uint8_t>(d);
    if (newMonth) *newMonth = static_cast<uint8_t>(m);
    if (newYear) *newYear = static_cast<uint8_t>(y);
    // The result has no leading zero: two days after 28 February 2024 give 10324, for 01-03-24.
    return d * 10000 + m * 100 + y;
}

int Time_MinutesBetween(int hhmm1, int hhmm2) {
    const int between = MinutesOf(hhmm2) - MinutesOf(hhmm1);
    // From 2350 to 0010 is 10 - 1430 = -1420, and a day more makes 20. Equal times give 0, not a
    // whole day.
    return between < 0 ? between + 24 * 60 : between;
}

int Date_DiffMinutes(uint32_t yymmdd1, int hhmm1, uint32_t yymmdd2, int hhmm2) {
    const auto at = [](uint32_t yymmdd, int hhmm) {
        return WallTime(DayOf(yymmdd).time_since_epoch() + minutes(MinutesOf(hhmm)));
    };
    // Here the dates count too, so the span may exceed a day.
    return static_cast<int>(floor<minutes>(WallClock_Passed(at(yymmdd1, hhmm1), at(yymmdd2, hhmm2))).count());
}

int MinutesSince(int hhmm, int now, bool overMidnight) {
    // With now at 1000, a time of 1005 gives 0, or 1435 minutes if it may be yesterday's.
    return hhmm > now && !overMidnight ? 0 : Time_MinutesBetween(hhmm, now);
}
