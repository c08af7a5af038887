#include "shell/NewTill.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/records/ServiceRanges.h"
#include "data/store/NewStore.h"

static SetupRecord FirstSettings() {
    SetupRecord settings{};
    settings.PosNumber = 1;
    settings.StatusBarItems = 0x7F;
    settings.Language = UiLanguage::English;
    settings.Country = Region::France;
    settings.JournalKind = JournalType::Main;
    settings.JournalExportTime1 = NoExportTime;
    settings.JournalExportTime2 = NoExportTime;
    settings.JournalExportTime3 = NoExportTime;
    settings.JournalExportTime4 = NoExportTime;
    settings.FiscalYearStart = 101;
    return settings;
}

Path SystemDataFile() { return DataFolder(DataFolders::Database) + "\\SystemData.bin"; }

// Where there are counters there was a shop: its store got lost, and an empty one must not take its place.
bool NewTill_IsOne() { return File_GetSize(PageStore_Path(MainStore)) < 0 && File_GetSize(SystemDataFile()) < 0; }

bool NewTill_Create() {
    SetupRecord settings = FirstSettings();
    ServiceRanges::BeginShop();
    return Store_CreateEmpty(PageStore_Path(MainStore), settings) && PageStore_Open(MainStore);
}
