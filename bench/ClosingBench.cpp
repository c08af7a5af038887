// From the key that closes a coffee until the next one can be sold: its work in memory, and what it asks of the disk.
#include "core/store/PageStore.h"
#include "fiscal/Nf525.h"
#include "sale/close/ClosingShop.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

// What a sale has to wait for on a real disk.
struct CountingDisk : Disk {
    // From here on file calls come to this object, until the destructor takes it out again. It
    // must therefore live as long as the calls are to be counted.
    CountingDisk() { Disk_Use(this); }
    ~CountingDisk() override { Disk_Use(nullptr); }

    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        // Counts what was asked for, before the write and whatever its result.
        Bytes += static_cast<double>(bytes.size());
        return Disk::Write(file, bytes, at);
    }
    int Flush(int file) override {
        Count();
        return Disk::Flush(file);
    }
    int FlushFolder(std::string_view folder) override {
        Count();
        return Disk::FlushFolder(folder);
    }
    // Called before the flush itself, so it sees the paper as it was when the flush was asked for.
    // With Paper at 900, a flush while the printer's file has 900 bytes adds to both counters, and
    // one at 1200 bytes only to Flushes. A file that can't be measured counts as no paper yet.
    void Count() {
        Flushes++;
        std::error_code none;
        const auto paper = std::filesystem::file_size(Root_Folder() + "/host/devices/3.prn", none);
        if (none || paper == Paper) FlushesBeforePaper++;
    }
    void BeginSale() {
        std::error_code none;
        const auto paper = std::filesystem::file_size(Root_Folder() + "/host/devices/3.prn", none);
        // On an error file_size returns the largest number there is, so a missing file is noted as
        // 0.
        Paper = none ? 0 : paper;
    }

    double Bytes = 0, Flushes = 0, FlushesBeforePaper = 0;
    uintmax_t Paper = 0;
};

bool SellCoffee(ClosingShop& shop) {
    shop.Sell(PaperShop::Espresso);
    return shop.Close() == Finalised::Yes;
}

void ClosingASale(benchmark::State& state) {
    ClosingShop shop;
    // The books are closed while the disk is exchanged and opened again through the counting one.
    ClosingShop::CloseBooks();
    CountingDisk disk;
    ClosingShop::OpenBooks();
    // The first sale may do work that later ones don't, so it goes untimed and its counts are
    // wiped.
    SellCoffee(shop);
    disk.Bytes = disk.Flushes = disk.FlushesBeforePaper = 0;
    for (auto _ : state) {
        disk.BeginSale();
        if (!SellCoffee(shop)) return state.SkipWithError("not closed");
    }
    // The library divides these counters by the passes: 30 flushes in 10 sales are shown as 3.
    const auto perSale = benchmark::Counter::kAvgIterations;
    state.counters["bytes"] = {disk.Bytes, perSale};
    state.counters["flushes"] = {disk.Flushes, perSale};
    state.counters["before paper"] = {disk.FlushesBeforePaper, perSale};
}
BENCHMARK(ClosingASale)->Unit(benchmark::kMicrosecond);

double SizeOfBooks() {
    return static_cast<double>(File_GetSize(Nf525_Path(NfFolder::Live, "Fiscal.csv")) +
                               File_GetSize(PageStore_Path(static_cast<uint8_t>(Journal::Main))));
}

// Neither time nor memory grows with the day.
void AThousandSales(benchmark::State& state) {
    constexpr int sales = 100;
    ClosingShop shop;
    // These sales only fill the books. The runs with 0 and with 1000 of them should then show like
    // figures.
    for (int i = 0; i < state.range(0); i++) SellCoffee(shop);
    const auto before = mallinfo2().uordblks;
    const double size = SizeOfBooks();
    for (auto _ : state)
        for (int i = 0; i < sales; i++) SellCoffee(shop);
    // Dividing by the sales of one pass is right only because the benchmark is registered with a
    // single iteration.
    state.counters["books grown a sale"] = (SizeOfBooks() - size) / sales;
    // Both sides become double before the subtraction, since the unsigned difference would wrap if
    // less memory were in use than before.
    state.counters["memory grown"] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before);
}
BENCHMARK(AThousandSales)->Arg(0)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
