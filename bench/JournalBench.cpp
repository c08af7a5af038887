// What the journal adds to closing a bill, beside writing its bytes to the disk, and finding a document of last month.
#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"

#include <benchmark/benchmark.h>

namespace {

constexpr uint16_t Receipt = 1;

// A shop with the one waiter, item, payment and document that the bills below need.
struct JournalShop : Shop {
    JournalShop() {
        // The lock is handed over as proof that it is held, and stays held until the constructor
        // ends. Each benchmark makes its own shop in the same process, so the journal has to be
        // looked at afresh.
        const Held held(JournalLock);
        Journal_LookAnew(held, Journal::Main);
        Put<WaiterRecord>(1, "Anna");
        Put<PluRecord>(1, "Coffee");
        Put<PaymentRecord>(PaymentCash, "Cash");
        Put<DocumentRecord>(Receipt, "Receipt");
    }
};

// The last row is the payment and the others are items: five rows are four items and a payment.
// The number goes into CloseStamp, by which a found bill can be told from the rest.
TrackRecord Bill(int rows, uint32_t number) {
    TrackRecord bill{};
    bill.Waiter = bill.WaiterSlots[0] = 1;
    bill.DocumentType = Receipt;
    bill.CloseStamp = number;
    for (int i = 0; i < rows; i++) {
        TrackRow& row = bill.Row[bill.RowCount++];
        row.Type = i + 1 < rows ? RowType::Item : RowType::Payment;
        row.Item = row.Quantity = 1;
        row.Amount = 250;
    }
    return bill;
}

void JournallingABill(benchmark::State& state) {
    const JournalShop shop;
    // The same bill is written in every pass, so the journal grows while the time is taken.
    TrackRecord bill = Bill(static_cast<int>(state.range(0)), 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore));
}
BENCHMARK(JournallingABill)->Arg(5)->Arg(30)->Arg(210)->Unit(benchmark::kMicrosecond);

// On the disk itself: what no till can save.
void FlushingItsBytes(benchmark::State& state) {
    const std::string before = Root_Folder();
    std::string folder = (std::filesystem::temp_directory_path() / "q7r-XXXXXX").string();
    // mkdtemp replaces the six X in the string itself, so folder holds the real name from here on.
    if (!mkdtemp(folder.data())) return state.SkipWithError("no folder");
    std::filesystem::create_directory(folder + "/Flash Disk");
    Root_Set(folder);
    // Two records for each row and eight more: 18 for 5 rows, 428 for 210.
    const Buffer bytes(sizeof(JournalRecord) * (2 * static_cast<size_t>(state.range(0)) + 8));
    for (auto _ : state) benchmark::DoNotOptimize(File_Append("\\Flash Disk\\EJ.FLS", bytes));
    // The root goes back before its folder is deleted.
    Root_Set(before);
    std::filesystem::remove_all(folder);
}
BENCHMARK(FlushingItsBytes)->Arg(5)->Arg(30)->Arg(210)->Unit(benchmark::kMicrosecond);

void FindingADocumentOfLastMonth(benchmark::State& state) {
    constexpr uint32_t documents = 10'000;
    const JournalShop shop;
    // The bills are written before the timed loop. The one looked for is the first of them, with
    // 9,999 written after it.
    for (uint32_t number = 1; number <= documents; number++) {
        TrackRecord bill = Bill(8, number);
        Journal_WriteTrack(bill, JournalMode::Bill, Journal::Main, MainStore);
    }
    for (auto _ : state) {
        const auto found = Journal_FindDocument(Journal::Main, {1, Receipt, 1});
        // A find alone isn't enough: the stamp shows that it is the first bill and not another
        // one.
        if (!found || found->Bill.CloseStamp != 1) return state.SkipWithError("not found");
    }
}
BENCHMARK(FindingADocumentOfLastMonth)->Unit(benchmark::kMillisecond);

} // namespace
