#include "data/system/BusinessDay.h"

#include "core/DateTime.h"
#include "data/system/SetupRecord.h"

// Since the day began. If the clock was ahead then, and is right by now, its newest document tells.
static int DaysOpen() {
    const uint32_t today = Date_TodayYYMMDD();
    return Date_DiffDays(today, Business.FirstDocument > today ? Business.LastDocument : Business.FirstDocument);
}

bool ZReport_DailyDue() {
    if (Business.FirstDocument == 0) return false;
    const int days = DaysOpen();
    const bool due = days > 1 || (days == 1 && Time_NowHHMM() >= static_cast<int>(Setup().StartingHour));
    if (due) TellReportDue();
    return due;
}

// It may have begun anew without power. Nobody can take back the closing of a month that has not ended.
static bool IsClockBehind() { return Date_TodayYYMMDD() < Setup().ClockReferenceDate; }

bool ZReport_MonthlyDue() {
    if (IsClockBehind()) return false;
    const auto now = Clock_ReadPacked();
    const auto month = static_cast<uint8_t>(now.Month);
    // Unless its day is closed already: who opens before that hour begins the new month.
    const bool isLastNight =
        Business.FirstDocument != 0 && now.Day == 1 && Time_NowHHMM() < static_cast<int>(Setup().StartingHour);
    // What is sold after the month's closing belongs to the next one, also in its first night.
    if (Business.SettledMonth == 0 || Business.SettledMonth == month || SettleMonth() || isLastNight) return false;
    TellReportDue();
    return true;
}

bool BusinessDay_InLateHours() {
    return Business.FirstDocument != 0 && DaysOpen() == 1 && Time_NowHHMM() < static_cast<int>(Setup().StartingHour);
}
