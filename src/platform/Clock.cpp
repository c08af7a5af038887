#include "platform/Clock.h"

#include <ctime>

using namespace std::chrono;

namespace {

std::atomic<int64_t> Moved = 0; // milliseconds that the till is ahead of its host

WallTime HostTime() {
    const auto now = floor<milliseconds>(system_clock::now());
    const time_t second = system_clock::to_time_t(floor<seconds>(now));
    tm local{};
    localtime_r(&second, &local);
    return WallTime(now.time_since_epoch() + seconds(local.tm_gmtoff));
}

} // namespace

WallTime WallClock_Now() { return HostTime() + milliseconds(Moved); }

bool WallClock_Set(WallTime now) {
    Moved = (now - HostTime()).count();
    return true;
}
