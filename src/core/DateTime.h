// The till's clock and its calendar. Dates and times are decimal numbers: yymmdd, ddmmyy, yyyymmdd, hhmm, hhmmss.
// Years may have two digits (24 is 2024); weekdays count from 0, Monday.
#pragma once

#include "core/Types.h"

#include <bit>
#include <string>

// The current moment in one word, as records and frames keep it.
struct PackedClock {
    uint32_t Second : 6, Minute : 6, Hour : 5, Day : 5, Month : 4, Year : 6; // the year since 2000

    uint32_t Word() const { return std::bit_cast<uint32_t>(*this); }
    static PackedClock Of(uint32_t word) { return std::bit_cast<PackedClock>(word); }
};
static_assert(sizeof(PackedClock) == 4);

struct [[gnu::packed]] DateTime7 {
    uint8_t Day, Month;
    uint16_t Year; // four digits
    uint8_t Hour, Minute, Second;
};
static_assert(sizeof(DateTime7) == 7);

PackedClock Clock_ReadPacked();
bool Clock_SetPacked(PackedClock);
DateTime7 Time_GetSystem();
bool Time_SetSystem(const DateTime7&); // false: no such moment

struct DateText {
    char Date[11]; // dd-mm-20yy
    char Time[9];  // hh:mm:ss
};
DateText Date_NowText();
std::string Date_NowStamp(); // yymmddhhmmss
uint64_t Date_NowNumber();   // the same as a number
uint32_t Date_TodayYYMMDD();
int Time_NowHHMM();
int Time_NowHHMMSS();
int Time_NowSeconds(); // since midnight
int Time_NowMinutes();

int Date_TodayWeekDay();

bool Date_IsLeapYear(int year);
int Date_DaysInMonth(int month, int year);
bool Date_IsValid(uint32_t date);    // yymmdd or yyyymmdd
bool Date_IsValidMonthDay(int mmdd); // day 0 and 29 February pass
uint32_t Date_ValidOrToday(uint32_t yymmdd);
int Date_WeekDay(int day, int month, int year);
int Date_DayOfYear(int day, int month, int year);      // day 0: today
int Date_DayNumber(int day, int month, int year);      // days since 1 January 2000; day 0: today
int Date_DiffDays(uint32_t yymmdd1, uint32_t yymmdd2); // first minus second
int Date_DiffDaysParts(int day1, int month1, int year1, int day2, int month2, int year2);
uint32_t Date_AddDays(int day, int month, int year, int days, uint8_t* newDay = nullptr, uint8_t* newMonth = nullptr,
                      uint8_t* newYear = nullptr); // gives ddmmyy

int Time_MinutesBetween(int hhmm1, int hhmm2); // forward from the first, over midnight when the second is earlier
int Date_DiffMinutes(uint32_t yymmdd1, int hhmm1, uint32_t yymmdd2, int hhmm2); // from the first to the second
int MinutesSince(int hhmm, int now, bool overMidnight); // unless it may pass midnight, a later hhmm is 0 minutes ago
