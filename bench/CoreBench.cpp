/*
 * Times receipt formatting and record reading beside snprintf and pread, and the loading of all
 * tables by itself. The benchmarks of records and tables share one shop, which FullShop fills with
 * 3000 items at its first call. They call it before they ask the setup where the items begin.
 */
#include "Shop.h"
#include "data/items/PluCursor.h"

#include <benchmark/benchmark.h>

#include <fcntl.h>
#include <unistd.h>

namespace {

// One line of a receipt, 42 columns.
void ReceiptLine(benchmark::State& state) {
    char line[TemplateRoom];
    const Stringx name = "Cappuccino";
    int32_t amount = 350;
    for (auto _ : state) {
        // The amount changes in each pass, so that no pass formats quite the same line.
        Template_Expand(line, "|3i x |22a|4S% |9E", {2, name, "22", amount++});
        benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(ReceiptLine);

void ReceiptLineBySnprintf(benchmark::State& state) {
    char line[TemplateRoom];
    const std::string name = "Cappuccino";
    int32_t amount = 350;
    for (auto _ : state) {
        // The amount is in hundredths: 350 gives 3 and 50, printed as "3,50" with spaces before
        // it.
        snprintf(line, sizeof line, "%-3d x %-22.22s%4s%% %6d,%02d", 2, name.c_str(), "22", amount / 100, amount % 100);
        amount++;
        benchmark::DoNotOptimize(line);
    }
}
BENCHMARK(ReceiptLineBySnprintf);

constexpr int Items = 3000;

Shop& FullShop() {
    // The shop is never deleted, so it serves every later call and no destructor runs for it at
    // exit.
    static Shop& shop = *[] {
        auto* made = new Shop(DefaultCapacities);
        const StoreBatch batch;
        for (uint16_t n = 1; n <= Items; n++) made->Put<PluRecord>(n, "An item");
        return made;
    }();
    return shop;
}

void ItemRecords(benchmark::State& state) {
    FullShop();
    // TableRec_Read gets the items' first page and a number that starts at 1; the reading by pread
    // counts from 0.
    const uint16_t first = Setup().Tables.Pairs[ItemPair].First;
    PluRecord item;
    for (auto _ : state)
        for (uint16_t n = 1; n <= Items; n++)
            if (!TableRec_Read(first, n, RoomOf(item))) state.SkipWithError("no record");
}
BENCHMARK(ItemRecords)->Unit(benchmark::kMicrosecond);

void ItemRecordsByPread(benchmark::State& state) {
    const std::string path = Path_OnHost((Path(Shop::DataFolder) + "\\Flash_Int.FLS").View());
    FullShop();
    const int file = open(path.c_str(), O_RDONLY);
    // Each page holds three records and they don't cross its end. Counted from 0, record 7 is in
    // the third page, first + 2, as its second record. If the size of PluRecord changes, the
    // threes below must be checked.
    const size_t first = Setup().Tables.Pairs[ItemPair].First;
    PluRecord item;
    for (auto _ : state)
        for (size_t n = 0; n < Items; n++)
            if (pread(file, &item, sizeof item, static_cast<off_t>((first + n / 3) * PageSize + n % 3 * sizeof item)) <=
                0)
                state.SkipWithError("no record");
    close(file);
}
BENCHMARK(ItemRecordsByPread)->Unit(benchmark::kMicrosecond);

void LoadAllTables(benchmark::State& state) {
    FullShop();
    for (auto _ : state) Tables_Load();
}
BENCHMARK(LoadAllTables)->Unit(benchmark::kMillisecond);

} // namespace
