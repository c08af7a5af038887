/*
 * Builds events and semaphores on eventfd, so that one poll can wait for them together with other
 * descriptors. Count follows the eventfd's counter, and both change under the entry's Guard.
 * Handle_Wait polls first and takes the signal afterwards; if another thread took it in between,
 * it waits again for the time that is left.
 */
#include "platform/Wait.h"

#include "platform/HandleTable.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <vector>

namespace {

struct Waitable {
    WaitKind Kind;
    int Most;
    std::mutex Guard; // also puts what was written before a signal in front of what is read after the wait
    int Count = 0;
    bool Closed = false; // its number may belong to something else by now
};

// Which descriptors are ours. All others are only looked at.
using Waitables = HandleTable<Waitable>;

// Takes a signal that goes to one waiter only. False: another thread was faster.
bool Take(int handle) {
    const auto one = Waitables::Get().Find(handle);
    // A descriptor that isn't ours is ready when poll says so; nothing is read from it.
    if (!one) return true;
    const std::lock_guard held(one->Guard);
    if (one->Closed) return false;
    if (one->Kind == WaitKind::ManualEvent) return true;
    uint64_t taken;
    // Doesn't block: it fails when another thread has emptied the counter since the poll.
    // EFD_SEMAPHORE makes a semaphore's read take just 1.
    if (read(handle, &taken, sizeof taken) != sizeof taken) return false;
    one->Count--;
    return true;
}

int MsUntil(std::chrono::steady_clock::time_point end) {
    using namespace std::chrono;
    // Rounded up: with 0.3 ms left, a 0 would make poll return at once, over and over.
    return static_cast<int>(std::max<int64_t>(0, ceil<milliseconds>(end - steady_clock::now()).count()));
}

} // namespace

int Handle_New(WaitKind kind, int count, int most) {
    const bool isSemaphore = kind == WaitKind::Semaphore;
    if (count < 0 || most < 1 || (isSemaphore && count > most)) return -1;
    const int handle =
        eventfd(static_cast<unsigned>(count), EFD_NONBLOCK | EFD_CLOEXEC | (isSemaphore ? EFD_SEMAPHORE : 0));
    if (handle == -1) return -1;
    auto one = std::make_shared<Waitable>();
    one->Kind = kind;
    one->Most = most;
    one->Count = count;
    Waitables::Get().Add(handle, std::move(one));
    return handle;
}

bool Handle_Signal(int handle, int count) {
    const auto one = Waitables::Get().Find(handle);
    if (!one || count < 1) return false;
    const std::lock_guard held(one->Guard);
    if (one->Closed) return false;
    if (one->Kind != WaitKind::Semaphore) {
        // Signalling an event again before somebody takes it changes nothing.
        if (one->Count) return true;
        count = 1;
    }
    // As a subtraction this can't overflow. With Most 5 and Count 3, 2 more are added, but 3 are
    // refused whole.
    if (count > one->Most - one->Count) return false;
    const uint64_t added = static_cast<uint64_t>(count);
    if (write(handle, &added, sizeof added) != sizeof added) return false;
    one->Count += count;
    return true;
}

bool Handle_Clear(int handle) {
    const auto one = Waitables::Get().Find(handle);
    if (!one) return false;
    const std::lock_guard held(one->Guard);
    if (one->Closed) return false;
    uint64_t taken;
    while (read(handle, &taken, sizeof taken) == sizeof taken) {
    }
    one->Count = 0;
    return true;
}

bool Handle_Free(int handle) {
    const auto one = Waitables::Get().Find(handle);
    if (!one) return close(handle) == 0;
    const std::lock_guard held(one->Guard);
    if (one->Closed) return false;
    one->Closed = true;
    // Must come before close: after it a new handle may have this number, and its entry would be
    // removed instead. Guard is held throughout, so no other thread reads or writes the number
    // meanwhile.
    Waitables::Get().Remove(handle);
    return close(handle) == 0;
}

// Gives the index of the first handle that is ready, in the order of the list. A list that is
// empty or holds only negative numbers gives Failed.
int Handle_Wait(std::span<const int> handles, int ms) {
    std::vector<pollfd> waiting;
    for (const int handle : handles) waiting.push_back({handle, POLLIN, 0});
    // poll passes over -1, and would wait for nothing.
    if (std::ranges::all_of(handles, [](int handle) { return handle < 0; })) return Failed;

    // Fixed once, so that interrupted polls and signals taken by others don't lengthen the wait.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(std::max(ms, 0));
    for (int left = ms;; left = ms < 0 ? -1 : MsUntil(end)) {
        const int ready = poll(waiting.data(), waiting.size(), left);
        if (ready < 0 && errno != EINTR) return Failed;
        for (size_t i = 0; ready > 0 && i < waiting.size(); i++) {
            if (waiting[i].revents & POLLNVAL) return Failed;
            if (waiting[i].revents && Take(waiting[i].fd)) return static_cast<int>(i);
        }
        if (ready == 0 && (ms == 0 || (ms > 0 && MsUntil(end) == 0))) return TimedOut;
    }
}
