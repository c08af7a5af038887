/*
 * Makes the set of fiscal files anew: for a new till, for one that is to serve another shop, and
 * for files of an older release. CreateFiles runs the list of steps under the lock of
 * FiscalDocuments and stops at the first that fails. Two traces on disk carry the work over a
 * power cut: a mark while a first set is being made, and a backup folder while an old set is being
 * changed. The next start looks for both and begins that work again.
 */
#include "fiscal/files/FileSet.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "fiscal/archive/ArchiveInfo.h"
#include "fiscal/archive/ArchiveStore.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/PeriodTaxes.h"

namespace {

constexpr const char *IdentityName = "NFRestaurant.dat", *TrailName = "PisteDaudit.csv";

Path CreationMark() { return Nf525_Beside("NFCreation.txt"); }

struct FileStep {
    const char* Name; // null: it is not told of
    bool (*Create)(const Held&);
    AuditCode Done = AuditCode::None, Failed = AuditCode::None;
};
// The steps run in this order. One without a name fails without a line in the log, and must have
// no audit codes, since the name goes into the audit row.
constexpr FileStep Steps[] = {
    {nullptr, [](const Held&) { return ArchiveInfo_Create(); }},
    {"Fiscal.csv", [](const Held& held) { return FiscalDocuments.CreateFile(held); }, AuditCode::FiscalFileCreated,
     AuditCode::FiscalFileNotCreated},
    {"DocumentProg.csv", [](const Held& held) { return FiscalDocuments.CreateProgressives(held); }, AuditCode::None,
     AuditCode::ProgressivesNotCreated},
    {nullptr, PeriodTaxes_Reset},
    {"GrandTotal.csv", [](const Held&) { return GrandTotal_WriteHeader(); }, AuditCode::GrandTotalCreated,
     AuditCode::GrandTotalNotCreated},
};

bool CannotCreate(FiscalLog& log, const char* name) {
    if (name) log.Add(Stringx("Impossible to create |s", {name}), FiscalLog::Fault);
    return false;
}

// Without a user nothing is audited.
bool CreateFiles(FiscalLog& log, const Stringx* user) {
    const Held held(FiscalDocuments.Guard);
    FiscalDocuments.AwaitArchive(held, false);
    for (const FileStep& step : Steps) {
        if (step.Name) log.Add(Stringx("Creating |s", {step.Name}));
        const bool isCreated = step.Create(held);
        // None means no row: a new DocumentProg.csv is not audited, but a failure to make it is.
        const AuditCode code = isCreated ? step.Done : step.Failed;
        if (user && code != AuditCode::None) NfAuditTrail.Append({AuditType::Initialisation, code, *user, step.Name});
        if (!isCreated) return CannotCreate(log, step.Name);
    }
    return true;
}

bool BeginMonth() {
    return NfGenericData_SetMonth(static_cast<uint8_t>(Clock_ReadPacked().Month)) && NfGenericData_ClearDate();
}

Path BackupFolder() { return Nf525_Beside("NFDataTmpBkp"); }

bool MoveFolder(const Path& from, const Path& to) {
    // The flush makes the new name last through a power cut.
    return Folder_Move(from, to) && TheDisk().FlushFolder(to.FolderPart().View()) >= 0;
}

// The backup has its name only while it is whole.
bool MakeBackup() {
    const ScratchFolder copy("NFDataTmp");
    // Copied under a scratch name, then renamed in one step. A folder with the backup's name can
    // therefore be trusted to be complete.
    return Folder_CopyInto(Nf525_Folder(NfFolder::Live), copy.Folder) && MoveFolder(copy.Folder, BackupFolder());
}

bool DropBackup() {
    const ScratchFolder gone("NFDataTmp");
    // The scratch folder makes room, then the backup loses its name in one move. If it were
    // deleted in place, a power cut could leave half of it, and the next start would put that
    // back.
    return Folder_Remove(gone.Folder) && MoveFolder(BackupFolder(), gone.Folder);
}

bool PutBackupBack() {
    const Path live = Nf525_Folder(NfFolder::Live);
    // The backup keeps its name until the damaged set is gone. A cut in between leaves it for the
    // next start.
    return (!Folder_Exists(live) || Folder_Delete(live)) && MoveFolder(BackupFolder(), live);
}

bool Restructure(NfRestaurantData& shop) {
    const Held held(FiscalDocuments.Guard);
    const Stringx oldTrail("PisteDaudit_|s.csv", {Stringx(Date_NowStamp())});
    NfAuditTrail.LoadChain(Nf525_Path(NfFolder::Live, TrailName)); // only for its place: its columns may be others
    shop.PrintsNotes = 1;
    // The old trail is moved to the next archive first, and the new one begins with the shop's
    // data. Any failure stops the chain, and the caller then puts the backup back.
    return NfAuditTrail.Rotate(Nf525_Path(NfFolder::NextArchive, oldTrail.View()), NfRestaurantData_Text(shop)) &&
           FiscalDocuments.CreateProgressives(held) && FiscalDocuments.CreateFile(held) && PeriodTaxes_Reset(held) &&
           GrandTotal_Restructure() && ArchiveInfo_Create() && NF525_WriteRestaurantData(shop) && BeginMonth();
}

} // namespace

