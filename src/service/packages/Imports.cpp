#include "service/packages/Imports.h"

#include "core/file/File.h"
#include "core/file/FolderContent.h"
#include "core/file/Staged.h"
#include "core/file/UsbDisk.h"
#include "data/records/TaxRates.h"
#include "data/store/StoreImage.h"
#include "data/system/Dictionary.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/files/GenericData.h"
#include "gui/input/Touch.h"
#include "gui/screen/Modal.h"
#include "link/Requests.h"
#include "net/files/ClonePackage.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatUpkeep.h"
#include "reports/stats/TrainingData.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "service/Hooks.h"
#include "service/Interval.h"
#include "service/ServiceMessages.h"
#include "service/packages/Upgrade.h"

namespace {

constexpr Msg AskClone{8, "Detected data to clone this Pos_Continue ?"};

// In the order in which they are applied
constexpr const char* ImportFiles[] = {"ImportReset.fls", "ImportData.fls", "ImportSystem.fls", "ImportProfile.fls"};
enum { ResetFile, DataFile, SystemFile, ProfileFile };
constexpr const char* PictureMap = "DeptImgMap.bin";

Path InImportFolder(const char* name) { return DataFolder(DataFolders::Import) + "\\" + name; }

// What runs, and the shop's own store, journal and fiscal files, never come with an import.
std::optional<Staged> UnpackImport(const Path& archive) {
    std::vector<DataFolders> folders;
    for (int n = static_cast<int>(DataFolders::Images); n < static_cast<int>(DataFolders::Count); n++)
        folders.push_back(static_cast<DataFolders>(n));
    std::vector<const char*> files(std::begin(ImportFiles), std::end(ImportFiles));
    files.push_back(PictureMap);
    return Staged::Unpack(archive, {folders, files, DataFolder(DataFolders::Import), true});
}

void FollowImport(const SetupRecord& before) {
    Report_KeepOldRates(before, Setup());
    const bool hasNewVat = !TaxRates_AreSame(before, Setup());
    if (Till_IsServer()) SystemData_NextCycle(); // so that its clients follow, also those that are off now
    if (Till_IsServer() && hasNewVat) PosLink_SendTillsAway();
    Report_GrowStatFiles();
    SysMode_ApplyFeatureLimits();
    SystemData_SetDataState(DataState::Changed);
    Language_UseFile();
    SettingsReplaced();
    TrainingData_Prepare(); // it may lie on another medium now
    BackupStore_Renew();
}

} // namespace

bool Import_FromArchives(const Path& pattern) {
    bool any = false;
    for (const FolderEntry& archive : Folder_Entries(pattern, Files)) {
        auto staged = UnpackImport(archive.Full());
        if (staged && !staged->IsEmpty() && Import_KeepsMoney(staged->Unpacked(ImportFiles[DataFile])) &&
            staged->Install())
            any = true;
        if (archive.Folder.IsSame(DataFolder(DataFolders::Import).View())) File_Delete(archive.Full());
    }
    return any;
}

void Import_WaitingArchives() {
    const Path archives = InImportFolder("Import*.Qgz");
    if (Path_Exists(archives))
        WhileShowing(ServiceSays::CheckingImport, "", [&] { return Import_FromArchives(archives); });
}

Imported Import_PendingFiles(bool dropsPagePictures, KeyPagesOf pages) {
    const SetupRecord before = Setup();
    const bool takesNewVat = NF525_MayReplaceVat(); // else the report of the day would tax its sales anew
    std::optional<WaitBox> box;
    Imported result = Imported::Nothing;
    bool hasChanged = false;
    for (int n = 0; n < std::ssize(ImportFiles) && result != Imported::Failed; n++) {
        const Path file = InImportFolder(ImportFiles[n]);
        if (!File_Exists(file)) continue;
        if (!box) box.emplace(ServiceSays::Executing, Args{Word("Import")});
        const bool applied = ImportFile_Apply(file, {.Stamp = n == ProfileFile,
                                                     .DropsPagePictures = dropsPagePictures,
                                                     .FollowsServer = pages == KeyPagesOf::ThisTill,
                                                     .TakesNewVat = takesNewVat});
        hasChanged = hasChanged || applied;
        if (n == ResetFile && applied) StatFolder_Reset(CSetupList::Of(false, StatSite::Till).Folder);
        if (n == DataFile || n == ProfileFile) result = Imported::Data;
        if (!applied) result = Imported::Failed;
    }
    box.reset();
    if (hasChanged) FollowImport(before);
    return result;
}

Imported Import_AtStart(bool withPackages, KeyPagesOf pages) {
    if (withPackages && Upgrade_InstallPackage(DataFolder(DataFolders::Import))) {
        Tell(ServiceSays::Upgraded);
        return Imported::Upgrade;
    }
    if (withPackages) Import_WaitingArchives();

    const Imported result = Import_PendingFiles(true, pages);
    if (result == Imported::Data) KeyLayers_RunPending(AllPages);
    if (result == Imported::Failed) {
        for (const char* name : ImportFiles) File_Delete(InImportFolder(name)); // or each start would try again
        Tell(ServiceSays::Failure, {Word("Import")});
    }
    return result;
}

void UsbDisk_WaitUntilRemoved(int number, const char* text) {
    CMsgBox box;
    box.ShowModeless(number, text);
    Interval look(250);
    RunModal([&]() -> std::optional<bool> {
        Touch_Flush();
        if (look.IsDue() && !UsbDisk::Find()) return true;
        return {};
    });
    box.CloseModeless();
}

bool Clone_FromUsbAtStart() {
    static bool wasRefused = false; // until the disk is pulled out: each waiter would be asked again
    const auto disk = UsbDisk::Find();
    const Path package = disk.value_or(Path()) + ClonePackage_Received().FileName().View();
    if (!disk) wasRefused = false;
    if (!disk || wasRefused || !File_Exists(package)) return false;
    wasRefused = !ConfirmTwice(AskClone);
    if (wasRefused) return false;
    const bool unpacked = WhileExecuting(
        "Clone", [&] { return File_Copy(package, ClonePackage_Received(), true) && Clone_ExtractPackage(); });
    const bool done = TellResult(unpacked && Import_PendingFiles(false) == Imported::Data);
    UsbDisk_WaitUntilRemoved(ServiceSays::Failure.Number, "Remove USB Disk");
    return done;
}

bool Language_UseFile() {
    const Path folder = DataFolder(DataFolders::Language);
    const char* name = Dict_Language(static_cast<uint8_t>(Setup().Language)).File;
    return File_Copy(Path("|t\\|t.dic", {folder, name}), folder + "\\Language.dic", true);
}

bool Language_ImportFromArchive(const Path& archive) {
    static constexpr DataFolders folders[] = {DataFolders::Language};
    auto files = Staged::Unpack(archive, {folders, {}, DataFolder(DataFolders::Import), true});
    if (!files || files->IsEmpty() || !files->Install() || !Language_UseFile()) return false;
    Dict_Load();
    return true;
}
