#include "shell/BackgroundTick.h"

#include "core/AddressText.h"
#include "gui/draw/Display.h"
#include "gui/screen/Messages.h"
#include "gui/screen/StatusBar.h"
#include "handheld/protocol/Sessions.h"
#include "link/ServerWait.h"
#include "link/protocol/Newcomers.h"
#include "link/protocol/OlderTills.h"
#include "net/client/LogOn.h"
#include "platform/Thread.h"
#include "print/devices/Dispenser.h"
#include "sale/close/DocumentQueue.h"
#include "sale/table/MenuSets.h"
#include "service/backup/CardOwner.h"
#include "shell/ShellMessages.h"
#include "shell/Standby.h"
#include "shell/StatusItems.h"

namespace {

enum StatusCode : uint32_t { WaitingSales = 30, TillsToUpdate };

// What another thread knows of. An empty text: it is over.
template<StatusCode Code> void Show(const Stringx& trouble) {
    static Stringx shown;
    if (trouble == shown) return;
    shown = trouble;
    StatusBar.RemoveMessage(Code);
    if (!trouble.IsEmpty()) StatusBar.AddMessage(Code, trouble);
}

} // namespace

TickResult App_BackgroundTick() {
    Standby_Turn();
    Show<WaitingSales>(TrackQueue_Trouble()); // a closed sale that waits for its printer or its books
    Show<TillsToUpdate>(OlderTills_Text());
    DispenserPlugin_ShowFailures();
    StatusItems_Turn();
    StorageCard_Watch();
    const TickResult link = PosLink_Turn(), handhelds = Handhelds_Turn();
    return link == TickResult::Nothing ? handhelds : link;
}

void App_FollowNews(TickResult news) {
    if (news == TickResult::LinkLost) ClientLink_LogOn();
    MenuSet_FollowClock();
    constexpr uint32_t restMs = 2000; // or the next touch of somebody who is at work would be the answer
    const auto till = Newcomers_Waiting();
    if (!till || Ticks_Now() - App.Touches.LastPostTick() < restMs) return;
    Newcomers_Answer(*till, Confirm(ShellSays::NewTill, {till->Terminal, Ip_Text(till->Address.Ip)}));
}
