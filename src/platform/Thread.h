// Threads that end by themselves: they are asked to stop, never killed, since one may hold a lock or write a file.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

// Gives a handle that is signalled when the thread has ended, or -1. Stack 0: the usual size.
int Thread_New(std::function<uint32_t()> work, size_t stack);
bool Thread_Free(int thread); // forgets the handle; the thread runs on

enum class ThreadState { Unknown, Running, Ended };
ThreadState Thread_Look(int thread, uint32_t& exitCode);

bool Thread_AskToStop(int thread);
bool Thread_ShouldStop();  // whether the thread that calls this was asked to
void Thread_Pause(int ms); // -1: for ever
uint32_t Thread_Number();  // of the thread that calls this

uint32_t Ticks_Now(); // milliseconds; it runs over after 49 days, so only differences count
