/*
 * Keeps the wall clock as the host's local time plus an offset in milliseconds, held in memory and
 * in a small file. Setting the clock stores a new offset, reading adds it. An offset set while the
 * host didn't know the time is marked and falls back to 0 at the first use after the host has
 * learnt it.
 */
#include "platform/Clock.h"

#include "platform/Disk.h"

#include <sys/timex.h>

#include <charconv>
#include <ctime>

using namespace std::chrono;

namespace {

constexpr char Folder[] = "\\host", Place[] = "\\host\\clock.txt", Beside[] = "\\host\\clock.txt~";

using Moment = sys_time<milliseconds>;

seconds AheadOfUtc(Moment when) {
    const time_t second = system_clock::to_time_t(when);
    tm local{};
    localtime_r(&second, &local);
    return seconds(local.tm_gmtoff);
}

WallTime HostTime() {
    const auto now = floor<milliseconds>(system_clock::now());
    return WallTime(now.time_since_epoch() + AheadOfUtc(now));
}

// Of the two that an hour in autumn can mean, the last that has come.
Moment MomentOf(WallTime host) {
    // With an offset going from 2 h to 1 h in autumn, 02:30 gives 00:30 and 01:30 UTC, and both
    // agree with their offset. In spring 02:30 is skipped, neither agrees, and the first is taken.
    const Moment asUtc(host.time_since_epoch());
    const seconds before = AheadOfUtc(asUtc - days(1)), after = AheadOfUtc(asUtc + days(1));
    const Moment first = asUtc - before, second = asUtc - after;
    const bool isFirst = AheadOfUtc(first) == before, isSecond = AheadOfUtc(second) == after;
    return isSecond && (!isFirst || second <= system_clock::now()) ? second : first;
}

std::atomic<bool> IsStopgap = false; // the host didn't know the time when the till's was set
constexpr char StopgapMark = '?';

// How many milliseconds the till is ahead of its host.
int64_t Load() {
    char text[24] = {};
    const int file = TheDisk().Open(Place, ReadOnly | ShareAll);
    if (file < 0) return 0;
    TheDisk().Read(file, {reinterpret_cast<uint8_t*>(text), sizeof text - 1}, 0);
    TheDisk().Close(file);
    int64_t ahead = 0;
    IsStopgap = *std::from_chars(text, text + sizeof text, ahead).ptr == StopgapMark;
    return ahead;
}

bool Store(int64_t ahead, bool isStopgap) {
    Disk& disk = TheDisk();
    const std::string text = std::to_string(ahead) + (isStopgap ? std::string(1, StopgapMark) : "");
    disk.MakeFolder(Folder);
    const int file = disk.Open(Beside, WriteOnly | Create | Truncate);
    if (file < 0) return false;
    const int written = disk.Write(file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}, 0);
    const bool good = written == static_cast<int>(text.size()) && disk.Flush(file) >= 0;
    // Close stands first so that it runs even after a failed write. The rename comes after the
    // flush, so a power loss leaves the old number or the new one, not half of it.
    return disk.Close(file) >= 0 && good && disk.Rename(Beside, Place) >= 0 && disk.FlushFolder(Folder) >= 0;
}

std::atomic<int64_t>& Ahead() {
    static std::atomic<int64_t> ahead = Load();
    return ahead;
}

milliseconds AheadNow() {
    // This must come before IsStopgap is looked at, since the first call loads both from the file.
    std::atomic<int64_t>& ahead = Ahead();
    // The exchange lets just one of several threads reset the offset.
    if (IsStopgap && HostKnowsTime() && IsStopgap.exchange(false)) Store(ahead = 0, false);
    return milliseconds(ahead);
}

} // namespace

bool Kernel_WasToldTime() {
    timex asked{};
    return adjtimex(&asked) != TIME_ERROR;
}

WallTime WallClock_Now() {
    const milliseconds ahead = AheadNow();
    return HostTime() + ahead;
}

bool WallClock_Set(WallTime now) {
    const bool isStopgap = !HostKnowsTime();
    const int64_t ahead = (now - HostTime()).count();
    // Stored first: if that fails, the running clock keeps its old offset.
    if (!Store(ahead, isStopgap)) return false;
    Ahead() = ahead;
    IsStopgap = isStopgap;
    return true;
}

milliseconds WallClock_Passed(WallTime from, WallTime to) {
    const milliseconds ahead = AheadNow();
    return MomentOf(to - ahead) - MomentOf(from - ahead);
}
