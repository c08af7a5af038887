/*
 * Builds the paths of the fiscal folders and binds a working folder's life to that of an object.
 */
#include "fiscal/files/Folders.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"

Path Nf525_Folder(NfFolder folder) { return Nf525_Path(folder, "").CutRight(1); }

Path Nf525_Beside(const char* name) { return Path("|t\\Nf525\\|s", {DataRoot(), name}); }

Path Nf525_CardStore() { return "\\Storage Card\\Q7RBACKUP\\NFArchiveStore"; }

ScratchFolder::ScratchFolder(const char* name) : Folder(Nf525_Beside(name)) {
    // What an interrupted run left behind would otherwise mix with the new files.
    if (Folder_Exists(Folder)) Folder_Delete(Folder);
    Folder_Create(Folder);
}

ScratchFolder::~ScratchFolder() {
    if (Folder_Exists(Folder)) Folder_Delete(Folder);
}
