#include "net/files/Packages.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "data/store/Hooks.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/screen/Messages.h"
#include "link/ServerLink.h"
#include "net/files/Chunks.h"
#include "net/files/ClonePackage.h"

namespace {

constexpr int PackageAttempts = 3;

bool SendPiece(uint32_t phase, uint32_t value, const Buffer& data = {}) {
    for (int attempt = 0; attempt < PackageAttempts; attempt++) {
        const auto reply = Server().Ask<Net::SendClone>({phase, value}, data);
        if (reply && reply->Answer.IsAccepted() && reply->Answer.Value == value) return true;
    }
    return false;
}

bool Upload(const Path& package) {
    for (uint32_t chunk = 0;; chunk++) {
        const FileChunk piece = Chunk_Read(package, chunk);
        if (piece.Status == Net::FileStatus::NotAvailable) return false;
        if (!SendPiece(chunk ? Net::SendClone::Further : Net::SendClone::First, chunk, piece.Data)) return false;
        if (piece.Status == Net::FileStatus::Last) return true;
    }
}

template<class C> std::optional<FileChunk> FetchPiece(uint32_t chunk, uint32_t package) {
    for (int attempt = 0; attempt <= PackageAttempts; attempt++) {
        const auto reply = Server().Ask<C>({chunk, package});
        const Net::FileStatus status =
            reply && reply->Answer.Chunk == chunk ? reply->Answer.Status : Net::FileStatus::NoAnswer;
        if (status == Net::FileStatus::NoSuchFile) break;
        if (status == Net::FileStatus::More || status == Net::FileStatus::Last) return FileChunk{status, reply->Data};
    }
    return std::nullopt;
}

template<class C> bool PosLink_FetchPackageFile(const Path& target, uint32_t package) {
    Buffer whole;
    for (uint32_t chunk = 0; chunk < Net::NameChunk; chunk++) {
        const auto piece = FetchPiece<C>(chunk, package);
        if (!piece) break;
        whole.insert(whole.end(), piece->Data.begin(), piece->Data.end());
        if (piece->Status == Net::FileStatus::Last) return File_Replace(target, whole);
    }
    return false;
}

} // namespace

bool PosLink_SendClonePackage(uint32_t tills) {
    const Path package = ClonePackage_Built();
    const bool isThere =
        Till_IsServer() ? File_Move(package, package.FolderPart() + "\\" + CloneTitle + ".tmp") : Upload(package);
    File_Delete(package);
    return isThere && SendPiece(Net::SendClone::Close, tills);
}

bool PosLink_FetchClonePackage(uint32_t package) {
    return PosLink_FetchPackageFile<Net::FetchClone>(ClonePackage_Received(), package);
}

// The server may hold a package that is not its own version: each is installed once only.
bool PosLink_AlignVersion() {
    constexpr Msg executing{19, "Executing |t_wait please.."};
    const Path folder = DataFolder(DataFolders::Import), note = DataFolder(DataFolders::Networking) + "\\Installed.txt";
    {
        const WaitBox box(executing, {Dict_Text({Diz_Msg, "Check for Software Upgrade"})});
        const auto named = FetchPiece<Net::FetchUpgrade>(Net::NameChunk, 0);
        if (!named || File_Read(note) == named->Data) return false;
        const std::string name(named->Data.begin(), named->Data.end());
        Files_Delete(folder + "\\*SwUpg*");
        if (!Name_IsPlain(name) || !PosLink_FetchPackageFile<Net::FetchUpgrade>(folder + "\\" + name, 0)) return false;
        File_Replace(note, named->Data);
    }
    const bool isInstalled = InstallPackage();
    Files_Delete(folder + "\\*SwUpg*");
    return isInstalled;
}
