// Software, clones and the storage card, to and from the support desk.
#include "core/archive/FolderArchive.h"
#include "core/archive/ZipArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/UsbDisk.h"
#include "data/keys/KeypadLayout.h"
#include "data/store/DatabaseBackup.h"
#include "fiscal/rows/AuditTrail.h"
#include "net/files/ClonePackage.h"
#include "platform/BoardTraits.h"
#include "service/ServiceMessages.h"
#include "service/packages/Imports.h"
#include "service/packages/Upgrade.h"
#include "service/support/SupportJobs.h"
#include "service/support/SupportServer.h"

#include <set>

namespace {

constexpr const char* FtpCloneName = "Q7R_CLONE.Qgz";
constexpr DataFolders ClonedFolders[] = {DataFolders::Layer,     DataFolders::Items, DataFolders::Waiters,
                                         DataFolders::Documents, DataFolders::Style, DataFolders::Handhelds};

// The pictures of generated pages stay here: the other till draws its own.
bool AddKeyPictures(Archive& package) {
    std::set<Stringx> generated;
    for (const KeypadSummary& page : Keypad_Summaries())
        if (page.IsGenerated) generated.insert(KeyPage_PictureFile(page.Number));
    const Path top = DataFolder(DataFolders::Menu);
    return std::ranges::all_of(Folder_Entries(top + "\\*.*", Files | Deep), [&](const FolderEntry& file) {
        return generated.contains(file.Full()) ||
               package.AddPath(file.Full(), top.FileName() + file.Folder.View().substr(top.Length()));
    });
}

bool PackClone(const Path& image, const Path& path) {
    for (int attempt = 0; attempt < 3; attempt++) {
        FolderArchive package(FolderArchive::Quick);
        const auto add = [&](DataFolders folder) { return package.AddFolder(DataFolder(folder)); };
        if (!package.Open(path, true) || !package.AddPath(image) || !std::ranges::all_of(ClonedFolders, add) ||
            !AddKeyPictures(package) || !package.Commit())
            return false;
        if (package.TestFile(path)) return true;
    }
    return false;
}

bool ZipFolder(const Path& folder, const Path& path) {
    ZipArchive zip;
    return Folder_Exists(folder) && zip.Open(path, true) && zip.AddFolder(folder) && zip.Commit() && zip.Open(path) &&
           zip.Verify();
}

} // namespace

bool Support_Upgrade(const Stringx& argument) {
    const auto shelf = argument.IsEmpty() ? SupportServer::OwnFolder : SupportServer::Firmware;
    Download package = SupportFtp_Download(shelf, SupportFtp_UpgradePattern(argument));
    if (package.Result == Download::NoneThere && Board().OldPackage)
        package = SupportFtp_Download(shelf, Stringx("|t4_*.zip", {Board().OldPackage}));
    if (package.Result != Download::Fetched) return false;
    if (package.File.Right(4).IsSame(".qgz")) SupportFtp_Download(shelf, package.File.FileTitle() + ".sig");
    return Upgrade_InstallFile(package.File);
}

bool Clone_ImportFromFtp() {
    const Download clone = SupportFtp_Download(SupportServer::OwnFolder, FtpCloneName);
    return clone.Result == Download::Fetched &&
           WhileShowing(ServiceSays::CheckingImport, "", [&] { return Import_FromArchives(clone.File); }) &&
           Import_AtStart(false) != Imported::Failed;
}

bool Clone_ExportToFtp() {
    SupportServer server;
    if (!server.Connect()) return false;
    const Path folder = DataFolder(DataFolders::Export) + "\\";
    const Path image = folder + "ImportData.fls", package = folder + FtpCloneName;
    const bool sent = WhileExecuting("Export", [&] { return ImportData_Write(image) && PackClone(image, package); }) &&
                      server.Send(package, FtpCloneName);
    File_Delete(image);
    File_Delete(package);
    if (sent) NF525_AuditEvent(AuditedOn::ShopTill, AuditType::DataExport, NoOperator, AuditCode::DatabaseExported);
    return sent;
}

bool Clone_ExportToUsb() {
    const auto disk = UsbDisk::Find();
    if (!disk) {
        Tell(ServiceSays::NeedUsbDisk);
        return false;
    }
    const Stringx name = ClonePackage_Received().FileName();
    const Path package = DataFolder(DataFolders::Export) + "\\" + name.View();
    const bool copied = WhileShowing(ServiceSays::Transferring, "USB PEN", [&] {
        return Clone_BuildPosToPosPackage(package) && File_CopyAndVerify(*disk + name.View(), package);
    });
    File_Delete(package);
    // Or the start screen would offer this till its own clone.
    if (copied) UsbDisk_WaitUntilRemoved(ServiceSays::Done.Number, "Successfully_Remove Usb Disk to continue");
    return copied;
}

bool SdBackup_ZipToFtp(const Path& folder) {
    constexpr const char* name = "Q7R_SD.zip";
    SupportServer server;
    if (!server.Connect()) return false;
    const Path zip = Path(StorageCard) + "\\" + name;
    const char* word = folder == CardBackupRoot ? "Export SD" : "Export SD EJ";
    const bool sent = WhileExecuting(word, [&] { return ZipFolder(folder, zip); }) && server.Send(zip, name);
    File_Delete(zip);
    return sent;
}
