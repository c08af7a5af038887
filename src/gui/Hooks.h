// What the toolkit asks of the folders above it.
#pragma once

#include "core/Hook.h"

inline Hook<void> BackgroundTick; // one step of the shell's background services, once a turn of every loop
inline Hook<void> ServeLink;      // answers other tills while a popup menu is open
