// For what a loop does now and then.
#pragma once

#include "platform/Thread.h"

class Interval {
public:
    explicit Interval(uint32_t ms) : Length(ms) {}

    bool HasPassed() const { return Elapsed() >= Length; }
    uint32_t Elapsed() const { return Ticks_Now() - Begun; }
    void Restart() { Begun = Ticks_Now(); }
    bool IsDue() { // and begins anew then
        if (!HasPassed()) return false;
        Restart();
        return true;
    }

private:
    uint32_t Length, Begun = Ticks_Now();
};
