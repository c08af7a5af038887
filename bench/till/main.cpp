// The till without a window. It ends as soon as its first screen can be touched, and says when that was (in seconds of
// the steady clock) and how many megabytes it takes once its pictures are loaded.
#include "gui/Hooks.h"
#include "gui/draw/ImageCache.h"
#include "shell/Hooks.h"
#include "shell/Program.h"

#include <chrono>
#include <fstream>

static double MegabytesInUse() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmRSS:")) return std::stod(line.substr(6)) / 1024;
    return 0;
}

static Session TheSession;

static TickResult UntilItCanBeTouched() {
    if (TheSession.Event.CurScreen == 0) return TickResult::Nothing; // boxes of the start turn, too
    const std::chrono::duration<double> now = std::chrono::steady_clock::now().time_since_epoch();
    BitmapCache_WaitLoader(1);
    printf("%.6f %.1f\n", now.count(), MegabytesInUse());
    fflush(stdout);
    _exit(0);
}

int main() {
    Hooks_Install();
    BackgroundTick.Call = UntilItCanBeTouched;
    return static_cast<int>(Program_Run({.Visible = false}, TheSession));
}
