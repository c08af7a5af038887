// A shop for tests: a new main store on a disk of its own, with all tables in memory.
//
//     Shop shop;
//     shop.Put<GroupRecord>(5, "Drinks", [](GroupRecord& group) { group.MaxPrice = 1000; });
//     shop.Settings([](SetupRecord& settings) { settings.PosNumber = 3; });
#pragma once

#include "TestRoot.h"
#include "core/Hooks.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/store/TableRecord.h"
#include "data/records/Tables.h"
#include "data/records/Waiters.h"
#include "data/store/NewStore.h"
#include "data/system/SystemData.h"

#include <stdexcept>

class Shop {
public:
    static constexpr const char* DataFolder = "\\Flash Disk\\Q7R\\Dati\\Interna";

    explicit Shop(const Capacities& tables = SmallTables) {
        UseFolders();
        SetupRecord settings{};
        settings.PosNumber = 1;
        Need(Store_CreateEmpty(StoreFile(), settings, tables));
        Start();
        Tables_CreateMissing();
        CWaiterCursor().LoadCacheAndRewrite(); // their names as after a start
    }

    // With the files that lie in the root now, as the till does when it is switched on.
    static void Start() {
        SlotHead.Call = SystemData_GetCode;
        SetSlotHead.Call = SystemData_SetCode;
        Need(PageStore_SetupAll());
        Need(Setup_Load());
        Need(SystemData_Load(Path(DataFolder) + "\\SystemData.bin"));
        Tables_Load();
    }

    // A record of zeros but for its name and what fill sets.
    template<class R> void Put(uint16_t n, std::string_view name, auto fill) {
        R record{};
        constexpr TableInfo traits = TableTraits<R>;
        Stringx(name).CopyToBuffer(reinterpret_cast<char*>(&record) + traits.NameAt, traits.NameLength, '\0');
        fill(record);
        Put(n, record);
    }
    template<class R> void Put(uint16_t n, std::string_view name = {}) {
        Put<R>(n, name, [](R&) {});
    }
    template<class R> void Put(uint16_t n, const R& record) {
        TableCursor<R> cursor;
        cursor.Record = record;
        Need(cursor.Write(n));
    }

    void Settings(auto change) {
        SetupRecord settings = Setup();
        change(settings);
        Setup_Use(settings);
    }

    const TestRoot Root;

private:
    static void UseFolders() {
        const std::pair<DataFolders, const char*> folders[] = {
            {DataFolders::Database, "Dati\\Interna"}, {DataFolders::Import, "Dati\\Import"},
            {DataFolders::Export, "Dati\\Export"},    {DataFolders::Journal, "Dati\\EJ"},
            {DataFolders::Tracks, "Dati\\Tracks"},    {DataFolders::Networking, "Dati\\Networking"},
            {DataFolders::Documents, "Doc"},          {DataFolders::Reports, "Report"},
        };
        ConfigRecord config{};
        Path("\\Flash Disk\\Q7R").CopyTo(config.Root, '\0');
        for (const auto& [folder, name] : folders) {
            const Path path = Path("\\Flash Disk\\Q7R\\") + name;
            path.CopyTo(config.Folders[static_cast<int>(folder)], '\0');
            Need(Folder_CreatePath(path));
        }
        Config_Use(config);
    }
    static Path StoreFile() { return Path(DataFolder) + "\\Flash_Int.FLS"; }
    static void Need(bool done) {
        if (!done) throw std::runtime_error("the test's shop cannot be read or written");
    }

    // By the places of the layout: items, groups, waiters ...
    static constexpr Capacities SmallTables{600, 99, 30, 99, 30, 99, 99, 100, 20, 99, 20, 100, 0,  20,  99,
                                            50,  9,  9,  99, 0,  0,  0,  0,   0,  0,  0,  0,   40, 850, 200};
};
