/*
 * Checks waiting on handles and the threads that rely on it. Events, semaphores and sockets go
 * into one Wait_Objects call, which returns the index of a ready one, or -1 with a code that tells
 * a timeout from a failure. ErrorLog keeps the last error of each thread, so it is read on the
 * thread whose call failed. Threads end by returning and are waited for before the data they share
 * goes away.
 */
#include "core/ErrorLog.h"
#include "core/sync/Worker.h"

#include <gtest/gtest.h>

#include <sys/socket.h>
#include <unistd.h>

TEST(Wait, EachKindOfHandleIsTakenAsItShould) {
    // The first argument is the starting state; the second makes the event stay set until it is
    // reset.
    const Handle automatic = Event_Create(true, false), manual = Event_Create(false, true);
    const Handle semaphore = Semaphore_Create(1, 2);
    int code = 0;
    const Handle all[] = {automatic, manual, semaphore};
    EXPECT_EQ(Wait_Objects(all, false, 0), 0);
    // The wait before used up the automatic event, and this one takes the semaphore's only count.
    EXPECT_EQ(Wait_Objects(all, false, 0), 2);
    EXPECT_EQ(Wait_Objects(all, false, 0, &code), -1);
    EXPECT_EQ(code, WaitTimedOut);

    Event_Set(automatic);
    Event_Set(automatic); // two sets before a wait are one signal
    Event_Set(manual);
    // With several ready, the lowest index wins.
    EXPECT_EQ(Wait_Objects(all, false, 0), 0);
    EXPECT_EQ(Wait_Objects(all, false, 0), 1);
    EXPECT_EQ(Wait_Objects(all, false, 0), 1);
    EXPECT_EQ(Wait_Objects({&manual, 1}, true, 0), 0);
    Event_Reset(manual);
    EXPECT_TRUE(Semaphore_Release(semaphore, 2));
    // The count stands at its maximum of 2, so one more is refused.
    EXPECT_FALSE(Semaphore_Release(semaphore));
    EXPECT_EQ(ErrorLog().LastCode(), Error::SemaphoreRelease);
    EXPECT_EQ(Wait_Objects(all, false, 0), 2);
    for (const Handle handle : all) EXPECT_TRUE(Handle_Close(handle));
}

TEST(Wait, BadArgumentsAreToldApart) {
    Handle none = NoHandle;
    EXPECT_FALSE(Event_Set(NoHandle));
    EXPECT_EQ(ErrorLog().LastCode(), Error::NoHandle);
    EXPECT_EQ(Handle_CloseSlot(none), -1);
    EXPECT_FALSE(Thread_Sleep(-2));
    EXPECT_EQ(ErrorLog().LastCode(), Error::BadArgument);

    int code = 0;
    EXPECT_EQ(Wait_Objects({}, false, 0, &code), -1);
    EXPECT_EQ(ErrorLog().LastCode(), Error::NoHandle);
    const std::vector<Handle> many(65, NoHandle);
    EXPECT_EQ(Wait_Objects(many, false, 0, &code), -1);
    EXPECT_EQ(ErrorLog().LastCode(), Error::TooManyHandles);
    EXPECT_EQ(code, 0);
    EXPECT_EQ(Wait_Objects({&none, 1}, false, Forever, &code), -1); // would wait for ever
    EXPECT_EQ(code, WaitFailed);
    code = 0;
    EXPECT_EQ(Wait_Sequential(std::span(many).first(0), true, Forever, &code), -1);
    EXPECT_EQ(code, WaitFailed);

    Handle event = Event_Create(true, true);
    // Handle_CloseSlot overwrites its variable, so the old value is kept here to wait on.
    const Handle closed = event;
    EXPECT_EQ(Handle_CloseSlot(event), 1);
    EXPECT_EQ(event, NoHandle);
    EXPECT_EQ(Wait_Objects({&closed, 1}, false, Forever, &code), -1);
}

TEST(Wait, SocketsStandBesideEvents) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    const Handle event = Event_Create(false, false);
    const Handle all[] = {event, ends[0]};
    // The byte is written first, or the endless waits below would never return.
    ASSERT_EQ(write(ends[1], "x", 1), 1);
    EXPECT_EQ(Wait_Objects(all, false, Forever), 1);
    EXPECT_EQ(Wait_Objects(all, false, Forever), 1); // what arrived is still there
    for (const Handle handle : {event, ends[0], ends[1]}) Handle_Close(handle);
}

