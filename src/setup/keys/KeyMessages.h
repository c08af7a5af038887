// What the editors of keys have to say.
#pragma once

#include "gui/screen/Messages.h"

namespace KeySays {
inline constexpr const Msg& SaveThis = Says::AskSave;
inline constexpr Msg TableFull{14, "The table is full", 28};
inline constexpr Msg Compose{15, "Do you want running_RQM automatic composition ?"};
inline constexpr Msg KeyIsLocked{14, "Not possible to edit_functional area", 29};
inline constexpr Msg Working{7, " "};
} // namespace KeySays