bool NF525_HasFiscalCsvFiles() {
    // One of these is enough. The shop's identity is not among them, as it can be there before any
    // fiscal file.
    constexpr const char* names[] = {"Fiscal.csv", TrailName, "GrandTotal.csv", ArchiveInfoName};
    return std::ranges::any_of(names, [](const char* name) { return File_Exists(Nf525_Path(NfFolder::Live, name)); });
}

bool NF525_CreationWasInterrupted() { return File_Exists(CreationMark()); }

bool NF525_CreateFileSet(const Stringx& user, FiscalLog& log) {
    log.Add(Stringx("Check for |s", {IdentityName}));
    NfRestaurantData shop{};
    if (!NF525_ReadRestaurantData(shop)) {
        log.Add(Stringx("Not Founded |s", {IdentityName}), FiscalLog::Fault);
        return false;
    }
    log.Add(Stringx("Founded |s", {IdentityName}));
    // The mark must be on disk before the first file is deleted. From here on a start that finds
    // it makes the whole set again.
    if (!File_Replace(CreationMark(), {})) return CannotCreate(log, TrailName);
    for (const FolderEntry& file : Folder_Entries(Nf525_Path(NfFolder::Live, "*.*"), Files))
        if (!file.Name.IsSame(IdentityName) && !file.Name.IsSame(TrailName)) File_Delete(file.Full());

    log.Add(Stringx("Creating |s", {TrailName}));
    const Path trail = Nf525_Path(NfFolder::Live, TrailName);
    // A trail that is merely missing needs no move, and a sound one stays where it is.
    if (NfAuditTrail.LoadChain(trail) == FileCheck::BadSignature) // no row could follow its last one
        File_MoveNew(
            trail, Nf525_Path(NfFolder::NextArchive, Stringx("PisteDaudit_|s.csv", {Stringx(Date_NowStamp())}).View()));
    if (!NfAuditTrail.Create(trail, user, NfRestaurantData_Text(shop))) return CannotCreate(log, TrailName);
    if (!CreateFiles(log, &user) || !NF525_WriteOutOfWork(ReportPeriod::Year) || !BeginMonth()) return false;
    NfAuditTrail.Append({AuditType::Initialisation, AuditCode::ConfigurationDone, user, ""});
    // Until the folder is flushed a power cut could bring the mark back, and the next start would
    // then delete a finished set.
    if (!File_Delete(CreationMark()) || TheDisk().FlushFolder(CreationMark().FolderPart().View()) < 0) return false;
    log.Completed();
    return true;
}

Refurbishing NF525_MayRefurbish() {
    // The daily closing is asked for before the purge: a till that needs both hears of the purge
    // on its next try.
    if (!NF525_ReadOutOfWork()) return Refurbishing::NeedsDailyZ;
    return NF525_HasArchives() ? Refurbishing::NeedsPurge : Refurbishing::Done;
}

Refurbishing NF525_RefurbishTerminal(const Stringx& user, FiscalLog& log) {
    if (const Refurbishing may = NF525_MayRefurbish(); may != Refurbishing::Done) return may;
    if (!File_Delete(NfRestaurantData_File())) {
        log.Add(Stringx("Impossible to Delete |s", {IdentityName}), FiscalLog::Fault);
        return Refurbishing::Failed;
    }
    // No user is passed, so the steps leave no rows of their own. The one below stands for all of
    // them.
    if (!CreateFiles(log, nullptr)) return Refurbishing::Failed;
    NfAuditTrail.Append({AuditType::Maintenance, AuditCode::Refurbished, user, ""});
    log.Completed();
    SystemData_SetStateAndSave(FiscalFault::None);
    return Refurbishing::Done;
}

Alignment NF525_AlignFileSet() {
    // A backup still here means that an earlier alignment was cut short. The old files return
    // before anything is read, and the work starts over.
    if (Folder_Exists(BackupFolder()) && !PutBackupBack()) return Alignment::Failed;
    NfRestaurantData shop{};
    const auto row = ArchiveInfo_ReadLast();
    if (!NF525_ReadRestaurantData(shop) || !row || row->IsOfThisRelease()) return Alignment::NothingToDo;
    // Archives, or a day not yet closed, would be lost with the old files, so nothing is touched.
    if (NF525_HasArchives() || !NF525_ReadOutOfWork()) return Alignment::NeedsDowngrade;
    if (!MakeBackup()) return Alignment::Failed;
    // Undone: the old files are back. Failed: they are not, and the backup waits for the next
    // start.
    if (!Restructure(shop)) return PutBackupBack() ? Alignment::Undone : Alignment::Failed;
    return DropBackup() && SystemData_SetStateAndSave(FiscalFault::None) ? Alignment::Done : Alignment::Failed;
}
