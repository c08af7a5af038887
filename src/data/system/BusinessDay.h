// The business day begins at the hour that the settings name, not at midnight.
#pragma once

#include "core/Hook.h"

#include <cstdint>

// Kept by the fiscal folder, from the file of the first document.
struct BusinessDay {
    uint32_t FirstDocument = 0; // yymmdd; 0: none since the last day closing
    uint32_t LastDocument = 0;
    uint8_t SettledMonth = 0; // 0: not known
};
inline BusinessDay Business;

inline Hook<bool> SettleMonth;   // true: the last closing was a monthly or yearly one, the month is settled now
inline Hook<void> TellReportDue; // the server and its other tills

bool ZReport_DailyDue();
bool ZReport_MonthlyDue();
bool BusinessDay_InLateHours(); // after midnight, and still the day of the first document
