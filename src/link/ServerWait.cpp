#include "link/ServerWait.h"

#include "gui/input/Touch.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "link/ServerLink.h"
#include "platform/Thread.h"

constexpr uint32_t TouchableAfterMs = 5000;

TickResult ClientLink_WaitForServer() {
    const TickResult tick = BackgroundTick();
    if (tick != TickResult::LinkLost) return tick;
    ClientLink_LogOn();
    return TickResult::ServerIsBack;
}

bool ClientLink_LogOn() {
    if (!Server().IsStarted() || Server().IsConnected()) return Server().IsStarted();
    std::optional<WaitBox> box(std::in_place, WaitsForServer);
    const uint32_t since = Ticks_Now();
    while (!Server().LogOn()) {
        BackgroundTurn();
        if (Ticks_Now() - since >= TouchableAfterMs && Touch_ReadPoint(true).On != TouchOn::Nothing) {
            box.reset();
            ServerWaitTouched();
            box.emplace(WaitsForServer);
        }
        Pace();
    }
    Server().Serve();
    Touch_Flush(); // nobody meant what was touched meanwhile
    return true;
}
