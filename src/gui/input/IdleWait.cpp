/*
 * Each idle wait asks the buzzer for a 20 ms beep, unless switched off.
 */
#include "core/board/Buzzer.h"
#include "gui/input/Touch.h"

namespace {

constexpr int ClickMs = 20;
std::atomic<bool> WithClick = true;

} // namespace

void App_SetIdleViaBuzzer(bool on) { WithClick = on; }

void App_IdleWait() {
    if (WithClick) Buzzer_Beep(0, ClickMs);
}
