#include "core/archive/ArchiveCheck.h"

#include "core/archive/FolderArchive.h"
#include "core/archive/ZipArchive.h"
#include "core/file/FileSystem.h"

static bool Verify(Archive&& archive, const Path& path) {
    if (!File_Exists(path) || !archive.Open(path)) return false;
    const Path folder = path.FolderPart();
    const Path scratch = folder + "\\Temp~"; // a folder "Temp" may be somebody's
    bool isSame = true;
    for (size_t n = 0; isSame && n < archive.Entries().size(); n++) {
        const Archive::Entry& entry = archive.Entries()[n];
        if (entry.IsFolder) continue;
        const Path place = entry.Folder.IsEmpty() ? folder : folder + "\\" + entry.Folder.View();
        const Path copy = scratch + "\\" + entry.Name.View();
        isSame = archive.ExtractEntry(n, scratch, false) && File_Compare(copy, place + "\\" + entry.Name.View());
        File_Delete(copy);
    }
    Folder_Delete(scratch);
    return isSame;
}

bool File_VerifyFolderArchive(const Path& path) { return Verify(FolderArchive(), path); }
bool File_VerifyZipArchive(const Path& path) { return Verify(ZipArchive(), path); }
