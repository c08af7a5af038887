// What the service functions ask of the program's frame.
#pragma once

#include "core/Hook.h"

#include <string>

inline Hook<void> SettingsReplaced; // by those of an import: language, fonts, pictures and the like follow them
inline Hook<bool> Board_Reboot;     // from any thread: the books are closed, the launcher starts the till anew
inline Hook<bool, const std::string&, int>
    RemoteAssist_Connect; // the remote screen calls a viewer at that host and port
