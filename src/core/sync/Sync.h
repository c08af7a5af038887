// Events, semaphores, threads and waits under the names that the whole program uses.
// A handle is a Linux file descriptor, so sockets and serial ports can be waited for beside events. -1 is no handle.
// What only locks is a Lock; it never stands in a list of things to wait for.
#pragma once

#include <cstdint>
#include <mutex>
#include <span>

using Lock = std::mutex;
using Held = std::lock_guard<Lock>; // what must run under a lock takes a const Held& as proof

using Handle = int;
constexpr Handle NoHandle = -1;
constexpr int Forever = -1;

enum WaitCode : int { WaitTimedOut = 104, WaitFailed = 106 };

Handle Event_Create(bool set, bool manualReset);
bool Event_Set(Handle);
bool Event_Reset(Handle);
Handle Semaphore_Create(int count, int most);
bool Semaphore_Release(Handle, int count = 1);
bool Handle_Close(Handle);
int Handle_CloseSlot(Handle& slot); // closes and forgets

// The index of the signalled handle (0 when all were asked for), or -1 with the reason in code.
int Wait_Objects(std::span<const Handle>, bool all, int ms, int* code = nullptr);
int Wait_Sequential(std::span<const Handle>, bool all, int ms, int* code = nullptr);

using ThreadProc = uint32_t (*)(void*);
Handle Thread_Start(ThreadProc, void* argument, uint32_t stack = 0);
bool Thread_CloseHandle(Handle); // the thread runs on
bool Thread_Terminate(Handle);   // asks it to stop; false: it still runs after three seconds
bool Thread_ShouldStop();        // a thread's loop asks this
bool Thread_Sleep(int ms);
bool Thread_WaitExit(Handle, uint32_t* exitCode = nullptr);
bool Thread_WaitAll(std::span<const Handle>, int ms);
