/*
 * Ends a journal's period. Journal_PlanExport fixes date, time and number, from which the file
 * names are made, and Journal_ExportPeriod carries the plan out: it copies the journal, writes the
 * pages and their list, and creates the journal anew when that has succeeded. The archive of the
 * main journal is made afterwards by PackClosedJournals, in the worker or at once. The raw copies
 * of closed journals are the sign that an archive is still due, so they are deleted after it has
 * been verified. The Packing lock keeps exporting, packing and dropping apart.
 */
#include "journal/export/PeriodExport.h"

#include "core/DateTime.h"
#include "core/archive/FolderArchive.h"
#include "core/file/FileSystem.h"
#include "core/file/TextLines.h"
#include "core/sync/Worker.h"
#include "data/records/Texts.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "journal/export/PageExport.h"
#include "journal/export/TextDump.h"
#include "journal/store/BillRecords.h"
#include "journal/store/Maintenance.h"
#include "journal/xml/XmlExport.h"

namespace {

using namespace JournalExported;

constexpr int Attempts = 3;
constexpr uint8_t AsText = 1, CopiedOut = 2; // variants of the journal
constexpr const char *ListName = "EJ_DownLoadData.txt", *RequestName = "EJ_DownLoadRequest.txt";

struct [[gnu::packed]] DownloadRequest {
    char Mark[20];
    uint8_t Unused20[4];
    uint16_t Crc;
};

Path FolderOf(Journal journal) { return Journal_Path(journal).FolderPart(); }
const char* PrefixOf(Journal journal) { return journal == Journal::Main ? "EJ" : "TGFE"; }
Path In(const Path& folder, const Stringx& name) { return folder + "\\" + name.View(); }

Path NamedExportFolder() {
    TextSetupRecord texts{};
    return Table_Read(1, texts) ? Text(texts.JournalExportFolder) : "";
}

Path ExportFolder(Journal journal) {
    const Path named = journal == Journal::Main ? NamedExportFolder() : "";
    return named.IsEmpty() ? FolderOf(journal) : named;
}

std::vector<FolderEntry> Exports(const Path& folder, const char* prefix) {
    return Folder_Entries(Path("|t\\|s_*.FLS", {folder, prefix}), Files);
}

// The number begins behind the prefix and its underscore: in "EJ_00012.FLS" it is read from
// position 3 and gives 12. A folder without exports gives 0.
uint32_t HighestExport(const Path& folder, const char* prefix) {
    int32_t highest = 0;
    for (const FolderEntry& file : Exports(folder, prefix))
        highest = std::max(highest, file.Name.ToLong(static_cast<uint16_t>(std::string_view(prefix).size() + 1)));
    return static_cast<uint32_t>(highest);
}

// Exports that were brought back into the folder take their numbers behind the others.
void Journal_RenumberExports() {
    const Path folder = ExportFolder(Journal::Main);
    uint32_t next = HighestExport(folder, "EJ") + 1;
    std::vector<FolderEntry> waiting = Exports(folder, "XEJ");
    std::ranges::reverse(waiting);
    for (const FolderEntry& file : waiting) File_MoveNew(file.Full(), Path("|t\\EJ_|5#.FLS", {folder, next++}));
}

bool HasTextDump() {
    constexpr Region countries[] = {Region::France, Region::Portugal, Region::Spain, Region::Sweden};
    return Setup().JournalVariant == AsText && std::ranges::find(countries, Setup().Country) != std::end(countries);
}

// All exports of a journal lie in one archive, the new one holds all that the older ones did.
bool PackExports(Journal journal, const Stringx& title, const std::stop_token& stop = {}) {
    const Path folder = FolderOf(journal);
    std::vector<Path> files;
    // The list may name exports that are no longer in this folder; they are passed over.
    for (const Stringx& name : File_ReadLines(In(folder, ListName)))
        if (File_Exists(In(folder, name))) files.push_back(In(folder, name));
    files.push_back(In(folder, ListName));
    for (const char* pattern : {"*.raw", "*.bad", "*.log"})
        for (const FolderEntry& file : Folder_Entries(In(folder, pattern), Files)) files.push_back(file.Full());

    const Path unproven = In(folder, title + ".tmp"), packed = In(folder, title + ".Qgz");
    FolderArchive archive(FolderArchive::Quick); // it grows with every day
    const bool isSound = archive.Open(unproven, true) &&
                         std::ranges::all_of(files, [&](const Path& file) { return archive.AddPath(file); }) &&
                         archive.Commit(stop) && archive.Open(unproven) && archive.Verify(stop);
    // The file must be closed before it can be moved or deleted.
    archive.Close();
    if (!isSound || !File_Move(unproven, packed)) {
        File_Delete(unproven);
        return false;
    }
    for (const FolderEntry& older : Folder_Entries(In(folder, Stringx("|s*.qgz", {PrefixOf(journal)})), Files))
        if (!older.Name.IsSame(packed.FileName().View())) File_Delete(older.Full());
    Files_Delete(In(folder, "EJ*.log"));
    return true;
}

// "EJ02_261231_235900_000365.raw": the copy of a closed journal stays until an archive holds its export.
constexpr const char* CopiesOfClosed = "EJ??_*.raw";

Lock Packing; // of the exports and their archive; taken before the journal's
std::stop_source EndOfPacking;
std::optional<Worker> Packer;

// Without copies there is nothing to do, which counts as success. When packing fails or is stopped
// the copies stay, and the next call begins again with them.
bool PackClosedJournals(const std::stop_token& stop = {}) {
    const Held held(Packing);
    const Path folder = FolderOf(Journal::Main);
    const std::vector<FolderEntry> copies = Folder_Entries(In(folder, CopiesOfClosed), Files);
    if (copies.empty()) return true;
    // Counts on the entries coming in the order of their names, which puts the latest date last
    // for one till. The archive is named after that copy without its last part, such as
    // "EJ02_261231_235900".
    const Stringx& newest = copies.back().Name;
    if (!PackExports(Journal::Main, newest.Left(newest.FindLast("_")), stop)) return false;
    for (const FolderEntry& copy : copies) File_Delete(copy.Full());
    return true;
}

class PeriodExport {
public:
    // The members are built in the order of their declaration, and the later ones need the
    // earlier: Folder comes from File, Copy from Folder and Stamped. For export 12 Numbered ends
    // in "EJ_00012", to which Attempt adds the endings.
    PeriodExport(const Held& held, const JournalExportPlan& plan)
        : Guard(held), Plan(plan), IsMain(plan.Store == Journal::Main), File(Journal_Path(plan.Store)),
          Folder(File.FolderPart()),
          Stamped("|s|2#_|6#_|6#", {PrefixOf(plan.Store), Setup().PosNumber, +plan.Date, +plan.Time}),
          Copy(In(Folder, Stringx("|s_|6#.raw", {Stamped, +plan.ZNumber}))),
          Numbered(In(Folder, Stringx("|s_|5#", {PrefixOf(plan.Store), +plan.ExportNumber}))) {}

