// What the toolkit asks of the folders above it.
#pragma once

#include "core/Hook.h"

#include <cstdint>

// What a step of the background services has changed
enum class TickResult : uint16_t {
    Nothing = 0,
    ServerIsBack = 1, // after somebody has waited for it
    LinkLost = 2,     // the till must log on to its server again
    BillsChanged = 3, // by another till: keys and lists are to be drawn anew
    HandheldServed = 84,
    BillsErased = 262 // all of one kind
};

inline Hook<TickResult> BackgroundTick; // one step, once a turn of every loop
inline Hook<void> ServeLink;            // answers other tills while a popup menu is open
