/*
 * Unpacks a software package and its signature from a zip and has a library of the till check
 * them. Upgrade_VerifySignedPackage names both after the zip, so "Till.zip" must hold "Till.qgz"
 * and "Till.sig". The package stays in the folder only if every step succeeds.
 */
#include "fiscal/export/PackageSignature.h"

#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/SystemInfo.h"
#include "platform/Library.h"
#include "platform/Paths.h"

namespace {

bool OsImage_IsAtLeast(int major, int minor) {
    const auto image = Board_GetImageVersion();
    // Pairs compare the major number first: 2.0 is at least 1.5. An unknown version fails.
    return image && std::pair(image->Major, image->Minor) >= std::pair(major, minor);
}

Path SignatureOf(Path package) {
    package.ChangeExtension(".sig");
    return package;
}

bool ExtractAs(Archive& zip, const Path& target) {
    for (size_t n = 0; n < zip.Entries().size(); n++) {
        const Archive::Entry& entry = zip.Entries()[n];
        // An entry inside a folder of the zip doesn't count, even under the right name.
        if (!entry.IsFolder && entry.Folder.IsEmpty() && entry.Name.IsSame(target.FileName().View()))
            return zip.ExtractEntry(n, target.FolderPart(), false);
    }
    return false;
}

} // namespace

bool Package_HasSignature(const Path& package) {
    if (!OsImage_IsAtLeast(1, 0)) return false;
    const Library signer((DataRoot() + "\\Dll\\QND_ApplicationSigner_DLL.dll").View());
    if (!signer) return false;
    const auto init = signer.Find<int()>("Dll_Init");
    const auto verify = signer.Find<int(const char*, const char*)>("Dll_VerifiyPacket");
    // Dll_Init has to succeed before the check. A missing function means no.
    return init && verify && init() &&
           verify(Path_OnHost(package.View()).c_str(), Path_OnHost(SignatureOf(package).View()).c_str());
}

bool Upgrade_VerifySignedPackage(const Path& folder, const Path& path) {
    const Path package = folder + "\\" + path.FileTitle().View() + ".qgz";
    ZipArchive zip;
    const bool isSigned = File_Exists(path) && zip.Open(path) && ExtractAs(zip, package) &&
                          ExtractAs(zip, SignatureOf(package)) && Package_HasSignature(package);
    // Closed before the file is deleted.
    zip.Close();
    File_Delete(path);
    File_Delete(SignatureOf(package));
    if (!isSigned) File_Delete(package);
    return isSigned;
}
