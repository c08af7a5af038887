// What the settings screens have to say.
#pragma once

#include "gui/screen/Messages.h"

namespace SettingsSay {
inline constexpr Msg EraseAll{28, "Do you want erase_all |t ?"};
inline constexpr Msg AreYouSure{39, "Confirm ?"};
inline constexpr Msg Done{8, "|t terminated_with successfully", 8};
inline constexpr Msg Failure{9, "|t_failure", 9};
inline constexpr Msg WrongValue{42, "Wrong value.._operation is failure", 42};
inline constexpr Msg NotNow{14, "Impossible to exec_|t now!", 70};
inline constexpr Msg PrintError{30, "Printing ERROR.._from |t", 30};
inline constexpr Msg Executing{19, "Executing |t_wait please.."};
inline constexpr Msg TableBusy{14, "this Data-Table is busy_by POS# |t", 86};
inline constexpr Msg ServerBusy{14, "Server is busy now_try again in a few seconds", 87};
} // namespace SettingsSay
