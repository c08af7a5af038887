// Questions to a folder by a pattern of names, and its clearing.
#pragma once

#include "core/file/FileSystem.h"

bool Path_Exists(const Path& pattern); // a file or a folder
std::vector<Stringx> Folder_Names(const Path& folder);

// Files and folders, but none whose name begins with ".". False: nothing matched.
bool Folder_Purge(const Path& folder, const Stringx& pattern);
