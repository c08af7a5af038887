// The till from its first step to its last.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/keys/KeypadLayout.h"
#include "gui/input/AppWindow.h"
#include "gui/screen/EventRecord.h"
#include "sale/screen/Sale.h"

// What the screens hand to each other while the till runs.
struct Session {
    EventRecord Event;
    TrackRecord Bill{};
    RegEntry Entry{};
    KeypadLayoutRecord KeyPage{}; // the one on the screen
};

// Hooks_Install comes first. Runs until the till is switched off; gives what the launcher gets.
enum class ExitStatus { Done = 0, NoDisplay = 1, NoFlashDisk = 2, RunsAlready = 3, NoBoard = 4 };
ExitStatus Program_Run(const WindowSettings&, Session&);

bool Program_RestartAtOnce(); // from any thread, whatever the screen does