    uint8_t Run() {
        const Path requestFile = In(Folder, RequestName);
        DownloadRequest request{};
        // Without a request there is nothing to export; the journal goes on and the result is
        // Done.
        if (Plan.OnRequest && !File_Exists(requestFile)) return Done;
        if (Plan.OnRequest && !Record_Load(requestFile, request)) return BadRequest;
        Journal_NextNumber(Guard, Plan.Store); // makes it when it is missing, and cuts a torn end off

        bool isExported = false;
        // Failed pages or a failed list are tried up to three times. A failed copy ends the loop
        // at once.
        for (int attempt = 0; attempt < Attempts && !isExported && Status != NoCopy; attempt++) {
            isExported = Attempt(Stringx("|s", {request.Mark}));
            if (!isExported) Files_Delete(Numbered + ".*");
        }
        if (!isExported) {
            // A copy that stayed would be taken by PackClosedJournals for that of a closed
            // journal. The journal itself isn't created anew here and goes on with its records.
            File_Delete(Copy);
            return Status;
        }
        File_Delete(requestFile);
        // When the XML package fails, the return comes before Journal_Create, so the journal still
        // has its records for another run with the same plan.
        if (IsMain && !ExportMain()) return NoXml;
        return Journal_Create(Guard, Plan.Store) ? Status : +NoCopy;
    }

private:
    bool Fail(uint8_t what) {
        Status |= what;
        return false;
    }

