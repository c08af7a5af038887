#include "service/packages/Upgrade.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "fiscal/export/PackageSignature.h"
#include "platform/BoardTraits.h"
#include "service/ServiceMessages.h"

namespace {

constexpr Msg Checking{101, "Check for Software Upgrade"}, Installing{101, "Software Upgrade"};

Path WithExtension(Path file, const char* extension) {
    file.ChangeExtension(extension);
    return file;
}

Path CheckedCopyOf(const Path& source) { return {"|t\\Dati\\Temp\\Upgrade\\|t.qgz", {DataRoot(), source.FileTitle()}}; }

// Checked on the till's own disk, where nobody can change it before it is unpacked.
bool CopyAndCheck(const Path& source, const Path& package) {
    const Path folder = package.FolderPart(), copy = folder + "\\" + source.FileName().View();
    if (!Folder_CreatePath(folder) || !File_Copy(source, copy, true)) return false;
    if (source.Right(4).IsSame(".zip")) return Upgrade_VerifySignedPackage(folder, copy);
    return File_Copy(WithExtension(source, ".sig"), WithExtension(copy, ".sig"), true) && Package_HasSignature(copy);
}

bool Unpack(const Path& package) {
    auto files = Staged::Unpack(package, {.Folders = {}, .Files = {}, .Base = DataRoot()});
    if (files) files->Merge("", DataRoot());
    return files && !files->IsEmpty() && files->Install();
}

} // namespace

std::optional<Path> Upgrade_FindPackage(const Path& folder) {
    for (const char* prefix : {Board().Package, Board().OldPackage}) {
        if (!prefix) continue;
        for (const char* kind : {"zip", "qgz"}) {
            const auto found = Folder_Entries(Path("|t\\|t4_*.|t", {folder, prefix, kind}), Files);
            if (!found.empty()) return found.back().Full();
        }
    }
    return {};
}

bool Upgrade_IsSigned(const Path& source) {
    const Path package = CheckedCopyOf(source);
    const bool isSigned = WhileShowing(Checking, "", [&] { return CopyAndCheck(source, package); });
    Folder_Delete(package.FolderPart());
    return isSigned;
}

bool Upgrade_InstallFile(const Path& source) {
    const Path package = CheckedCopyOf(source);
    const bool installed = WhileShowing(Checking, "", [&] { return CopyAndCheck(source, package); }) &&
                           WhileShowing(Installing, "", [&] { return Unpack(package); });
    Folder_Delete(package.FolderPart());
    // Only now: after a power cut in the middle, the next start installs it again.
    if (source.FolderPart().IsSame(DataFolder(DataFolders::Import).View())) {
        File_Delete(source);
        File_Delete(WithExtension(source, ".sig"));
    }
    return installed;
}

bool Upgrade_InstallPackage(const Path& folder) {
    const auto package = Upgrade_FindPackage(folder);
    return package && Upgrade_InstallFile(*package);
}
