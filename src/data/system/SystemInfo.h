// What this till is, for technicians and for the owner's mark on a storage card.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>
#include <vector>

struct ImageVersion {
    int Major, Minor;
};
std::optional<ImageVersion> Board_GetImageVersion(); // of the operating system, from the registry

std::vector<Stringx> System_GetInfoLines();

// Lines "label<tabs>: value"; the one of "HW UID" tells tills apart.
std::string SysInfo_Text(Point screenSize, bool shortLabels = false);
