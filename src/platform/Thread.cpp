/*
 * Runs work on detached threads that others follow by a handle. The table and the thread share one
 * Running, so either may let go of it first. When the work returns, Run stores the exit code,
 * marks the end and signals the handle. A request to stop is only a flag, which the work must ask
 * for with Thread_ShouldStop.
 */
#include "platform/Thread.h"

#include "platform/HandleTable.h"
#include "platform/Wait.h"

#include <pthread.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <climits>
#include <ctime>
#include <mutex>

namespace {

struct Running {
    std::function<uint32_t()> Work;
    std::atomic<bool> Stop = false, Ended = false;
    std::atomic<uint32_t> ExitCode = 0;
    std::mutex Guard; // of the handle, which may be freed before the thread ends
    int Handle = -1;
};

// Stays null in threads that Thread_New didn't start; for them Thread_ShouldStop is false.
thread_local const Running* Own = nullptr;

using Threads = HandleTable<Running>;

void* Run(void* given) {
    const std::unique_ptr<std::shared_ptr<Running>> argument(static_cast<std::shared_ptr<Running>*>(given));
    Running& thread = **argument;
    Own = &thread;
    thread.ExitCode = thread.Work();
    // What the work holds is let go before anybody learns of the end. ExitCode must be set before
    // Ended, since Thread_Look reads it as soon as Ended is true.
    thread.Work = nullptr;
    thread.Ended = true;
    const std::lock_guard held(thread.Guard);
    if (thread.Handle != -1) Handle_Signal(thread.Handle);
    return nullptr;
}

} // namespace

int Thread_New(std::function<uint32_t()> work, size_t stack) {
    auto thread = std::make_shared<Running>();
    thread->Work = std::move(work);
    const int handle = thread->Handle = Handle_New(WaitKind::ManualEvent, 0);
    if (handle == -1) return -1;
    Threads::Get().Add(handle, thread);

    pthread_attr_t how;
    pthread_attr_init(&how);
    pthread_attr_setdetachstate(&how, PTHREAD_CREATE_DETACHED);
    // The terminal's small stacks were measured for its own libraries.
    if (stack) pthread_attr_setstacksize(&how, std::max<size_t>(stack, 256 * 1024));
    auto argument = std::make_unique<std::shared_ptr<Running>>(thread);
    pthread_t ignored;
    const bool started = pthread_create(&ignored, &how, Run, argument.get()) == 0;
    pthread_attr_destroy(&how);
    if (started) {
        // Run deletes the argument, and may have done so already; this only forgets the pointer.
        argument.release();
        return handle;
    }
    Thread_Free(handle);
    return -1;
}

bool Thread_Free(int handle) {
    const auto thread = Threads::Get().Find(handle);
    if (!thread) return false;
    // Must come before the number is freed, since a new handle may get the same one at once.
    // Setting Handle to -1 under the lock keeps Run from signalling that other handle.
    Threads::Get().Remove(handle);
    const std::lock_guard held(thread->Guard);
    thread->Handle = -1;
    return Handle_Free(handle);
}

ThreadState Thread_Look(int handle, uint32_t& exitCode) {
    const auto thread = Threads::Get().Find(handle);
    if (!thread) return ThreadState::Unknown;
    if (!thread->Ended) return ThreadState::Running;
    exitCode = thread->ExitCode;
    return ThreadState::Ended;
}

bool Thread_AskToStop(int handle) {
    const auto thread = Threads::Get().Find(handle);
    if (thread) thread->Stop = true;
    return thread != nullptr;
}

bool Thread_ShouldStop() { return Own && Own->Stop; }

void Thread_Pause(int ms) {
    if (ms < 0) {
        for (;;) pause();
    }
    // 2500 ms become 2 s and 500'000'000 ns. When a signal interrupts it, nanosleep leaves the
    // remaining time here for the next round.
    timespec left{ms / 1000, ms % 1000 * 1'000'000L};
    while (nanosleep(&left, &left) != 0 && errno == EINTR) {
    }
}

uint32_t Thread_Number() { return static_cast<uint32_t>(gettid()); }

uint32_t Ticks_Now() {
    using namespace std::chrono;
    // From 4'294'967'290 to 4, unsigned subtraction still gives 10.
    return static_cast<uint32_t>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}
