#include "core/file/FolderContent.h"

bool Path_Exists(const Path& pattern) { return !Folder_Entries(pattern, Files | Folders).empty(); }

std::vector<Stringx> Folder_Names(const Path& folder) {
    std::vector<Stringx> names;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Folders)) names.push_back(entry.Name);
    return names;
}

bool Folder_Purge(const Path& folder, const Stringx& pattern) {
    const auto entries = Folder_Entries(folder + "\\" + pattern.View(), Files | Folders);
    for (const FolderEntry& entry : entries) {
        if (entry.Name[0] != '.') entry.IsFolder ? Folder_Delete(entry.Full()) : File_Delete(entry.Full());
    }
    return !entries.empty();
}