    bool Attempt(const Stringx& mark) {
        // Drops what an earlier attempt has added to the status.
        Status = Done;
        const Path raw = Numbered + ".raw", pages = Numbered + ".FLS";
        if (!ToCard(File, Copy.FileName())) Status |= JournalNotOnCard;
        // Two copies, since the download mark is written into the numbered one. The other stays as
        // the journal was.
        if (!File_CopyAndVerify(Copy, File) || !File_CopyAndVerify(raw, File)) {
            Status = NoCopy;
            return false;
        }
        Pages = Journal_WriteDownloadMark(Guard, Plan.Store, raw, mark) ? Journal_ExportPages(pages, raw)
                                                                        : PageExport::Failed;
        if (Pages == PageExport::Failed) return Fail(NoPages);
        if (!ToCard(pages, Copy.FileTitle() + ".fls")) Status |= ExportNotOnCard;
        if (!WriteList(pages.FileName())) return Fail(NoList);
        // The worker packs the main journal alone, so the others get their archive here, and the
        // outcome doesn't change the status.
        if (!IsMain) PackExports(Plan.Store, Stamped);
        return true;
    }

    // Without a card nothing fails.
    bool ToCard(const Path& file, const Stringx& name, const char* kind = "EJ") const {
        if (!IsMain || !StorageCard_IsUsable()) return true;
        // The date without its day names the month's folder: 261231 / 100 gives 2612.
        const Path month("|s\\|s\\|4#", {CardBackupRoot, kind, Plan.Date / 100});
        return Folder_CreatePath(month) && File_CopyAndVerify(In(month, name), file);
    }

    bool WriteList(const Stringx& newest) const {
        std::string list;
        // The newest is left out of the loop and added at the end, so it stands in the list once
        // and last, whichever folder it lies in.
        for (const FolderEntry& file : Exports(ExportFolder(Plan.Store), PrefixOf(Plan.Store)))
            if (!file.Name.IsSame(newest.View())) list += Stringx("|u\n", {file.Name}).View();
        return File_Replace(In(Folder, ListName), TextBytes(list.append(newest.View()) + '\n'));
    }

    bool ExportMain() {
        const Path repaired = File + ".tmp";
        // A damaged journal is replaced by its repaired copy before the text and the XML are made
        // from it. The journal must then be looked at anew, as the file beneath it is another one.
        if (Pages == PageExport::Damaged && Journal_RepairCopy(repaired, File) && File_Move(repaired, File))
            Journal_LookAnew(Guard, Plan.Store);
        if (Plan.OnRequest) return true;
        if (HasTextDump()) WriteText();
        if (!Till_IsServer() && !GfeXml_IsEnabled()) return true;
        const auto package = GfeXml_Export(File, {Plan.ZNumber, Plan.Date, Plan.Time});
        if (!package) return false;
        for (const Path& file : {*package + ".zip", *package + ".sha1"}) ToCard(file, file.FileName(), "XmlExportBkp");
        return true;
    }

    void WriteText() const {
        const Stringx name("KRT|2#_|6#_|6#_|6#.txt", {Setup().PosNumber, +Plan.Date, +Plan.Time, +Plan.ZNumber});
        if (File_Replace(In(Folder, name), TextBytes(JournalDump_Text(File))) && Setup().JournalCopy == 1)
            ToCard(In(Folder, name), name);
    }

