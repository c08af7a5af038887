// Questions to a folder by a pattern of names, and its clearing.
#pragma once

#include "core/file/FileSystem.h"

bool FS_PathExists(const Path& pattern); // a file or a folder
std::vector<Stringx> FS_ListFolderNames(const Path& folder);

// Files and folders, but none whose name begins with ".". False: nothing matched.
bool FS_PurgeFolder(const Path& folder, const Stringx& pattern);
