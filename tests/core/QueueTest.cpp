/*
 * Checks the containers through which threads hand things over: a plain queue, one that also
 * filters and drops repeats, and a locked list with a cursor. A queue's handle is signalled while
 * messages wait, so a taker waits on it and then calls Get until that fails. One test runs five
 * threads on a shared queue; the others stay on one thread, so the order of their calls is fixed.
 */
#include "core/sync/LockedList.h"
#include "core/sync/MessageQueue.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace {

struct Message {
    int A, B, C;
    bool operator==(const Message&) const = default;
};

std::vector<int> Taken(CEventQueue<Message>& queue) {
    std::vector<int> all;
    for (Message message; queue.Get(message);) all.push_back(message.A);
    return all;
}

// A wait of 0 only looks, but it does use up the signal of an event that resets itself.
bool IsSignalled(int handle) { return Wait_Objects({&handle, 1}, false, 0) == 0; }

} // namespace

TEST(MessageQueue, SignalsWhileMessagesWait) {
    MessageQueue<int> queue;
    int message = 5;
    EXPECT_FALSE(queue.Get(message));
    // A failed Get clears what it was given.
    EXPECT_EQ(message, 0);
    queue.Post(1);
    queue.Post(2);
    EXPECT_TRUE(IsSignalled(queue.Handle()));
    queue.Get(message);
    EXPECT_TRUE(IsSignalled(queue.Handle()));
    // With true the queue is emptied as it answers, so the next call finds nothing.
    EXPECT_TRUE(queue.HasEvents(true));
    EXPECT_FALSE(queue.HasEvents());
    EXPECT_FALSE(IsSignalled(queue.Handle()));
}

// Nothing is lost or taken twice between threads, and all of it is seen whole.
TEST(MessageQueue, HandsOverBetweenThreads) {
    struct Shared {
        MessageQueue<std::vector<int>> Queue;
        std::atomic<int> Left = 3000;
        std::atomic<int64_t> Sum = 0;
    } shared;
    const auto take = [](void* given) -> uint32_t {
        auto& from = *static_cast<Shared*>(given);
        const int ready = from.Queue.Handle();
        while (from.Left > 0) {
            // The wait must time out: the other taker may have got the last message, and then no
            // further signal comes.
            Wait_Objects({&ready, 1}, false, 20);
            for (std::vector<int> message; from.Queue.Get(message); from.Left--)
                from.Sum += message.at(0) + message.at(1);
        }
        return 0;
    };
    const auto post = [](void* given) -> uint32_t {
        for (int i = 0; i < 1000; i++) static_cast<Shared*>(given)->Queue.Post({i, 1});
        return 0;
    };
    std::vector<Handle> threads;
    for (const ThreadProc proc :
         {ThreadProc(take), ThreadProc(take), ThreadProc(post), ThreadProc(post), ThreadProc(post)})
        threads.push_back(Thread_Start(proc, &shared));
    EXPECT_TRUE(Thread_WaitAll(threads, 60'000));
    for (const Handle thread : threads) Thread_CloseHandle(thread);
    // Each poster sends 0 to 999, which add up to 499500, and a thousand ones.
    EXPECT_EQ(shared.Sum, 3 * (999 * 1000 / 2 + 1000));
}

TEST(EventQueue, DropsRepeatsOfTheNewestOnly) {
    CEventQueue<Message> queue;
    for (const int a : {1, 1, 2, 1}) queue.Post({a, 0, 0});
    EXPECT_EQ(Taken(queue), (std::vector{1, 2, 1}));
    queue.Post({1, 0, 0});
    EXPECT_TRUE(queue.HasEvents(true));
    queue.Post({1, 0, 0}); // the one before is no longer there
    EXPECT_EQ(Taken(queue), std::vector{1});
}

TEST(EventQueue, FilterAndHandlerComeFirst) {
    CEventQueue<Message> queue;
    queue.SetFilter([](const Message& message) { return message.C != 7; });
    // Post returns true for a message that is filtered out as well.
    EXPECT_TRUE(queue.Post({1, 0, 7}));
    std::vector<int> direct;
    const int done = Event_Create(false, false);
    queue.SetDirectHandler([&](const Message& message) { direct.push_back(message.A); }, done);
    queue.Post({2, 0, 7});
    EXPECT_FALSE(IsSignalled(done));
    queue.Post({3, 0, 0});
    // The handler serves one message; the next goes to the queue.
    queue.Post({4, 0, 0});
    EXPECT_TRUE(IsSignalled(done));
    EXPECT_EQ(direct, std::vector{3});
    EXPECT_EQ(Taken(queue), std::vector{4});
    Handle_Close(done);
}

TEST(LockedList, CursorStaysOnItsRecord) {
    using List = CLockedList<int>;
    List list;
    EXPECT_FALSE(list.Take(List::Place::Front));
    list.Insert(List::Place::Back, 2);
    EXPECT_EQ(*list.CurrentKey(), 2);
    list.Insert(List::Place::Front, 1);
    list.Insert(List::Place::Back, 4);
    const int* two = list.CurrentKey();
    EXPECT_TRUE(list.Next());
    // The 3 goes in before the cursor's record, and the cursor stays on 4.
    list.Insert(List::Place::Cursor, 3);
    EXPECT_EQ(*list.CurrentKey(), 4);

    EXPECT_TRUE(list.FindKey(two));
    int taken = 0;
    EXPECT_TRUE(list.Take(List::Place::Cursor, &taken));
    EXPECT_EQ(taken, 2);
    // Taking at the cursor moves it to the record behind.
    EXPECT_EQ(*list.CurrentKey(), 3);
    EXPECT_FALSE(list.FindKey(two));
    // A failed search leaves the cursor on the first record.
    EXPECT_EQ(*list.CurrentKey(), 1);

    while (list.Next()) {
    }
    EXPECT_EQ(list.CurrentKey(), nullptr);
    EXPECT_FALSE(list.Take(List::Place::Cursor));
    list.Insert(List::Place::Back, 5);
    // A cursor past the end lands on the record that is added there.
    EXPECT_EQ(*list.CurrentKey(), 5);
    list.Clear();
    EXPECT_TRUE(list.IsEmpty());
}
