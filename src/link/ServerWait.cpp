#include "link/ServerWait.h"

#include "core/board/Buzzer.h"
#include "core/net/TcpStream.h"
#include "gui/draw/Display.h"
#include "gui/input/Touch.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "gui/screen/News.h"
#include "link/ServerLink.h"
#include "link/protocol/Addresses.h"
#include "platform/Thread.h"

namespace {

std::optional<uint32_t> WaitsSince;
uint32_t LogOnsNeeded = 0;
bool ChangesRole = false; // on a screen that must work without the server
bool IsBehindQuestion = false;
bool IsLoggingOn = false;

bool IsTouchable() { return WaitsSince && Ticks_Now() - *WaitsSince >= ServerWaitTouchableMs; }

bool WasTouched() {
    bool isPressed = false;
    while (App.Touches.HasEvents()) isPressed |= Touch_ReadPoint(true).On != TouchOn::Nothing;
    return isPressed;
}

// What it asks for when the link is lost again must not begin another one: it ends, and is done anew as a whole.
bool LogOnOnce() {
    IsLoggingOn = true;
    const bool isDone = Server().LogOn();
    IsLoggingOn = false;
    return isDone;
}

// Until he has stopped, or the next touch would be lost with the box.
void TellMissedTouch() {
    constexpr Msg again{19, "This touch did not count_please touch again"};
    constexpr uint32_t readMs = 1000;
    const WaitBox box(again);
    Buzzer_BeepLong();
    for (uint32_t since = Ticks_Now(); Ticks_Now() - since < readMs; Pace())
        if (WasTouched()) since = Ticks_Now();
}

} // namespace

ServerWaitBox::ServerWaitBox(const Msg& says) : HasMissedTouch(WasTouched()) { Box.emplace(says); }

ServerWaitBox::~ServerWaitBox() {
    HasMissedTouch |= WasTouched();
    Box.reset();
    if (HasMissedTouch) TellMissedTouch();
}

bool ServerWait_IsUp() { return WaitsSince.has_value(); }
bool ServerWait_IsOver() { return IsTouchable() && (App.Touches.HasEvents() || (ChangesRole && App.Keys.HasEvents())); }

TickResult ClientLink_WaitForServer() {
    const TickResult tick = BackgroundTick();
    if (tick != TickResult::LinkLost) return tick;
    return ClientLink_LogOn() ? TickResult::ServerIsBack : TickResult::Nothing;
}

bool ClientLink_LogOn() {
    if (!Server().IsStarted() || Server().IsConnected()) return Server().IsStarted();
    if (ChangesRole || IsLoggingOn) return false;
    std::optional<ServerWaitBox> box(std::in_place);
    WaitsSince = Ticks_Now();
    bool isTouchable = false;
    while (!Server().IsConnected() && !LogOnOnce()) { // the question for the role may have ended with it
        BackgroundTurn();
        if (!isTouchable && IsTouchable()) {
            box->HasMissedTouch |= WasTouched(); // before anybody was asked
            isTouchable = true;
        }
        if (isTouchable && WasTouched()) {
            box->HasMissedTouch = false;
            box.reset();
            ChangesRole = true;
            ServerWaitTouched();
            ChangesRole = false;
            box.emplace();
        }
        Pace();
    }
    WaitsSince.reset();
    ++LogOnsNeeded;
    Server().Serve();
    return true;
}

bool Server_IsThere() {
    constexpr int longestMs = 200;
    return TcpStream::Connect(PosLink_ServerAddress(), longestMs).IsOpen();
}

// Not in the middle of a closing, which counts on the link as it was.
void ClientLink_LogOnBehindBox() {
    constexpr uint32_t pauseMs = 5000; // without a server an attempt holds the screen for seconds
    static std::optional<uint32_t> tried;
    const bool isAsked = PersonAsked::OnlyThat();
    if (!(OnlyNoticeStands() || isAsked) || WaitsSince || !Server().IsStarted() || Server().IsConnected()) return;
    if (tried && Ticks_Now() - *tried < pauseMs) return;
    if (!isAsked || Server_IsThere()) {
        WaitsSince = Ticks_Now();
        LogOnsNeeded += LogOnOnce();
        WaitsSince.reset();
    }
    tried = Ticks_Now();
    IsBehindQuestion = isAsked && Server().IsConnected();
}

void ClientLink_EndBehindQuestion() {
    if (std::exchange(IsBehindQuestion, false)) Server().Close();
}

uint32_t ClientLink_LogOns() { return LogOnsNeeded; }
