/*
 * Gets the fiscal files ready when the till starts and decides whether it may sell.
 * NF525_CheckFiscalFiles tries the keys, aligns files of an older release, creates a first set for
 * a new till and then runs FileChecks under the lock of FiscalDocuments. The checks build on each
 * other: the trail takes the notes about later faults, the documents fill the taxes, and the grand
 * totals tell how to treat a missing ArchiveInfo. The fault found is saved in the system data.
 * NF525_AuditStart writes rows about the start and about events that other programs left behind.
 */
#include "fiscal/files/FiscalStart.h"

#include "core/file/FileSystem.h"
#include "core/file/TextFile.h"
#include "data/records/Documents.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "fiscal/archive/ArchiveInfo.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/files/FileSet.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/PeriodTaxes.h"
#include "fiscal/support/SupportKeys.h"
#include "platform/Trouble.h"

namespace {

void Note(AuditType type, AuditCode code, const Stringx& note = "") {
    NF525_AuditEvent(AuditedOn::ShopTill, type, 0, code, note);
}

// The keys are also tried on a file, as an archive will need them. A new till has none yet.
bool NF525_Init() {
    const Path identity = NfRestaurantData_File(), scratch = Nf525_Beside("NFTest.txt");
    // Keys that exist stay, so this can run at each start.
    if (!NfCrypto_MakeKeys()) return false;
    // The shop's identity serves as the test file where there is one. Otherwise a scratch file is
    // written for the test and deleted whatever the outcome.
    if (File_Exists(identity)) return NfCrypto_Init(&identity);
    const bool isReady = Folder_CreatePath(scratch.FolderPart()) && File_Replace(scratch, TextBytes("Test NF-525")) &&
                         NfCrypto_Init(&scratch);
    File_Delete(scratch);
    return isReady;
}

bool HasSold() {
    for (const auto& document : Table<DocumentRecord>())
        if (DocCounters_Get(document.Number) > 1) return true;
    return SystemData_GetCounter32(ReportPeriod::Day) != 0;
}

// A till that never had fiscal files. A technician names its owner first; where none can come it begins without one.
bool IsNew() {
    // Asked first, because an interrupted creation may have left some files, and the next line
    // would then take the till for an old one.
    if (NF525_CreationWasInterrupted()) return true;
    if (NF525_HasFiscalCsvFiles()) return false;
    NfRestaurantData owner;
    // A client without files is new in any case. Another till must not have sold yet, and where
    // support keys are present it waits until the owner's data can be read.
    return Till_IsClient() || (!HasSold() && (!SupportKeys_AreHere() || NF525_ReadRestaurantData(owner)));
}

void CreateFirstFiles() {
    NfRestaurantData owner = NfRestaurantData_New();
    FiscalLog silent;
    // Data already there is kept, else a blank record is written, as NF525_CreateFileSet refuses
    // to work without one. Its result is not needed here: the checks that follow find what is
    // missing.
    if (NF525_ReadRestaurantData(owner) || NF525_WriteRestaurantData(owner)) NF525_CreateFileSet("0", silent);
}

// Lives for one run. It refers to the caller's Held, so the lock must last as long as the object
// does.
class FileChecks {
public:
    FileChecks(const Held& held, FiscalLog& log) : Documents(held), Log(log) {}

    FiscalFault Run() {
        // The trail comes first because the later checks write their faults into it.
        if (!Step(TrailName(), &FileChecks::CheckTrail)) return FiscalFault::AuditTrail;
        if (Till_IsClient()) return FiscalFault::None; // its server keeps all others
        // An archive that was begun is finished before the documents are loaded.
        if (!NF525_FinishArchive(Documents)) {
            Critical("Archive Fiscal", "NEED RESTAURATION");
            return FiscalFault::Archive;
        }
        Step("Progressive Documents", nullptr); // the documents put them right
        if (!Step("Fiscal Data", &FileChecks::CheckDocuments)) return FiscalFault::Documents;
        // The order matters: CheckArchiveInfo reads Totals, which CheckGrandTotals loads.
        if (!Step("Grand Total", &FileChecks::CheckGrandTotals) || !Step("ArchiveInfo", &FileChecks::CheckArchiveInfo))
            return FiscalFault::GrandTotals;
        if (Taxes.HasWork) NF525_WriteOutOfWork({}); // the power may have gone right behind the day's first document
        TaxCounterRecord counters;
        // Taxes was filled while the documents were loaded, so this has to come last.
        return Taxes.Settle(Documents, counters) ? FiscalFault::None : FiscalFault::TaxCounters;
    }

private:
    static const char* TrailName() { return Till_IsClient() ? "Pista D'Audit" : "Piste D'Audit"; }