    // Guard and Plan are references, so the lock and the plan must outlive this object. Guard is
    // passed on to the journal functions that want to see the lock held.
    const Held& Guard;
    const JournalExportPlan& Plan;
    const bool IsMain;
    const Path File, Folder;
    const Stringx Stamped; // the till, the date and the time
    const Path Copy, Numbered;
    PageExport Pages = PageExport::Failed;
    uint8_t Status = Done;
};

} // namespace

// Exports that were brought back get their numbers first, so that they count here. Both folders
// are searched: with 12 as the highest in one and 14 in the other, the new export is number 15.
JournalExportPlan Journal_PlanExport(Journal journal, uint32_t zNumber, bool onRequest) {
    if (journal == Journal::Main) Journal_RenumberExports();
    const char* prefix = PrefixOf(journal);
    const uint32_t last =
        std::max(HighestExport(ExportFolder(journal), prefix), HighestExport(FolderOf(journal), prefix));
    return {journal, zNumber, Date_TodayYYMMDD(), static_cast<uint32_t>(Time_NowHHMMSS()), last + 1, onRequest};
}

uint8_t Journal_ExportPeriod(const JournalExportPlan& plan) {
    if (Journal_Path(plan.Store).IsEmpty()) return Done; // this till keeps none for training
    // Both locks end with this block, before PackClosedJournals takes Packing for itself.
    const uint8_t status = [&] {
        const Held packing(Packing), held(JournalLock);
        return PeriodExport(held, plan).Run();
    }();
    Journal_CheckFull();
    // A missing card copy doesn't count against the export: 0x41 passes, while 0x09, with NoPages
    // in it, doesn't.
    const bool isExported = status == (status & (Done | JournalNotOnCard | ExportNotOnCard));
    if (isExported && Setup().JournalVariant == CopiedOut)
        return PackClosedJournals() && EjExport_CopyOut(plan.Store) ? status : status | NotCopiedOut;
    if (Packer) Packer->Wake();
    return status;
}

void JournalPacking_Start() {
    // A stop source that was asked to stop stays so, hence a new one for each start. The worker is
    // woken at once for copies that an earlier run has left.
    EndOfPacking = {};
    Packer.emplace([stop = EndOfPacking.get_token()] { PackClosedJournals(stop); }).Wake();
}

void JournalPacking_Stop() {
    // The stop is asked for first, so that packing under way can end early when the worker is
    // taken down.
    EndOfPacking.request_stop();
    Packer.reset();
}

bool JournalPacking_Finish() { return PackClosedJournals(); }

void Journal_DropExports(Journal journal) {
    if (Journal_Path(journal).IsEmpty()) return;
    const Held held(Packing);
    const Path folder = FolderOf(journal);
    // The pattern "EJ_*.raw" below finds the numbered copies but not these, which have the till's
    // number right behind "EJ".
    if (journal == Journal::Main) Files_Delete(In(folder, CopiesOfClosed));
    for (const char* exports : {"|s_*.FLS", "|s_*.raw", "*.qgz", "*.txt"})
        Files_Delete(In(folder, Stringx(exports, {PrefixOf(journal)})));
}

bool EjExport_CopyOut(Journal journal, const Path& target) {
    const Path from = FolderOf(journal), to = target.IsEmpty() ? NamedExportFolder() : target;
    if (to.IsEmpty() || !Folder_CreatePath(to)) return false;
    if (to.IsSame(from.View())) return true;
    std::vector<Stringx> names = File_ReadLines(In(from, ListName));
    for (const FolderEntry& archive : Folder_Entries(In(from, Stringx("|s*.qgz", {PrefixOf(journal)})), Files))
        names.push_back(archive.Name);
    // Names that aren't plain or have no file here are passed over without failing. The first copy
    // that fails ends the run.
    return std::ranges::all_of(names, [&](const Stringx& name) {
        const bool isHere = Name_IsPlain(name.View()) && File_Exists(In(from, name));
        return !isHere || File_CopyAndVerify(In(to, name), In(from, name));
    });
}
