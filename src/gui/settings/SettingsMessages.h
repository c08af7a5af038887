// What the settings screens have to say.
#pragma once

#include "gui/screen/Messages.h"

namespace SettingsSay {
// RecordMenu fills |t with the text of the selected row.
inline constexpr Msg EraseAll{28, "Do you want erase_all |t ?"};
// A reference, so both names stand for one message.
inline constexpr const Msg& AreYouSure = Says::Sure;
using Says::Done;
using Says::Failure;
inline constexpr Msg WrongValue{42, "Wrong value.._operation is failure", 42};
using Says::Executing;
using Says::NotNow;
using Says::PrintError;
// The |t becomes the number that the server answered with, that of the till holding the table.
inline constexpr Msg TableBusy{14, "this Data-Table is busy_by POS# |t", 86};
inline constexpr Msg ServerBusy{14, "Server is busy now_try again in a few seconds", 87};
inline constexpr Msg OnlyOnServer{14, "Function NOT available_for the Client"};
inline constexpr Msg NeedsManager{14, "The till needs a manager_who can log in"};
} // namespace SettingsSay
