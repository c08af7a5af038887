#include "data/store/DatabaseBackup.h"

#include "core/DateTime.h"
#include "core/archive/FolderArchive.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/FolderContent.h"
#include "core/file/Staged.h"
#include "core/store/PageStore.h"
#include "core/sync/Sync.h"
#include "data/promotions/PromotionRules.h"
#include "data/store/Hooks.h"
#include "data/store/NewStore.h"
#include "data/store/RecordReader.h"
#include "data/store/StoreImage.h"
#include "data/system/Audit.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "platform/Volumes.h"

namespace {

constexpr int64_t OversizedStore = 10'240'000;
constexpr DataFolders SavedFolders[] = {DataFolders::Menu, DataFolders::Documents};
constexpr const char *Inner = "Interna", *StoreName = "Flash_Int.fls", *CountersName = "SystemData.bin";

Lock CardLock;
std::optional<bool> IsRefused; // nothing: there was no card when somebody last looked
bool WasMounted = false;

// Where a backup is made before it goes to the card.
Path Workshop() { return DataRoot() + "\\Dati\\Temp"; }
Path BackupFolder() { return Path(CardBackupRoot) + "\\Flash_Int"; }
Path InArchive(const char* name) { return {"|t\\|t", {Inner, name}}; }

// Where a card was mounted its folder stays when it is gone. What is saved there would die with the till's own disk.
bool IsOnlyItsPlace(bool isMounted) {
    const Path note = DataFolder(DataFolders::Database) + "\\StorageCardMounted.txt";
    if (isMounted && !File_Exists(note)) File_Replace(note, {});
    return !isMounted && File_Exists(note);
}

bool Pack(const Path& file) {
    const Path data = DataFolder(DataFolders::Database) + "\\";
    const ShutStore shut;
    MainStore_Shrink(shut, OversizedStore);
    // Now: what is changed once the store is open again belongs to the next backup.
    SystemData_SetDbModified(false);
    FolderArchive archive(FolderArchive::Quick);
    return archive.Open(file, true) && archive.AddFolderEntry(Inner) && archive.AddPath(data + StoreName, Inner) &&
           archive.AddPath(data + CountersName, Inner) &&
           (!File_Exists(PromotionRules_File()) || archive.AddPath(PromotionRules_File(), Inner)) &&
           std::ranges::all_of(SavedFolders,
                               [&](DataFolders folder) { return archive.AddFolder(DataFolder(folder)); }) &&
           archive.Commit() && archive.Open(file) && archive.Verify();
}

void KeepNewest(size_t keep, const Stringx& own) {
    const std::vector<FolderEntry> all = Database_Backups();
    size_t left = all.size();
    for (const FolderEntry& backup : all)
        if (left > keep && !backup.Name.IsSame(own.View()) && File_Delete(backup.Full())) left--;
}

// The settings of a store that is all there.
std::optional<SetupRecord> SettingsOf(const Path& store) {
    const auto pages = File_Read(store);
    if (!pages || pages->size() < FixedPageCount * PageSize) return {};
    const auto settings = Record_From<SetupRecord>(Bytes(*pages).subspan(SettingsPage * PageSize));
    const size_t needed = (TableLayout_PageCount(settings.Tables) - 1) * PageSize + PageData;
    if (settings.Crc != Record_Crc(settings) || pages->size() < needed) return {};
    return settings;
}

} // namespace

bool StorageCard_IsUsable() {
    const Held held(CardLock);
    if (!Folder_Exists(StorageCard)) {
        IsRefused.reset();
        return false;
    }
    const bool isMounted = Volume_IsMounted(StorageCard);
    if (std::exchange(WasMounted, isMounted) != isMounted) IsRefused.reset();
    if (!IsRefused) IsRefused = IsOnlyItsPlace(isMounted) || CardIsForeign();
    return !*IsRefused;
}

void StorageCard_Refuse(bool refused) {
    const Held held(CardLock);
    IsRefused = refused;
}

Path StorageCard_OwnNote() { return DataFolder(DataFolders::Database) + "\\StorageCard.txt"; }

std::vector<FolderEntry> Database_Backups() { return Folder_Entries(BackupFolder() + "\\*_DATABASE.qgz", Files); }

BackupResult Database_BackupToCard(uint16_t waiter, size_t keep) {
    if (!StorageCard_IsUsable()) return BackupResult::NoCard;
    const Stringx name("|l_|6#_DATABASE.qgz", {Date_TodayYYMMDD(), Time_NowHHMMSS()});
    const Path packed = Workshop() + "\\" + name.View();
    const bool saved = Folder_CreatePath(Workshop()) && Folder_CreatePath(BackupFolder()) &&
                       File_Replace(packed, {}) && // tells the next start when the power goes
                       Pack(packed) && File_CopyAndVerify(BackupFolder() + "\\" + name.View(), packed);
    if (!saved) {
        Database_FinishBackup();
        return BackupResult::Failed;
    }
    File_Delete(packed);
    KeepNewest(keep, name);
    const std::vector<FolderEntry> left = Database_Backups();
    if (!left.empty() && !left.back().Name.IsSame(name.View())) return BackupResult::ClockBehind;
    if (!Till_IsClient()) Audit({AuditType::Backup, AuditCode::DatabaseSaved, Stringx(int{waiter}), ""});
    return BackupResult::Done;
}

// A full disk can't note it: then the next start does.
void Database_FinishBackup() {
    const Path unfinished = Workshop() + "\\*_DATABASE.qgz*";
    if (Path_Exists(unfinished) && SystemData_SetDbModified(true)) Files_Delete(unfinished);
}

bool Database_RestoreFromArchive(const Path& archive, bool takesNewVat) {
    auto staged = Staged::Unpack(archive, {.Folders = SavedFolders, .Files = {}, .Base = DataRoot()});
    const auto settings = staged ? SettingsOf(staged->Unpacked(InArchive(StoreName))) : std::nullopt;
    if (!settings || !(takesNewVat || Store_KeepsVat(*settings))) return false;
    SystemDataRecord then{};
    const bool knowsHead = Record_Load(staged->Unpacked(InArchive(CountersName)), then);

    const Path store = PageStore_Path(MainStore);
    ShutStore shut;
    // Somebody may still get the last changes out of a damaged store.
    const bool isDamaged = File_Exists(store) && !SettingsOf(store);
    const Path damaged = store + ".damaged";
    if (isDamaged && !(File_Copy(store, damaged, true) && File_SetAside(damaged))) return false;
    SystemData_NextCycle(); // the other tills have newer data than these: they are to fetch them
    SystemData_SetDataState(DataState::Changed);
    staged->Take(InArchive(StoreName), store);
    // With their own rules: a promotion without one is erased.
    staged->Take(InArchive(PromotionRules_File().FileName().CStr()), PromotionRules_File());
    if (!File_Exists(store) && File_Exists(store + ".log")) File_Delete(store + ".log"); // never into the new one
    if (!staged->Install()) return false;
    BackupStore_Drop();
    return shut.OpenReplaced(knowsHead ? then.SlotMapHead : settings->SavedSlotMapHead);
}
