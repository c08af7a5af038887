// Opens the demo shop on a terminal that has no shop yet. Later its names follow the language of the till.
#include "Shop.h"

#include "core/Hooks.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/ServiceRanges.h"
#include "data/records/Tables.h"
#include "data/store/NewStore.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "platform/Paths.h"

#include <cstdio>
#include <fstream>

static SetupRecord NewSettings() {
    constexpr uint8_t BoardOutput = 11;
    SetupRecord settings{};
    settings.PosNumber = 1;
    settings.StatusBarItems = 0x7F;
    settings.LogonMode = Logon::Manual;
    settings.Country = Region::France;
    settings.Language = UiLanguage::English;
    settings.DynamicKeyPages = 1;
    settings.FirstSetupDone = 1;
    settings.JournalKind = JournalType::Main;
    settings.JournalCopy = 1;
    settings.StartingHour = 500;
    settings.Drawer1Port = BoardOutput;
    return settings;
}

static bool OpenNewStore(const Path& store, const Path& counters, SetupRecord settings) {
    if (!Store_CreateEmpty(store, settings)) return false;
    Setup_Use(settings);
    SlotHead.Call = SystemData_GetCode;
    SetSlotHead.Call = SystemData_SetCode;
    PageStore_Attach(MainStore, store);
    return SystemData_Load(counters) && PageStore_Open(MainStore);
}

// Else they would be stored without a letter: waiters couldn't sign in, and the books named no company.
static void ExpectWesternLetters(const std::filesystem::path& source) {
    const auto expect = [](const Statement& line, const std::string& text) {
        if (!text.empty() && TerminalText(text).empty())
            Complain(line.At, text + " isn't written in Western letters, or the file isn't saved as UTF-8");
    };
    for (const Statement& line : Source_Read(source)) {
        for (const std::string& word : line.Words) expect(line, word);
        for (const auto& setting : line.Settings) expect(line, setting.second);
    }
}

// False: nothing of it is on the disk.
static bool FillTables(const std::filesystem::path& shop) {
    StoreBatch batch;
    Tables_Load();
    Tables_CreateMissing();
    Shop_PutTexts(shop / "settings.txt");
    Shop_PutRecords(shop / "records.txt");
    Shop_PutItems(shop / "items.txt");
    ServiceRanges::BeginShop();
    const bool hasPages = Keypad_CreateMissing();
    return batch.Commit() && hasPages && SystemData_SetStatusBits(AllPages); // the first start composes the sales pages
}

// When somebody has chosen another language on the till, and only then: what the owner writes himself stays.
static void FollowLanguage(const std::filesystem::path& shop, const Path& counters) {
    const std::filesystem::path mark = Root_Folder() + "/host/shop-language";
    int before = static_cast<int>(UiLanguage::English);
    std::ifstream(mark) >> before;
    if (!Root_Claim() || !PageStore_SetupAll() || !Setup_Load()) return;
    const UiLanguage chosen = Setup().Language;
    const bool isNew = static_cast<int>(chosen) != before && !Till_IsClient(); // a client has its server's names
    if (isNew && Shop_Rename(shop, chosen, Shop_IsDemo(shop / "settings.txt"))) {
        if (SystemData_Load(counters)) SystemData_NextCycle(); // so that clients fetch the names
        std::ofstream(mark) << static_cast<int>(chosen) << '\n';
    }
    PageStore_Close(MainStore);
}

int main(int count, char** arguments) {
    if (count != 3) {
        fprintf(stderr, "makeshop FLASH ROOT: opens the demo shop on the terminal whose files lie in ROOT\n");
        return 2;
    }
    const std::filesystem::path shop = std::filesystem::path(arguments[1]) / "shop";
    Root_Set(arguments[2]);
    if (!Config_Load("\\Flash Disk\\Q7R", "Cfg", "config.cfg")) {
        fprintf(stderr, "makeshop: %s has no flash disk; makeflash comes first\n", arguments[2]);
        return 1;
    }
    // Counters without a store tell of a shop whose store got lost: that is for the till to say.
    const Path folder = DataFolder(DataFolders::Database);
    const Path store = folder + "\\Flash_Int.FLS", counters = folder + "\\SystemData.bin";
    if (Disk_Look(store.View()) || Disk_Look(counters.View())) return FollowLanguage(shop, counters), 0;
    SetupRecord settings = NewSettings();
    for (const char* file : {"settings.txt", "records.txt", "items.txt"}) ExpectWesternLetters(shop / file);
    Shop_TakeSettings(shop / "settings.txt", settings);
    // Under other names until all of it is there
    const Path newStore = store + ".new", newCounters = counters + ".new";
    File_Delete(newCounters);
    bool isFilled = OpenNewStore(newStore, newCounters, settings) && FillTables(shop);
    isFilled &= PageStore_Close(MainStore);
    File_Delete(newStore + ".log");
    // Last: a company that is written stays, also when the owner has corrected it before the next start.
    if (isFilled && Complaints() == 0) Shop_PutCompany(shop / "settings.txt");
    if (isFilled && Complaints() == 0 && File_Move(newStore, store) && File_Move(newCounters, counters)) return 0;
    if (Complaints() == 0) fprintf(stderr, "makeshop: %s: files cannot be written there\n", arguments[2]);
    File_Delete(newCounters);
    File_Delete(newStore);
    return 1;
}
