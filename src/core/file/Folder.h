// What lies in a folder, and which names from outside may be used as they are.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <vector>

struct FolderEntry {
    Path Folder;
    Stringx Name;
    uint64_t Size;
    bool IsFolder;

    Path Full() const { return Folder + "\\" + Name.View(); }
};

enum Look { Files = 1, Folders = 2, Deep = 4 }; // Deep: in all folders below, too; what a folder holds comes before it

// All that match "\Folder\Pattern", by name whatever its case; never "." and "..". "*.*" matches every name.
std::vector<FolderEntry> Folder_Entries(const Path& pattern, int look);

bool Name_IsPlain(std::string_view);    // one file name: letters, digits, "_", "-", "."; no ".."
bool Path_StaysBelow(std::string_view); // a relative path: no "..", ":" or leading separator
