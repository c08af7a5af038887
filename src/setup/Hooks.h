// What the programming screens ask of the shell.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"

inline Hook<void> ApplySettings;                          // all that follows from them is made anew
inline Hook<void, uint8_t> StatusItemsChosen;             // shows them at once
inline Hook<void> HandheldLinksChanged;                   // more or fewer of them can be connected now
inline Hook<void> ResizePictureMemory;                    // by the settings
inline Hook<bool, bool, const Stringx&> EnableRemoteView; // on or off, under this name; answers whether it runs
