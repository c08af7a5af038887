// Messages from some threads to others, first in, first out. Wait for Handle(), then Get until there are none.
#pragma once

#include "core/sync/Sync.h"
#include "platform/Thread.h"

#include <functional>
#include <list>
#include <utility>

template<class M> class MessageQueue {
public:
    MessageQueue() : Ready(Event_Create(false, false)) {}
    ~MessageQueue() { Handle_CloseSlot(Ready); }
    MessageQueue(const MessageQueue&) = delete;
    MessageQueue& operator=(const MessageQueue&) = delete;

    bool Post(const M& message) {
        const Held held(Guard);
        return Put(message);
    }
    bool Get(M& message) { // an empty message when there is none
        const Held held(Guard);
        return Take(message);
    }
    bool HasEvents(bool clear = false) {
        const Held held(Guard);
        const bool has = !Items.empty();
        if (clear) Empty();
        return has;
    }
    void Clear() {
        const Held held(Guard);
        Empty();
    }
    int Handle() const { return Ready; } // one wait takes the signal; it comes back while messages are left

protected:
    bool Put(const M& message) {
        Items.push_back(message);
        Event_Set(Ready);
        return true;
    }
    bool Take(M& message) {
        const bool has = !Items.empty();
        message = has ? Items.front() : M();
        if (has) Items.pop_front();
        if (!Items.empty()) Event_Set(Ready);
        return has;
    }
    void Empty() {
        Items.clear();
        Event_Reset(Ready);
    }

    Lock Guard;
    std::list<M> Items;

private:
    int Ready;
};

// For input: a message like the newest one that still waits is dropped. Filter and handler run on the thread that
// posts and must not touch the queue.
template<class M> class CEventQueue : public MessageQueue<M> {
public:
    using Filter = std::function<bool(const M&)>;
    using Handler = std::function<void(const M&)>;

    bool Post(const M& message) {
        const Held held(this->Guard);
        if (Accepts && !Accepts(message)) return true;
        if (!this->Items.empty() && this->Items.back() == message) return true;
        LastPost = Ticks_Now();
        if (!Direct) return this->Put(message);
        std::exchange(Direct, nullptr)(message);
        if (DirectDone != NoHandle) Event_Set(DirectDone);
        return true;
    }
    void SetFilter(Filter accepts) {
        const Held held(this->Guard);
        Accepts = std::move(accepts);
    }
    // The next message goes there in place of the queue.
    void SetDirectHandler(Handler handler, int done = NoHandle) {
        const Held held(this->Guard);
        Direct = std::move(handler);
        DirectDone = done;
    }
    uint32_t LastPostTick() {
        const Held held(this->Guard);
        return LastPost;
    }

private:
    Filter Accepts;
    Handler Direct;
    int DirectDone = NoHandle;
    uint32_t LastPost = Ticks_Now();
};
