// A screen of somebody who has logged in: when his key is taken off the reader, or another one is placed, it ends.
#pragma once

#include "gui/input/OperatorKey.h"
#include "gui/screen/Screen.h"
#include "zones/Screens.h"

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
