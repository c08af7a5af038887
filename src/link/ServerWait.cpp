#include "link/ServerWait.h"

#include "gui/input/Touch.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "link/ServerLink.h"
#include "net/client/LogOn.h"
#include "platform/Thread.h"

constexpr uint32_t TouchableAfterMs = 5000;

static bool ChangesRole = false; // on a screen that must work without the server

TickResult ClientLink_WaitForServer() {
    const TickResult tick = BackgroundTick();
    if (tick != TickResult::LinkLost) return tick;
    return ClientLink_LogOn() ? TickResult::ServerIsBack : TickResult::Nothing;
}

bool ClientLink_LogOn() {
    if (!PosLink_IsStarted() || Server().IsConnected()) return PosLink_IsStarted();
    if (ChangesRole) return false;
    std::optional<WaitBox> box(std::in_place, WaitsForServer);
    const uint32_t since = Ticks_Now();
    while (!Server().LogOn()) {
        BackgroundTurn();
        if (Ticks_Now() - since >= TouchableAfterMs && Touch_ReadPoint(true).On != TouchOn::Nothing) {
            box.reset();
            ChangesRole = true;
            ServerWaitTouched();
            ChangesRole = false;
            box.emplace(WaitsForServer);
        }
        Pace();
    }
    Server().Serve();
    Touch_Flush(); // nobody meant what was touched meanwhile
    return true;
}
