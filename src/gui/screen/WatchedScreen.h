// A screen of somebody who has logged in: when his key is taken off the reader, or another one is placed, it ends.
#pragma once

#include "gui/input/OperatorKey.h"
#include "gui/screen/Screen.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

// A page over the sale gives way to it as if somebody touched Back: the sale signs him off, whose key was taken.
inline void Screen_FollowKey(EventRecord& event) {
    if (event.Running && event.Code == EventCode::None && !OperatorKey_Check())
        Screen_Post(event, SameScreen, ZoneCode::Back, 0, 0, 0);
}

class WatchedScreen : public Screen {
protected:
    virtual void LogOff(EventRecord& event) {
        OperatorKey_Reset();
        Screen_GoTo(event, Screens::Start);
    }

    void Turn(EventRecord& event) override {
        if (event.Running && OperatorKey_Poll() == KeyChange::Changed) LogOff(event);
    }
    bool TakesKeys() const override { return true; } // else the next keyboard would find them
};
