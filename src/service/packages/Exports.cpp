#include "service/packages/Exports.h"

#include "core/DateTime.h"
#include "core/archive/FolderArchive.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/store/PageStore.h"
#include "data/store/ImportFile.h"
#include "data/system/SetupRecord.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/JournalFile.h"

static bool ExportStore_Build() { return ImportData_Write(PageStore_Path(ExportStore)).has_value(); }

bool Journal_BackupToFolder(const Path& folder) {
    const Path target("|tQ7R_BACKUP_EJ_|2#_|6#_|6#", {folder, Setup().PosNumber, Date_TodayYYMMDD(), Time_NowHHMMSS()});
    const Held held(JournalLock);
    return Folder_Create(target) && File_CopyAndVerify(target + "\\EJ.fls", Journal_Path(Journal::Main));
}

std::optional<Path> Journal_LatestArchive(Journal journal) {
    const Path folder = Journal_Path(journal).FolderPart();
    if (folder.IsEmpty()) return {};
    const auto all = Folder_Entries(folder + (journal == Journal::Main ? "\\EJ*.Qgz" : "\\TGFE*.Qgz"), Files);
    if (all.empty()) return {};
    return all.back().Full();
}

ArchiveCopy Journal_CopyLatestArchive(Journal journal, const Path& folder) {
    if (!JournalPacking_Finish()) return ArchiveCopy::Failed;
    const auto latest = Journal_LatestArchive(journal);
    if (!latest) return ArchiveCopy::NoneThere;
    const bool copied = File_CopyAndVerify(folder + latest->FileName().View(), *latest);
    return copied ? ArchiveCopy::Done : ArchiveCopy::Failed;
}

bool DataExport_ToFolder(const Path& folder) {
    constexpr const char* name = "Q7R_EXPORT.Qgz";
    const Path packed = DataFolder(DataFolders::Export) + "\\" + name;
    FolderArchive archive(FolderArchive::Quick);
    const bool done = ExportStore_Build() && archive.Open(packed, true) &&
                      archive.AddPath(PageStore_Path(ExportStore)) && archive.Commit() &&
                      File_CopyAndVerify(folder + name, packed);
    File_Delete(packed);
    File_Delete(PageStore_Path(ExportStore));
    return done;
}
