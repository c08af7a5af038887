/*
 * Keeps the store of finished archives small: loose ones move into subfolders once there are
 * enough, and the whole store can be moved to a USB disk. An export lists the files, copies them,
 * writes the audit events and only then deletes, and this order must stay. Subfolders remain part
 * of the store, so searches that mean all archives look deep.
 */
#include "fiscal/archive/ArchiveStore.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "core/file/UsbDisk.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/files/Folders.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/screen/Messages.h"

namespace {

constexpr Msg Tidying{19, "Need a few minuts to complete_do not turn off"};

std::vector<FolderEntry> Stored(const char* pattern, int look = Files) {
    return Folder_Entries(Nf525_Path(NfFolder::ArchiveStore, pattern), look);
}

// Takes the first unused index of the month; 250314 / 100 leaves 2503 for year and month. Empty
// when all indexes are taken or the folder can't be created.
std::optional<Path> NewSubFolder() {
    for (size_t index = 0; index < MostLooseArchives; index++) {
        const Path folder("|t\\|4#_|3#", {Nf525_Folder(NfFolder::ArchiveStore), Date_TodayYYMMDD() / 100, index});
        if (!Folder_Exists(folder)) return Folder_CreatePath(folder) ? std::optional(folder) : std::nullopt;
    }
    return {};
}

// Names the purged archives in as many events as needed. The length is tested after a whole name
// was added, so no name is split. Later notes begin with the comma, and put together they read as
// one list.
void AuditPurge(uint16_t user, std::span<const FolderEntry> files) {
    constexpr uint16_t longestNote = 3073;
    Stringx names("");
    const auto record = [&] {
        NF525_AuditEvent(AuditedOn::EveryTill, AuditType::Purge, user, AuditCode::None, names);
        names = "";
    };
    bool isFirst = true;
    for (const FolderEntry& file : files) {
        const Stringx name("|u", {file.Name});
        if (!name.MatchWildcard("archivefiscal_*.zip")) continue;
        names.Append(std::exchange(isFirst, false) ? "" : ",").Append(name.View());
        if (names.Length() >= longestNote) record();
    }
    if (!names.IsEmpty()) record();
}

} // namespace

bool NF525_HasArchives() { return !Stored("*.zip", Files | Deep).empty(); }

bool NF525_TidyArchiveStore(size_t limit) {
    std::vector<FolderEntry> archives = Stored("*.zip");
    // Archives that wait for their upload neither count towards the limit nor move.
    std::erase_if(archives, [](const FolderEntry& archive) { return SasUpload_Waits(archive.Full()); });
    if (archives.size() < limit) return true;
    const auto folder = NewSubFolder();
    if (!folder) return false;
    const WaitBox wait(Tidying);
    for (const FolderEntry& archive : archives) File_MoveNew(archive.Full(), *folder + "\\" + archive.Name.View());
    return true;
}

StoreExport NF525_ExportArchiveStore(uint16_t user) {
    const Path store = Nf525_Folder(NfFolder::ArchiveStore);
    const uint64_t size = Folder_Size(store);
    if (size == 0) return StoreExport::NothingThere;
    const auto stick = UsbDisk::Find();
    if (!stick) return StoreExport::NoDisk;
    // A store exactly as large as the free space is refused too.
    if (size >= UsbDisk::FreeBytes()) return StoreExport::NoRoom;
    const Path target("|sNFArchiveStore_|s", {*stick, Stringx(Date_NowStamp())});
    if (Folder_Exists(target)) return StoreExport::IsThere;

    // Another till may close a period meanwhile: only what was there before the copy is deleted.
    const std::vector<FolderEntry> files = Stored("*.*", Files | Deep), folders = Stored("*.*", Folders | Deep);
    auto copy = Staged::Copy(store, target);
    if (!copy || !copy->Install()) return StoreExport::Failed;
    // Stands before the deletion, so that the names are in the audit trail even if deleting is
    // interrupted.
    AuditPurge(user, files);
    bool isEmptied = true;
    // A file that is already gone counts as deleted. The &= evaluates its right side each time, so
    // one failure doesn't stop the rest.
    for (const FolderEntry& file : files) isEmptied &= File_Delete(file.Full()) || !File_Exists(file.Full());
    for (const FolderEntry& folder : folders) Folder_Remove(folder.Full());
    // Failed can also mean that the copy is complete on the disk but some files are still in the
    // store. Folders left behind don't matter.
    return isEmptied ? StoreExport::Done : StoreExport::Failed;
}
