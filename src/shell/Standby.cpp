#include "shell/Standby.h"

#include "core/board/Lamps.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "platform/Thread.h"

namespace {

uint32_t After = 0;
std::atomic<bool> IsDark = false;

} // namespace

void Standby_ApplySetting() {
    constexpr uint32_t times[] = {0, 600'000, 1'800'000, 3'600'000};
    Standby_Start(times[Setup().StandbyTime]);
}

void Standby_Start(uint32_t afterMs) { After = afterMs; }

void Standby_Turn() {
    if (After == 0 || IsDark || Ticks_Now() - App.Touches.LastPostTick() < After) return;
    IsDark = true;
    Backlight_Set(false);
    // The next touch only brings the light back: nobody can see what it would press.
    App.Touches.SetDirectHandler([](const TouchMessage&) {
        Backlight_Set(true);
        IsDark = false;
    });
}
