/*
 * Puts the fiscal files back from an archive. The archive is opened and checked, its owner
 * compared with the till's, and a new live folder assembled beside the old one; the two are then
 * swapped under the lock of the documents. After that the archives of the card return to the
 * store, and the document numbers are raised from all archives of the running year. Nothing in the
 * live folder is touched before the swap, so an archive that is refused earlier leaves it as it
 * was.
 */
#include "fiscal/archive/Recovery.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/PeriodTaxes.h"
#include "fiscal/store/YearNumbers.h"

namespace {

// Nothing: the archive is another shop's. A till that has begun without a company gets the archive's.
std::optional<NfRestaurantData> OwnerWith(const ScratchFolder& archived) {
    NfRestaurantData ours{}, theirs{};
    if (!NF525_ReadRestaurantData(ours) || !NF525_ReadRestaurantData(theirs, archived / "NFRestaurant.dat")) return {};
    // A record with the same text as a new one means that no company was entered yet. Otherwise
    // the till's own data are kept and the archive's serve for comparison only.
    if (NfRestaurantData_Text(ours) == NfRestaurantData_Text(NfRestaurantData_New())) return theirs;
    return NfRestaurantData_Differs(ours, theirs) ? std::nullopt : std::optional(ours);
}

// The card may have come with the shop, and holds the books of its former owner, too.
bool IsOfFormerOwner(const ScratchFolder& archived) {
    // If either record can't be read, the archive isn't taken for a former owner's.
    NfRestaurantData ours{}, theirs{};
    return NF525_ReadRestaurantData(ours) && NF525_ReadRestaurantData(theirs, archived / "NFRestaurant.dat") &&
           NfRestaurantData_AreTwoShops(ours, theirs);
}

// Must put everything into the folder that the live one needs, as it takes its place whole. The
// record of an unfinished closure isn't taken over. The file of documents begins with its header
// alone, since those of the archive are closed.
bool Assemble(const ScratchFolder& next, const ScratchFolder& archived, const ArchiveInfoRow& row,
              NfRestaurantData& owner) {
    constexpr const char* taken[] = {"PisteDaudit.csv", "DocumentProg.csv", "GrandTotal.csv"};
    return NF525_WriteRestaurantData(owner, next / "NFRestaurant.dat") &&
           ArchiveInfo_Write(row.Swapped(), next / ArchiveInfoName) &&
           std::ranges::all_of(taken,
                               [&](const char* name) { return File_CopyAndVerify(next / name, archived / name); }) &&
           File_Replace(next / "Fiscal.csv", TextBytes(FiscalFile_Header()));
}

// The two folders change places in one step.
bool PutInPlace(const ScratchFolder& next) {
    // Held until everything is loaded again, so no document is written with the old chain or the
    // old counters.
    const Held held(FiscalDocuments.Guard);
    const Path live = Nf525_Folder(NfFolder::Live);
    if (TheDisk().Swap(next.Folder.View(), live.View()) < 0) return false;
    TheDisk().FlushFolder(live.FolderPart().View());
    // An archive that was still due belonged to the files now swapped out.
    FiscalDocuments.AwaitArchive(held, false);
    NfAuditTrail.LoadChain(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
    PeriodTaxes_Reset(held);
    // The till stands as after a yearly closing, so NF525_FiscalYearChange doesn't ask for another
    // one before the numbers may begin anew.
    NF525_WriteOutOfWork(ReportPeriod::Year);
    NfGenericData_SetMonth(static_cast<uint8_t>(Clock_ReadPacked().Month));
    return NF525_LoadPeriodNumbers() &&
           FiscalDocuments.Load(held, [](const DocumentLines&) { return true; }) == FileCheck::Sound;
}

constexpr size_t StampAt = sizeof "ArchiveFiscal_J00000_" - 1; // in an archive's name

// The newest first.
std::vector<FolderEntry> AllArchives() {
    const auto byStamp = [](const FolderEntry& archive) { // a day, its month and its year may close within a second
        return std::pair(archive.Name.View().substr(StampAt), archive.Name.View());
    };
    std::vector<FolderEntry> archives;
    for (const Path& store : {Nf525_Folder(NfFolder::ArchiveStore), Nf525_CardStore()})
        for (const FolderEntry& archive : Folder_Entries(store + "\\ArchiveFiscal_*.zip", Files | Deep))
            if (archive.Name.Length() > StampAt) archives.push_back(archive);
    std::ranges::sort(archives, std::greater(), byStamp);
    // The same archive may be in the store and on the card. Equal names stand side by side after
    // the sorting, and one of them stays, no matter which.
    const auto copies = std::ranges::unique(archives, {}, byStamp);
    archives.erase(copies.begin(), copies.end());
    return archives;
}

// The numbers begin anew some time after a year is closed, not with its closing.
bool IsOfThisYear(const ScratchFolder& archived) {
    // If a record can't be read, the archive counts as one of this year, and the search for
    // numbers goes on.
    NfRestaurantData ours{}, then{};
    return !NF525_ReadRestaurantData(ours) || !NF525_ReadRestaurantData(then, archived / "NFRestaurant.dat") ||
           then.NextYearChange == ours.NextYearChange;
}

// A new disk has none of them, and an inspector asks for all.
void BringArchivesBack() {
    const Path store = Nf525_Folder(NfFolder::ArchiveStore);
    if (!Folder_CreatePath(store)) return;
    for (const FolderEntry& archive : Folder_Entries(Nf525_CardStore() + "\\ArchiveFiscal_*.zip", Files | Deep)) {
        const Path here = store + "\\" + archive.Name.View();
        const ScratchFolder opened("NFTMP1");
        // The cheap question comes first: an archive that is already here isn't opened at all.
        if (!File_Exists(here) && NF525_OpenArchive(archive.Full(), opened.Folder) == ArchiveCheck::Sound &&
            !IsOfFormerOwner(opened))
            File_CopyAndVerify(here, archive.Full());
    }
}

ArchiveCheck Recover(const Path& archive, Stringx& note) {
    // Both folders stay in use to the end. What is called from here unpacks under other names,
    // NFTMP1 and NFTMPZIP.
    const ScratchFolder archived("NFRecovery"), next("NFDataTmp");
    if (const ArchiveCheck check = NF525_OpenArchive(archive, archived.Folder); check != ArchiveCheck::Sound)
        return check;
    auto owner = OwnerWith(archived);
    if (!owner) return ArchiveCheck::Foreign;
    const auto row = ArchiveInfo_ReadLast(archived / ArchiveInfoName);
    if (!row || !Assemble(next, archived, *row, *owner) || !PutInPlace(next)) return ArchiveCheck::Damaged;
    // Only after the swap: the test for a former owner reads the live record, which on a till
    // without a company has just come from the archive.
    BringArchivesBack();
    NF525_RecoverDocumentNumbers();
    note += Stringx("|s|l;|l;|l;",
                    {row->Text(), SystemData_GetCounter32(ReportPeriod::Day),
                     SystemData_GetCounter32(ReportPeriod::Month), SystemData_GetCounter32(ReportPeriod::Year)})
                .View();
    return ArchiveCheck::Sound;
}

} // namespace

bool NF525_HasNewerArchive(const Path& archive) {
    constexpr int stampLength = 12;
    const auto stampOf = [](const Stringx& name) { return std::string(name.Mid(StampAt, stampLength).View()); };
    const std::vector<FolderEntry> archives = AllArchives();
    // Twelve digits of equal length compare as text like the times they stand for. Archives of the
    // same second are not newer than each other.
    return !archives.empty() && stampOf(archives[0].Name) > stampOf(archive.FileName());
}

// Each archive tells the numbers of its own period only.
void NF525_RecoverDocumentNumbers() {
    // The lock lasts for this statement only and isn't held while the archives are unpacked.
    DocumentProgressives last = FiscalDocuments.LastNumbers(Held(FiscalDocuments.Guard));
    for (const FolderEntry& archive : AllArchives()) {
        const ScratchFolder opened("NFTMP1");
        if (NF525_OpenArchive(archive.Full(), opened.Folder) != ArchiveCheck::Sound || IsOfFormerOwner(opened))
            continue;
        // The archives come newest first. A yearly one with another year of change was sealed
        // before the numbers began anew, so it and all older ones belong to an earlier series, and
        // their higher numbers must not be merged.
        if (archive.Name.View().starts_with("ArchiveFiscal_A") && !IsOfThisYear(opened)) break;
        if (DocumentProgressives ofPeriod; ofPeriod.Read(opened / "DocumentProg.csv")) last.Merge(ofPeriod);
    }
    YearNumbers_Keep(last);
    // Of the merged numbers only those under this till's own PosNumber go into its counters.
    DocCounters_Raise([&](uint16_t document) { return last.Get({Setup().PosNumber, document}); });
}

ArchiveCheck NF525_RecoverFromArchive(const Path& archive) {
    Stringx note = archive.FileName() + ";";
    const ArchiveCheck result = Recover(archive, note);
    const bool isDone = result == ArchiveCheck::Sound;
    if (isDone) SystemData_SetStateAndSave(FiscalFault::None);
    // Written after the recovery, whatever its result. When it succeeded, the chain of the
    // recovered trail is already loaded, and the row continues that one.
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::Restore, NoOperator,
                     isDone ? AuditCode::FiscalDataRecovered : AuditCode::RecoveryFailed, note);
    return result;
}
