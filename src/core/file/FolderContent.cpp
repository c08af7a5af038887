#include "core/file/FolderContent.h"

bool FS_PathExists(const Path& pattern) { return !Folder_Entries(pattern, Files | Folders).empty(); }

std::vector<Stringx> FS_ListFolderNames(const Path& folder) {
    std::vector<Stringx> names;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Folders)) names.push_back(entry.Name);
    return names;
}

bool FS_PurgeFolder(const Path& folder, const Stringx& pattern) {
    const auto entries = Folder_Entries(folder + "\\" + pattern.View(), Files | Folders);
    for (const FolderEntry& entry : entries) {
        if (entry.Name[0] != '.') entry.IsFolder ? FS_DeleteTree(entry.Full()) : FS_DeleteFile(entry.Full());
    }
    return !entries.empty();
}
