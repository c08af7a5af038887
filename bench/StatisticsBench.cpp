// A bill goes into some 20 statistics files; its guest waits for the flushes.
#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "core/file/File.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatBatch.h"

#include <benchmark/benchmark.h>

namespace {

// On a real disk: in memory a flush costs nothing.
class DiskShop {
public:
    // Memory is built before this body runs, so its folder is there to copy. The process id in the
    // name keeps two runs at the same time apart.
    DiskShop() : Folder(std::filesystem::temp_directory_path() / ("q7r-bench-" + std::to_string(getpid()))) {
        std::filesystem::copy(Memory.Root.Folder, Folder, std::filesystem::copy_options::recursive);
        Root_Set(Folder);
        Shop::Start();
        Statistics_Start();
    }
    ~DiskShop() {
        // The root goes back to Memory's folder before the copy is removed: Memory is destroyed
        // only after this body.
        Statistics_Stop();
        Root_Set(Memory.Root.Folder);
        std::filesystem::remove_all(Folder);
    }

private:
    const BillShop Memory;
    const std::string Folder;
};

// Items 1 to 9 come in turn, so row 9 holds item 1 again. The payment needs the total of the first
// recompute, and the second takes the payment in. With 3 items it stands in row 3.
TrackRecord Bill(int items, uint16_t payment) {
    TrackRecord bill = EmptyBill();
    for (int i = 0; i < items; i++) {
        const TrackRow row = Item(1 + i % 9);
        InsertRows(bill, i, {&row, 1});
    }
    Track_Recompute(bill);
    TrackRow paid = Row(RowType::Payment, payment, bill.RunningTotal);
    paid.Sent = payment == BillShop::Cash;
    paid.Commission = 1;
    InsertRows(bill, items, {&paid, 1});
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    bill.DocumentType = 1;
    bill.EntryTerminal = 1;
    return bill;
}

void BookBill(benchmark::State& state) {
    const DiskShop shop;
    TrackRecord bill = Bill(static_cast<int>(state.range(0)), BillShop::Voucher);
    for (auto _ : state) {
        bill.CloseStamp++;
        if (!Statistics_BookBill(bill)) state.SkipWithError("not booked");
    }
}
// Real time, since a thread that waits for the disk uses hardly any processor time.
BENCHMARK(BookBill)->Arg(3)->Arg(200)->UseRealTime();

void BookCashBill(benchmark::State& state) { // the drawer's total stands elsewhere
    const DiskShop shop;
    TrackRecord bill = Bill(3, BillShop::Cash);
    for (auto _ : state) {
        bill.CloseStamp++;
        if (!Statistics_BookBill(bill)) state.SkipWithError("not booked");
    }
}
BENCHMARK(BookCashBill)->UseRealTime();

void FlushOfABill(benchmark::State& state) { // what the disk alone takes for its changes
    const DiskShop shop;
    const Path path = "\\Flash Disk\\flush";
    File_Replace(path, Buffer(1024 * 1024));
    _CFile file;
    file.Open(path, ShareRead);
    const Buffer changes(2000, 1);
    for (auto _ : state) {
        file.Write(changes);
        file.Flush();
        // After 501 writes of 2000 bytes the position is 1,002,000 and goes back to 0. So the
        // writes stay within the 1,048,576 bytes laid out before the loop, and the file never
        // grows.
        if (uint32_t at; file.Tell(at) && at > 1000000) file.Seek(0);
    }
}
BENCHMARK(FlushOfABill)->UseRealTime();

} // namespace