// What one thread wrote before a signal is read by the one that waited, and no signal is lost or taken twice.
TEST(Wait, SignalsHandOverBetweenThreads) {
    struct Shared {
        // Ready stays set, so one Event_Set lets all four threads go.
        Handle Work = Semaphore_Create(0, 1'000'000), Ready = Event_Create(false, true);
        // Plain isn't atomic: the event must make its new value visible to the takers.
        int Plain = 0;
        std::atomic<int> Taken = 0;
    } shared;
    const auto take = [](void* given) -> uint32_t {
        auto& from = *static_cast<Shared*>(given);
        Wait_Objects({&from.Ready, 1}, false, Forever);
        uint32_t mine = 0;
        // Each pass draws a number, and only the first 20000 go on to wait. So there are as many
        // waits as releases, and no thread hangs at the end.
        while (from.Taken.fetch_add(1) < 20'000) {
            Wait_Objects({&from.Work, 1}, false, Forever);
            mine++;
        }
        // A thread that read an old Plain returns 0, and the sum falls short.
        return from.Plain == 42 ? mine : 0;
    };
    std::vector<Handle> threads;
    for (int i = 0; i < 4; i++) threads.push_back(Thread_Start(take, &shared, 4096));
    shared.Plain = 42;
    Event_Set(shared.Ready);
    for (int i = 0; i < 20'000; i++) ASSERT_TRUE(Semaphore_Release(shared.Work));

    uint32_t all = 0;
    for (const Handle thread : threads) {
        uint32_t taken = 0;
        EXPECT_TRUE(Thread_WaitExit(thread, &taken));
        all += taken;
        Thread_CloseHandle(thread);
    }
    EXPECT_EQ(all, 20'000u);
    EXPECT_EQ(Wait_Objects({&shared.Work, 1}, false, 0), -1);
    Handle_Close(shared.Work);
    Handle_Close(shared.Ready);
}

TEST(Thread, EndsWhenItIsAsked) {
    const auto loop = [](void*) -> uint32_t {
        while (!Thread_ShouldStop()) Thread_Sleep(1);
        return 7;
    };
    const Handle thread = Thread_Start(loop, nullptr);
    uint32_t code = 0;
    // This only asks the thread to end: the code 7 below comes from the loop's own return.
    EXPECT_TRUE(Thread_Terminate(thread));
    EXPECT_TRUE(Thread_WaitExit(thread, &code));
    EXPECT_EQ(code, 7u);
    EXPECT_TRUE(Handle_Close(thread));
    EXPECT_FALSE(Thread_WaitExit(thread));
    EXPECT_EQ(ErrorLog().LastCode(), Error::ThreadExitCode);
}

TEST(Thread, ErrorsOfOthersDoNotMix) {
    ErrorLog().Report(Error::NothingFound);
    const Handle thread = Thread_Start(
        [](void*) -> uint32_t {
            ErrorLog().Report(Error::AccessDenied);
            return 0;
        },
        nullptr);
    // The other thread has reported by the time this returns, so the check below would see its
    // error if the two shared one.
    Thread_WaitExit(thread);
    Thread_CloseHandle(thread);
    EXPECT_EQ(ErrorLog().LastCode(), Error::NothingFound);
}

TEST(Worker, RunsOnceForEachWakeAndStops) {
    const Handle ran = Semaphore_Create(0, 100);
    int steps = 0;
    {
        Worker worker([&] {
            // steps isn't atomic; it is read again only after the worker has stopped.
            steps++;
            Semaphore_Release(ran);
        });
        for (int i = 0; i < 10; i++) {
            worker.Wake();
            // Each run is waited for before the next wake, so wakes can't merge and change the
            // count.
            ASSERT_EQ(Wait_Objects({&ran, 1}, false, 10'000), 0);
        }
        EXPECT_TRUE(worker.IsRunning());
        EXPECT_TRUE(worker.Stop());
        EXPECT_FALSE(worker.IsRunning());
    }
    EXPECT_EQ(steps, 10);
    // The worker releases this semaphore, so it must be gone before the handle is closed.
    Handle_Close(ran);
}
