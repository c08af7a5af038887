// A time within which a device must have answered, in however many steps.
#pragma once

#include "core/sync/Sync.h"

#include <algorithm>
#include <chrono>

class Deadline {
public:
    explicit Deadline(int ms) : End(Clock::now() + std::chrono::milliseconds(ms)) {}

    int Left() const {
        return static_cast<int>(
            std::max<int64_t>(0, std::chrono::ceil<std::chrono::milliseconds>(End - Clock::now()).count()));
    }
    bool IsOver() const { return Left() == 0; }
    bool WaitFor(Handle handle) const { return handle != NoHandle && Wait_Objects({&handle, 1}, false, Left()) == 0; }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point End;
};
