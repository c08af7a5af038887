// What the signed books cost.
#include "fiscal/FiscalShop.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/store/PeriodTaxes.h"

#include <benchmark/benchmark.h>

namespace {

TrackRecord Sale() {
    return ClosedBill({Item(1), Item(2, 2), Item(3), Row(RowType::Payment, BillShop::Cash, 2000)}, 1);
}

void SignOneDocument(benchmark::State& state) {
    // The shop is made before the timed loop; the string of 200 characters is built within it and
    // counts.
    const FiscalShop shop;
    for (auto _ : state) benchmark::DoNotOptimize(NfCrypto_SignBuffer(std::string(200, 'x')));
}
BENCHMARK(SignOneDocument);

void SellAll(benchmark::State& state) {
    for (auto _ : state) {
        // The bill is made within the loop, so that no pass registers one that an earlier pass has
        // already handed over. Its cost is part of the time.
        TrackRecord bill = Sale();
        if (!NF525_RegisterDocument(bill, FiscalKind::Sale)) state.SkipWithError("refused");
    }
}

void RegisterInMemory(benchmark::State& state) {
    const FiscalShop shop;
    SellAll(state);
}
BENCHMARK(RegisterInMemory);

// With the flushes that it needs
void RegisterOnDisk(benchmark::State& state) {
    const FiscalShop shop;
    const std::string folder = std::filesystem::temp_directory_path() / "q7r-bench";
    // Clears what an interrupted run may have left, so that the copy starts from an empty place.
    std::filesystem::remove_all(folder);
    std::filesystem::copy(shop.Root.Folder, folder, std::filesystem::copy_options::recursive);
    Root_Set(folder);
    SellAll(state);
    // The root goes back before the copy is deleted and before the shop is destroyed, so that
    // neither leaves it pointing at a missing folder.
    Root_Set(shop.Root.Folder);
    std::filesystem::remove_all(folder);
}
BENCHMARK(RegisterOnDisk)->UseRealTime();

// A year of sales in one file, which no closing has archived
void StartWithDocuments(benchmark::State& state) {
    const FiscalShop shop;
    const Path path = Nf525_Path(NfFolder::Live, "Fiscal.csv");
    TrackRecord bill = Sale();
    // One real document is registered and read back as the pattern for all the others, so the rows
    // have the form that the program itself writes.
    NF525_RegisterDocument(bill, FiscalKind::Sale);
    DocumentLines document;
    DocumentReader(path).Next(document);
    const auto bytes = File_Read(path);
    std::string text(bytes->begin(), bytes->end());
    // The header ends with the first line break, and the 2 keeps that break with it. It is written
    // once, the rows after it many times.
    const size_t header = text.find("\r\n") + 2;
    const std::vector<Stringx> rows = Stringx(text.substr(header)).Split('\n', false);
    std::string file = text.substr(0, header);
    int uid = 1;
    for (int i = 0; i < state.range(0); ++i) {
        for (const Stringx& row : rows) {
            // The first two characters stay and the field after them gets a new number: a row that
            // began "X;57;" begins "X;1;" as the first one. The number goes up with each row, not
            // with each document, so no two rows share it.
            const size_t end = row.View().find(';', 2);
            file.append(row.View().substr(0, 2)).append(std::to_string(uid++)).append(row.View().substr(end)) += '\n';
        }
    }
    // The last document goes on with the chain, so that the start finds nothing to mend.
    File_Replace(path, {reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    for (auto _ : state) {
        // Load takes the held lock as an argument, so each pass locks anew and the locking is
        // timed as well.
        const Held held(FiscalDocuments.Guard);
        DocumentTaxes taxes;
        benchmark::DoNotOptimize(FiscalDocuments.Load(held, [&](const DocumentLines& document) {
            taxes.Take(document);
            return true;
        }));
    }
    state.counters["MB"] = static_cast<double>(file.size()) / 1e6;
}
BENCHMARK(StartWithDocuments)->Arg(1000)->Arg(300000)->Unit(benchmark::kMillisecond);

} // namespace
