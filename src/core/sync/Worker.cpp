#include "core/sync/Worker.h"

#include "core/ErrorLog.h"

Worker::Worker(std::function<void()> step, int everyMs, uint32_t stack)
    : Step(std::move(step)), EveryMs(everyMs), Woken(Event_Create(false, false)), Stopped(Event_Create(false, true)),
      Thread(Thread_Start([](void* self) { return static_cast<Worker*>(self)->Run(); }, this, stack)) {}

Worker::~Worker() {
    // Its step uses this object and what its owner lent it, so there is nothing to do but to wait.
    if (Thread != NoHandle) {
        Event_Set(Stopped);
        Thread_WaitExit(Thread);
    }
    Handle_CloseSlot(Thread);
    Handle_CloseSlot(Stopped);
    Handle_CloseSlot(Woken);
}

void Worker::Wake() { Event_Set(Woken); }

bool Worker::Stop(int waitMs) {
    if (Thread == NoHandle) return true;
    Event_Set(Stopped);
    return Thread_WaitAll({&Thread, 1}, waitMs);
}

bool Worker::IsRunning() const { return Thread != NoHandle && Wait_Objects({&Thread, 1}, false, 0) == -1; }

uint32_t Worker::Run() {
    const Handle signals[] = {Stopped, Woken};
    for (;;) {
        int reason = 0;
        const int signal = Wait_Objects(signals, false, EveryMs, &reason);
        if (signal == 0 || (signal == -1 && reason != WaitTimedOut)) return 0;
        Step();
    }
}