    bool Step(const char* name, bool (FileChecks::*check)()) {
        Log.Add(Stringx("Check for '|s'", {name}));
        // Without a check the step passes, and just its two lines are logged.
        if (check && !(this->*check)()) return false;
        Log.Add(Stringx("Check OK for '|s'", {name}));
        return true;
    }

    // Returns false so that a check can log and fail in one statement.
    bool Fail(const Stringx& line) {
        Log.Add(line, FiscalLog::Fault);
        return false;
    }

    // Whoever restored the files of a full disk would lose what it holds.
    bool Critical(const char* name, const char* advice) {
        Fail(Stringx("CRITICAL ERROR about '|s' file !!", {name}));
        // With a full disk the advice to restore is replaced.
        return Fail(LastTrouble == Trouble::DiskFull ? Word("disk full") : Stringx(advice));
    }

    // One that is damaged takes no row about it.
    bool CheckTrail() {
        const FileCheck check = NfAuditTrail.LoadChain(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
        if (check == FileCheck::Sound) return true;
        return Fail(
            Stringx(check == FileCheck::NotOpened ? "Not Found '|s'" : "Found any corruption in '|s'", {TrailName()}));
    }

    FileCheck LoadDocuments() {
        const auto take = [&](const DocumentLines& document) {
            Taxes.Take(document);
            return true;
        };
        // Loading can happen twice, before and after a rebuild. Without this reset the second pass
        // would count the older documents' taxes again.
        Taxes = {};
        FiscalDocuments_WalkOlder(take);
        return FiscalDocuments.Load(Documents, take);
    }

    bool CreateDocuments() {
        // The loss is noted even when a new file can be made.
        Note(AuditType::IntegrityFault, AuditCode::FiscalFileMissing);
        Log.Add("'Fiscal Data' file not found...", FiscalLog::Warning);
        if (FiscalDocuments.CreateFile(Documents)) {
            Log.Add("create new 'Fiscal Data' file");
            return true;
        }
        Note(AuditType::IntegrityFault, AuditCode::FiscalFileUnreadable);
        Fail("Impossible to create 'Fiscal Data' file !!");
        return Fail("Need Restauration");
    }

    bool CheckDocuments() {
        // A new file goes through the same load as an old one.
        if (!File_Exists(FiscalDocuments_File()) && !CreateDocuments()) return false;
        FileCheck check = LoadDocuments();
        if (check == FileCheck::BadSignature) {
            Note(AuditType::IntegrityFault, AuditCode::FiscalFileBadSignature);
            // One rebuild, then one more load. If that is sound the till goes on, with a single
            // row about the bad signature. If the rebuild fails, check still holds the bad
            // signature and the fault below is noted as well.
            if (FiscalDocuments.Rebuild(Documents)) check = LoadDocuments();
        }
        if (check == FileCheck::Sound) return true;
        Note(AuditType::IntegrityFault, AuditCode::FiscalFileUnreadable);
        return Critical("Fiscal Data", "Need Restauration");
    }

    bool CheckGrandTotals() {
        // Unlike the documents' file, a missing one is not made anew.
        if (!File_Exists(GrandTotal_File())) {
            Note(AuditType::IntegrityFault, AuditCode::GrandTotalMissing);
            Log.Add("'Grand Total' file not found...", FiscalLog::Warning);
            return Fail("NEED RESTAURATION");
        }
        if (GrandTotal_Load(Totals) != FileCheck::Sound) {
            Note(AuditType::IntegrityFault, AuditCode::GrandTotalBadSignature);
            return Critical("Grand Total", "NEED RESTAURATION");
        }
        NF525_CheckPeriodNumbers();
        return true;
    }

    // Before the first closing it holds nothing that could be lost.
    bool CheckArchiveInfo() {
        // With NextClosing at 1 a missing file is made again. At 2 there has been a closing, so
        // the check fails instead.
        if (!File_Exists(ArchiveInfo_File()) && Totals.NextClosing == 1) ArchiveInfo_Create();
        const auto row = ArchiveInfo_ReadLast();
        // The initial row needs no signature. A later one must pass IsSigned with the grand total
        // file.
        if (row && (row->IsInitial() || row->Swapped().IsSigned(GrandTotal_File()))) return true;
        return Critical("ArchiveInfo", "NEED RESTAURATION");
    }

    const Held& Documents;
    FiscalLog& Log;
    DocumentTaxes Taxes;
    GrandTotalState Totals;
};

bool CheckIdentity(FiscalLog& log) {
    NfRestaurantData shop{};
    log.Add("Check for Fiscal-Restaurant-Data");
    // The identity alone is not enough: one fiscal file at least must be there, and the log tells
    // the two cases apart.
    const bool isThere = NF525_ReadRestaurantData(shop), isSetUp = isThere && NF525_HasFiscalCsvFiles();
    if (isSetUp)
        log.Add("Check OK for 'Fiscal-Restaurant-Data'");
    else
        log.Add(isThere ? "Incorrectly inizialized NF525 configuration" : "Not found Fiscal-Restaurant-Data",
                FiscalLog::Fault);
    return isSetUp;
}

FiscalFault CheckFiles(FiscalLog& log) {
    const Held held(FiscalDocuments.Guard);
    const FiscalFault fault = FileChecks(held, log).Run();
    // With any other fault the trail was sound, and this block isn't set here.
    if (fault == FiscalFault::AuditTrail) FiscalDocuments.AwaitArchive(held, true); // they were not loaded
    return fault;
}

// The documents were not loaded: none may follow them.
FiscalStart Block(FiscalStart why) {
    // Saved as a fault of the documents, whatever the reason returned to the caller.
    SystemData_SetStateAndSave(FiscalFault::Documents);
    const Held held(FiscalDocuments.Guard);
    FiscalDocuments.AwaitArchive(held, true);
    return why;
}

// Other programs leave such a file; its first line tells more.
bool AuditEventFile(const Path& file, AuditType type, AuditCode code, bool hasNote = true) {
    const auto text = File_ReadText(file);
    if (!text) return false;
    // The file goes only after its row is written, so a failed row is tried again at the next
    // start. A client writes no row and simply drops the file.
    const bool isNoted = Till_IsClient() || NfAuditTrail.Append({type, code, "0", hasNote ? *text : ""});
    if (isNoted) File_Delete(file);
    return isNoted;
}

} // namespace

FiscalStart NF525_CheckFiscalFiles(FiscalLog& log) {
    if (!NF525_Init()) return FiscalStart::NoKeys;
    // Needed before the alignment, which moves the old trail into this folder.
    if (!Folder_CreatePath(Nf525_Folder(NfFolder::NextArchive))) return FiscalStart::NoKeys;
    const Alignment alignment = NF525_AlignFileSet();
    if (alignment == Alignment::NeedsDowngrade) return FiscalStart::NeedsDowngrade;
    if (alignment == Alignment::Failed || alignment == Alignment::Undone) return Block(FiscalStart::NotAligned);
    Folder_CreatePath(Nf525_Folder(NfFolder::Live));
    if (IsNew()) CreateFirstFiles();

    // A client goes on without an identity, as its server keeps the other files.
    if (!CheckIdentity(log) && !Till_IsClient()) return Block(FiscalStart::NeedsCompany);
    const FiscalFault fault = CheckFiles(log);
    // Written only on a change, which also clears an old fault once the files are sound again.
    if (fault != SystemData_Get().Nf525State) SystemData_SetStateAndSave(fault);
    NfGenericData_Load();
    if (fault != FiscalFault::None) return FiscalStart::Faulty;
    // Reached only with sound files, after the lock of CheckFiles is released.
    NF525_FinishOpenBills();
    log.Completed();
    return FiscalStart::Sound;
}

void NF525_AuditStart() {
    const Path upgraded = Nf525_Beside("NfSwUpgradeDone.txt");
    // The mark stays if the row can't be written, so the new release is noted at a later start.
    if (File_Exists(upgraded) &&
        NfAuditTrail.Append({AuditType::SoftwareVersion, AuditCode::None, "0", SoftwareRelease}))
        File_Delete(upgraded);
    Note(AuditType::TillStarted, AuditCode::None);
    AuditEventFile("\\FLASH Disk\\NF525_Backup_Event.log", AuditType::Backup, AuditCode::SystemSaved);
    // Restored data may bring other period numbers, so they are loaded again. A client also gets
    // true here, hence the second test.
    if (AuditEventFile("\\FLASH Disk\\NF525_Restore_Event.log", AuditType::Restore, AuditCode::SystemRestored) &&
        !Till_IsClient())
        NF525_LoadPeriodNumbers();
    // The content of this file is not put into the row.
    AuditEventFile("\\FLASH Disk\\NF525_SystemCrash.bin", AuditType::IntegrityFault, AuditCode::Crash, false);
}
