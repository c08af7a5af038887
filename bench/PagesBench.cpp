// Key pages of the demo shop: until one stands on the screen, and until all are made anew.
#include "TestRoot.h"
#include "bill/TrackStore.h"
#include "core/Hooks.h"
#include "core/file/DataFolders.h"
#include "core/store/PageStore.h"
#include "data/keys/KeyPages.h"
#include "data/records/Tables.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/FontSet.h"
#include "gui/keys/KeypadPage.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/table/TableMap.h"

#include <benchmark/benchmark.h>

namespace {

// Every table of the dining room is served.
class DemoShop {
public:
    // The order matters: the terminal's files are copied before the configuration is read from
    // them, the stores are set up before setup and tables are loaded, and the display starts
    // before key pages are made.
    DemoShop() {
        std::filesystem::copy(Q7R_TERMINAL, Root.Folder, std::filesystem::copy_options::recursive);
        Config_Load("\\Flash Disk\\Q7R", "Cfg", "config.cfg");
        SlotHead.Call = SystemData_GetCode;
        SetSlotHead.Call = SystemData_SetCode;
        PageStore_SetupAll();
        Setup_Load();
        SystemData_Load(DataFolder(DataFolders::Database) + "\\SystemData.bin");
        Tables_Load();
        TrackIndex_Startup();
        Fonts_CreateAll(0);
        App.StartDisplay(1024, 768, nullptr);
        // The pages are made once here, so that ShowPage times the showing and not the making.
        KeyLayers_RunPending(AllPages);
        for (uint16_t table = 1; table <= 24; table++) {
            // Zeroed rows are enough for a table to count as served: two of them and four covers.
            TrackRecord bill{};
            bill.RowCount = 2;
            bill.Covers = 4;
            Track_Save(0, table, bill);
        }
    }
    ~DemoShop() {
        // The store is closed while its folder still exists, since Root is destroyed only after
        // this body.
        PageStore_Close(MainStore);
        App.StopDisplay();
    }

private:
    TestRoot Root;
};

void ShowPage(benchmark::State& state, uint32_t request) {
    const DemoShop shop;
    KeypadLayoutRecord page;
    for (auto _ : state) {
        // The record from this call is handed on to the table map, so the order can't be changed.
        // The page of items takes the second step too.
        if (Keypad_DrawLayout(page, request) != PageDrawn::Yes) return state.SkipWithError("no such page");
        TableMap_DrawPage(page, 1);
    }
}
BENCHMARK_CAPTURE(ShowPage, OfItems, KeyPage::Default)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowPage, OfTables, KeyPage::Room)->Unit(benchmark::kMillisecond);

void MakeAllPagesAnew(benchmark::State& state) {
    const DemoShop shop;
    // The constructor has made these pages already, so each pass makes them over again.
    for (auto _ : state) KeyLayers_RunPending(AllPages);
}
BENCHMARK(MakeAllPagesAnew)->Unit(benchmark::kMillisecond);

} // namespace
