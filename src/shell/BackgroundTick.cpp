#include "shell/BackgroundTick.h"

#include "core/AddressText.h"
#include "gui/screen/Messages.h"
#include "gui/screen/StatusBar.h"
#include "handheld/protocol/Sessions.h"
#include "link/ServerWait.h"
#include "link/protocol/Newcomers.h"
#include "net/client/LogOn.h"
#include "print/devices/Dispenser.h"
#include "sale/close/DocumentQueue.h"
#include "service/backup/CardOwner.h"
#include "shell/ShellMessages.h"
#include "shell/Standby.h"
#include "shell/StatusItems.h"

namespace {

// A closed sale that waits for its printer or its books must not be forgotten.
void ShowWaitingSales() {
    constexpr uint32_t message = 30;
    static Stringx shown;
    const Stringx trouble = TrackQueue_Trouble();
    if (trouble == shown) return;
    shown = trouble;
    StatusBar.RemoveMessage(message);
    if (!trouble.IsEmpty()) StatusBar.AddMessage(message, trouble);
}

} // namespace

TickResult App_BackgroundTick() {
    Standby_Turn();
    ShowWaitingSales();
    DispenserPlugin_ShowFailures();
    StatusItems_Turn();
    StorageCard_Watch();
    const TickResult link = PosLink_Turn(), handhelds = Handhelds_Turn();
    return link == TickResult::Nothing ? handhelds : link;
}

void App_FollowNews(TickResult news) {
    if (news == TickResult::LinkLost) ClientLink_LogOn();
    const auto till = Newcomers_Waiting();
    if (!till) return;
    Newcomers_Answer(*till, Confirm(ShellSays::NewTill, {till->Terminal, Ip_Text(till->Address.Ip)}));
}
