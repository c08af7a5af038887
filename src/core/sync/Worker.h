// A thread that does its work whenever it is woken, and is joined before its object is gone.
#pragma once

#include "core/sync/Sync.h"

#include <functional>

class Worker {
public:
    // Runs step after each Wake, and every so many milliseconds unless that is -1.
    explicit Worker(std::function<void()> step, int everyMs = Forever, uint32_t stack = 0);
    ~Worker(); // waits for the step that runs
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    void Wake();
    bool Stop(int waitMs = 3000); // false: its step still runs
    bool IsRunning() const;

private:
    uint32_t Run();

    const std::function<void()> Step;
    const int EveryMs;
    Handle Woken, Stopped, Thread;
};
