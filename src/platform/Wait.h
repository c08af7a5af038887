// Things to wait for. Each is a file descriptor, so that sockets and serial ports stand beside events in one wait.
// -1 is no handle.
#pragma once

#include <span>

enum class WaitKind { AutoEvent, ManualEvent, Semaphore };

// A semaphore begins with count and never holds more than most; an event is set when count isn't 0.
int Handle_New(WaitKind kind, int count, int most = 1);
bool Handle_Signal(int handle, int count = 1); // false: no such handle, or the semaphore is full
bool Handle_Clear(int handle);
bool Handle_Free(int handle); // any descriptor

// The index of the first one that is signalled. Events that reset themselves and semaphores are taken by it.
enum WaitResult { TimedOut = -1, Failed = -2 };
int Handle_Wait(std::span<const int> handles, int ms); // ms -1: for ever
