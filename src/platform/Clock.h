// The till's wall clock: the host's local time, moved by what the program has set. The host's clock stays untouched.
#pragma once

#include <chrono>

using WallTime = std::chrono::local_time<std::chrono::milliseconds>;

WallTime WallClock_Now();
bool WallClock_Set(WallTime);
