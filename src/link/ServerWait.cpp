#include "link/ServerWait.h"

#include "gui/input/Touch.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "link/ServerLink.h"
#include "net/client/LogOn.h"

TickResult ClientLink_WaitForServer() {
    const TickResult tick = BackgroundTick();
    if (tick != TickResult::LinkLost) return tick;
    ClientLink_LogOn();
    return TickResult::ServerIsBack;
}

bool ClientLink_LogOn() {
    if (!PosLink_IsStarted() || Server().IsConnected()) return PosLink_IsStarted();
    const WaitBox box(WaitsForServer);
    if (!Server().LogOn()) RunModal([] { return Server().LogOn() ? std::optional(true) : std::nullopt; });
    Server().Serve();
    Touch_Flush(); // nobody meant what was touched meanwhile
    return true;
}
