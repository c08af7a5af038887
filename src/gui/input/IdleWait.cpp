#include "core/board/Buzzer.h"
#include "core/sync/Sync.h"
#include "gui/input/Touch.h"

namespace {

constexpr int IdleMs = 20;
std::atomic<bool> WithClick = true;

} // namespace

void App_SetIdleViaBuzzer(bool on) { WithClick = on; }

void Touch_Click() {
    if (WithClick) Buzzer_Beep(0, IdleMs);
}

void App_IdleWait() {
    Touch_Click();
    Thread_Sleep(IdleMs);
}
