#include "service/MasterReset.h"
#include "bill/SaleInHand.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "data/cards/CardBackup.h"
#include "data/records/Justificatifs.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "fiscal/store/YearNumbers.h"
#include "journal/export/PeriodExport.h"
#include "journal/store/Maintenance.h"
#include "journal/xml/XmlExport.h"
#include "net/client/Away.h"
#include "reports/WaiterLog.h"
#include "reports/archive/ReportArchive.h"
#include "reports/stats/StatUpkeep.h"
#include "reports/stats/TrainingData.h"

namespace {

bool DeleteFilesBut(const Path& folder, const char* kept = "") {
    bool done = true;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*", Look::Files))
        if (!Stringx("|U", {file.Name}).MatchWildcard(kept)) done &= File_Delete(file.Full());
    return done;
}

bool PurgeAllBills() {
    constexpr uint8_t everyKind = 255;
    bool done = true;
    SaleInHand_Forget();
    for (uint8_t kind = 0; kind <= TrackKinds; kind++) done &= Track_PurgeKind(0, kind);
    return Track_PurgeKind(0, everyKind) && done;
}

bool ResetStatistics() {
    bool done = true;
    for (const StatSite site : {StatSite::Till, StatSite::Shop}) {
        File_Delete(CashMovements_File(site));
        for (const bool training : {false, true}) {
            for (const Path& folder : CSetupList::Of(training, site).AllFolders())
                if (!folder.IsEmpty() && Folder_Exists(folder)) done &= StatFolder_Reset(folder);
        }
    }
    Files_Delete(DataFolder(DataFolders::Reports) + "\\Deposits.*");
    Folder_Delete(WaiterLog_Folder());
    return Folder_Empty(ReportArchive_Root(ArchiveSite::Till)) && done;
}

bool ResetJournals(bool hasTraining) {
    JournalPacking_Finish(); // or it would bring the old journals back
    bool done = DeleteFilesBut(DataFolder(DataFolders::Journal), "EJ.FLS");
    for (const Path& packages : {GfeXml_QueueFolder(), GfeXml_StoreFolder()}) done &= Folder_Empty(packages);
    Journal_DropExports(Journal::Training);
    if (Setup().JournalKind != JournalType::None) done &= Journal_CreateFile(Journal::Main);
    if (hasTraining) done &= Journal_CreateFile(Journal::Training);
    return done;
}

// Beside the store lie promotions, labels and counters that are no sales: only what is known to be of a day goes.
bool EmptyWorkFolders() {
    File_Delete(DataFolder(DataFolders::Database) + "\\TicketUsedToday.bin");
    Justificatif_ClearRecords(); // the documents of the next shop get the same numbers
    Files_Delete(DataFolder(DataFolders::Database) + "\\Alarm_*.don");
    bool done = DeleteFilesBut(DataFolder(DataFolders::Import), "*.HZQ");
    for (const DataFolders folder : {DataFolders::Export, DataFolders::Summaries})
        done &= DeleteFilesBut(DataFolder(folder));
    return done;
}

bool ResetCounters() {
    return DocCounters_Reset() && YearNumbers_Forget() && SystemData_Change([](SystemDataRecord& data) {
               for (int kind = 0; kind < TrackKinds; kind++) {
                   data.PrinterCounters[kind] = 1;
                   data.BillCounters[kind] = 0;
                   data.OrderCounters[kind] = 1;
               }
               for (auto& counter : data.ReportCounters) counter = 0;
               data.DrawerCashTotal = 0;
               data.Sequence = 0;
           });
}

bool BeginAnew() {
    SetupEdit settings;
    settings->ReportResetByte = 0;
    settings->FirstSetupDone = 0;
    return settings.Save();
}

} // namespace

// Each step is taken, whatever became of those before it.
bool Report_ResetAll() {
    const bool hasTraining = TrainingData_Prepare();
    Away_Forget(); // or its next shop would hear of what guests have paid with in this one
    const bool steps[] = {PurgeAllBills(),    ResetStatistics(), ResetJournals(hasTraining),
                          EmptyWorkFolders(), Cards_Clear(),     ResetCounters(),
                          BeginAnew()};
    Stock().Reload(); // no bill holds any of it now
    return Stock().SaveZeroLevels() && std::ranges::count(steps, false) == 0;
}
