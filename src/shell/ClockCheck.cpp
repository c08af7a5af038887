/*
 * Compares the clock with the moment stored at the last accepted check, and stores the present one
 * only when this check passes.
 */
#include "shell/ClockCheck.h"

#include "core/DateTime.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/screen/Messages.h"

bool Clock_CheckPlausible(bool show) {
    constexpr Msg checkClock{0, "Please check_date and time", 111};
    const uint32_t today = Date_TodayYYMMDD(), then = Setup().ClockReferenceDate;
    const int now = Time_NowHHMM();
    if (Date_IsValid(then)) {
        const int days = Date_DiffDays(today, then);
        // With 1400 stored, 1359 on the same day fails and 1400 passes; the next day passes at any
        // hour.
        if (days != 1 && (days != 0 || now < Setup().ClockReferenceTime)) {
            if (show) Tell(checkClock);
            return false;
        }
    }
    SystemData.NoSaveMode = true; // no reason for a backup
    {
        SetupEdit settings;
        settings->ClockReferenceDate = today;
        settings->ClockReferenceTime = now;
    }
    SystemData.NoSaveMode = false;
    return true;
}
