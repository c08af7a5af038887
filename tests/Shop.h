// A shop for tests: a new main store on a disk of its own, with all tables in memory.
//
//     Shop shop;
//     shop.Put<GroupRecord>(5, "Drinks", [](GroupRecord& group) { group.MaxPrice = 1000; });
//     shop.Settings([](SetupRecord& settings) { settings.PosNumber = 3; });
#pragma once

#include "TestRoot.h"
#include "core/Hooks.h"
#include "data/records/Tables.h"
#include "data/records/Waiters.h"
#include "data/store/NewStore.h"
#include "data/system/SystemData.h"
#include "data/table/Table.h"

#include <stdexcept>

class Shop {
public:
    static constexpr const char* DataFolder = "\\Flash Disk\\Q7R\\Dati\\Interna";

    Shop() {
        std::filesystem::create_directories(Root.Folder + "/Flash Disk/Q7R/Dati/Interna");
        const Path folder = DataFolder;
        SetupRecord settings{};
        settings.PosNumber = 1;
        Need(Store_CreateEmpty(folder + "\\Flash_Int.FLS", settings, SmallTables));
        Setup_Use(settings);
        Need(SystemData_Load(folder + "\\SystemData.bin"));
        SlotHead.Call = SystemData_GetCode;
        SetSlotHead.Call = SystemData_SetCode;
        PageStore_Attach(MainStore, folder + "\\Flash_Int.FLS");
        Need(PageStore_Open(MainStore));
        Tables_Load();
        Tables_CreateMissing();
        CWaiterCursor().LoadCacheAndRewrite(); // their names as after a start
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
    static void Need(bool done) {
        if (!done) throw std::runtime_error("the test's shop cannot be written");
    }

    //                                      items                              customers                 macros
    static constexpr Capacities SmallTables{600, 99, 30, 99, 30, 99, 99, 100, 20, 99, 20, 100, 0,  20,  99,
                                            50,  9,  9,  99, 0,  0,  0,  0,   0,  0,  0,  0,   40, 850, 200};
};
