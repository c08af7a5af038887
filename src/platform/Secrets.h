// Keys and secrets of this one till. They lie beside the terminal's volumes, never on one, so that no backup and no
// copy on a USB disk takes them along, and only the till's own user can read them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

void Till_KeepPrivate(); // its whole folder: no other user of this computer reads what lies there

std::optional<std::string> Secret_Read(std::string_view name);

// A secret that exists stays as it is, since what it signed must still be verified; then too the answer is true.
bool Secret_Make(std::string_view name, std::string_view value);

// A secret that another program must find on one of the volumes: only the till's own user can read it.
bool Secret_WriteFile(std::string_view path, std::string_view text);
