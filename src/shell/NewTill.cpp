#include "shell/NewTill.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/ServiceRanges.h"
#include "data/records/Tables.h"
#include "data/store/NewStore.h"
#include "data/system/SystemData.h"

static SetupRecord FirstSettings() {
    SetupRecord settings{};
    settings.PosNumber = 1;
    settings.StatusBarItems = 0x7F;
    settings.LogonMode = Logon::Manual; // it has no reader for keys yet
    settings.DynamicKeyPages = 1;
    settings.JournalCopy = 1; // what the card doesn't hold is lost with the till's disk
    settings.Language = UiLanguage::English;
    settings.Country = Region::France;
    settings.JournalKind = JournalType::Main;
    settings.JournalExportTime1 = NoExportTime;
    settings.JournalExportTime2 = NoExportTime;
    settings.JournalExportTime3 = NoExportTime;
    settings.JournalExportTime4 = NoExportTime;
    settings.FiscalYearStart = 101;
    // Those of France, what is eaten here first: a new item has the first one.
    constexpr std::pair<char, uint16_t> rates[] = {{'A', 1000}, {'B', 2000}, {'C', 550}, {'D', 210}};
    for (size_t i = 0; const auto& [letter, rate] : rates) {
        settings.VatIndexChars[i] = letter;
        settings.VatRates[i++] = rate;
    }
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

void NewTill_Fill() {
    Tables_CreateMissing();
    Keypad_CreateMissing();
    SystemData_SetStatusBits(AllPages); // the start page composes those of the groups
}
