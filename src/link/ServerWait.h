// Screens that can do nothing without the server call this first. A till that needs none goes on at once.
#pragma once

#include "gui/Hooks.h"
#include "gui/screen/Messages.h"

#include <optional>

// What is touched while it stands doesn't count, and whoever did it is told so when it goes.
class ServerWaitBox {
public:
    static constexpr Msg Waits{69, "..Waiting For Server Reply"};

    explicit ServerWaitBox(const Msg& = Waits);
    ~ServerWaitBox();

    bool HasMissedTouch;

private:
    std::optional<WaitBox> Box;
};

inline Hook<void> ServerWaitTouched; // a touch on the box after some seconds: a wrong role would keep it for ever
inline uint32_t ServerWaitTouchableMs = 30'000; // whoever is only impatient is not asked for his key

bool ServerWait_IsUp();   // a log-on needs no box of its own
bool ServerWait_IsOver(); // somebody wants to do something else: a server may take the connection and never answer

bool Server_IsThere();                 // at a glance: keys are typed meanwhile
TickResult ClientLink_WaitForServer(); // Nothing, ServerIsBack, or what else a step of the background services says
bool ClientLink_LogOn();               // the wait alone, if the link is down. False: this till has no link
void ClientLink_LogOnBehindBox();      // one attempt at times: a handheld can't wait until somebody has touched it
void ClientLink_EndBehindQuestion();   // who answers goes on with what he knew: for him the link is still lost
uint32_t ClientLink_LogOns();          // that were needed so far: whether an answer can have been lost meanwhile
