// What the till says at its start and its end.
#pragma once

#include "gui/screen/Messages.h"

namespace ShellSays {
inline constexpr Msg Quit{3, "Do you want QUIT now ?"};
inline constexpr Msg CriticalError{9, "System Critical Error"};
inline constexpr Msg NeedsDowngrade{9, "Need SW downgrade"};
inline constexpr Msg SwitchPowerOff{2, "Switch Power Off"};
} // namespace ShellSays
