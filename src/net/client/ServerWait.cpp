/*
 * Runs the background tick and, on a lost link or a linked till that is not connected, blocks
 * behind a message box until a log-on succeeds.
 */
#include "net/client/ServerWait.h"

#include "core/sync/Sync.h"
#include "data/system/Role.h"
#include "gui/input/Touch.h"
#include "gui/screen/Messages.h"
#include "net/client/ServerLink.h"

namespace {

constexpr Msg Waiting{69, "..Waiting For Server Reply"};
constexpr int RetryMs = 10;

} // namespace

TickResult ClientLink_WaitForServer() {
    const TickResult tick = BackgroundTick();
    if (tick != TickResult::Nothing && tick != TickResult::LinkLost) return tick;
    // LinkLost skips this test, so the wait then begins whatever IsConnected says.
    if (tick == TickResult::Nothing && (!Till_Linked() || Server().IsConnected())) return tick;

    const WaitBox box(Waiting);
    while (!Server().LogOn()) Thread_Sleep(RetryMs);
    Server().Serve();
    Touch_Flush(); // nobody meant what was touched meanwhile
    return TickResult::ServerIsBack;
}
