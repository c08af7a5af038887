// The till's wall clock: the host's local time, moved by what the program has set. The host's clock stays untouched.
#pragma once

#include <chrono>

using WallTime = std::chrono::local_time<std::chrono::milliseconds>;

// What is set while the host has lost the time, with an empty battery and no network, holds until somebody tells it: it
// would be wrong by as much again.
WallTime WallClock_Now();
bool WallClock_Set(WallTime);
// One night a year is an hour longer, one shorter.
std::chrono::milliseconds WallClock_Passed(WallTime from, WallTime to);

bool Kernel_WasToldTime(); // by a time server
inline bool (*HostKnowsTime)() = Kernel_WasToldTime;
