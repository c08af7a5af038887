// The till's wall clock: the host's local time, moved by what the program has set. The host's clock stays untouched.
#pragma once

#include <chrono>

using WallTime = std::chrono::local_time<std::chrono::milliseconds>;

WallTime WallClock_Now();
bool WallClock_Set(WallTime);
// One night a year is an hour longer, one shorter.
std::chrono::milliseconds WallClock_Passed(WallTime from, WallTime to);
