// New software for the till. Nothing of a package is installed unless the maker has signed it.
#pragma once

#include "core/Stringx.h"

std::optional<Path> Upgrade_FindPackage(const Path& folder); // the newest one for this model
bool Upgrade_IsSigned(const Path& package);

// A disk keeps its package; one in the import folder is used up. True: installed, the program is to end.
bool Upgrade_InstallFile(const Path& package);
bool Upgrade_InstallPackage(const Path& folder);
