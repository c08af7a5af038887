// What the till says at its start and its end.
#pragma once

#include "gui/screen/Messages.h"

namespace ShellSays {
inline constexpr Msg SwitchOff{3, "Switch the till off ?"};
inline constexpr Msg CriticalError{9, "System Critical Error"};
inline constexpr Msg NeedsDowngrade{9, "Need SW downgrade"};
inline constexpr Msg SwitchPowerOff{2, "Switch Power Off"};
inline constexpr Msg SecondServer{0, "Duplicated Server detected!"};
inline constexpr Msg NumberInUse{0, "POS ID conflict detected!_Disable Network mode?"};
inline constexpr Msg NewTill{0, "New POS |i (|t)_Allow it to log on ?"};
inline constexpr Msg AddressInUse{0, "IP Address conflict detected!"};
inline constexpr Msg NotAtServer{9, "Not saved on the server"}; // what this client has changed
inline constexpr Msg HalfDone{0, "What was cut off is half done_Check the last bookings"};
inline constexpr Msg LostBill{0, "Impossible to found_|t"};
} // namespace ShellSays
