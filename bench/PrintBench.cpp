// A guest waits from the payment key until the paper moves. The printers are connections on this machine.
#include "FakeDevice.h"
#include "core/ports/PortTable.h"
#include "print/documents/PaperShop.h"
#include "print/documents/PrintDocument.h"

#include <atomic>
#include <benchmark/benchmark.h>
#include <chrono>

namespace {

using Clock = std::chrono::steady_clock;

// Zero means that nothing has come yet. It is atomic because the printer's side sets it while the
// benchmark resets and reads it.
std::atomic<Clock::rep> FirstByte = 0; // of the text, when it arrived; the questions for the state come before it

// Plays a printer that is always ready. Each question has three bytes and is answered with one, so
// "\x10\x04\x04" gives "\x12" and leaves the buffer empty. Text stays in the buffer until the next
// question is cut out, and goes with it.
std::optional<std::string> ReadyPrinter(std::string& arrived) {
    std::string reply;
    // A question whose third byte hasn't arrived ends the loop and stays in the buffer for the
    // next call.
    for (size_t at; (at = arrived.find("\x10\x04")) != std::string::npos && at + 2 < arrived.size(); reply += '\x12') {
        // Anything in front of the question is text, so the time is taken before both are erased.
        // Later text of the same receipt doesn't change it.
        if (at > 0 && FirstByte == 0) FirstByte = Clock::now().time_since_epoch().count();
        arrived.erase(0, at + 3);
    }
    if (!arrived.empty() && FirstByte == 0) FirstByte = Clock::now().time_since_epoch().count();
    return reply;
}

// Puts the receipt printer on network port 1. The device is a member, so it already exists when
// the constructor's body stores the printer.
struct NetworkShop : PaperShop {
    NetworkShop() {
        Put<PrinterRecord>(ReceiptPrinter, "Receipts", [](PrinterRecord& printer) {
            printer.PortType = static_cast<uint8_t>(PortKind::Lan);
            printer.Port = 1;
        });
    }
    FakeDevice Printer{false, ReadyPrinter};
};

// Its receipt has 30 lines between the rules.
TrackRecord LongDinner() {
    // Rows are added at the end until there are 30, two each of the items 1 to 6 in turn. The
    // totals are made once, after the last row.
    TrackRecord bill = PaperBill({});
    while (bill.RowCount < 30) {
        const TrackRow row = Sold(static_cast<uint16_t>(1 + bill.RowCount % 6), 2);
        InsertRows(bill, bill.RowCount, {&row, 1});
    }
    Track_Recompute(bill);
    return bill;
}

void ReceiptUntilItsFirstByte(benchmark::State& state) {
    const NetworkShop shop;
    TrackRecord bill = LongDinner();
    for (auto _ : state) {
        // Must come before the printing, or the time of the previous receipt would stay and be
        // used again.
        FirstByte = 0;
        const auto start = Clock::now().time_since_epoch().count();
        if (!WasPrinted(Print_Document(bill, DocumentCode{1}).Result)) state.SkipWithError("not printed");
        // Only the wait for the first byte counts; what Print_Document does after it is left out.
        // Both times are ticks of the same steady clock, so their difference is a duration.
        state.SetIterationTime(std::chrono::duration<double>(Clock::duration(FirstByte - start)).count());
    }
}
BENCHMARK(ReceiptUntilItsFirstByte)->UseManualTime()->Unit(benchmark::kMicrosecond);

void HundredReceipts(benchmark::State& state) {
    const NetworkShop shop;
    TrackRecord bill = LongDinner();
    for (auto _ : state)
        for (int i = 0; i < 100; i++)
            if (!WasPrinted(Print_Document(bill, DocumentCode{1}).Result)) state.SkipWithError("not printed");
}
BENCHMARK(HundredReceipts)->UseRealTime()->Unit(benchmark::kMillisecond);

// The same bytes without a till: a connection for each receipt, and the questions that tell that it is on paper.
void HundredReceiptsStraight(benchmark::State& state) {
    const NetworkShop shop;
    // The text is made once, outside the timed loop, so only the connection and the bytes are
    // measured.
    const std::string text = Document_Text(LongDinner(), PrinterType::Thermal, DocumentCode{1});
    // Only the port is taken from the target, the digits after the colon: "host:5000" gives 5000.
    // The address is always this machine's loopback.
    const std::string target = Port_Target(PortBank::Lan, 1);
    sockaddr_in address{AF_INET,
                        htons(static_cast<uint16_t>(std::stoi(target.substr(target.find(':') + 1)))),
                        {htonl(INADDR_LOOPBACK)},
                        {}};
    for (auto _ : state)
        for (int i = 0; i < 100; i++) {
            // TCP keeps the order of the bytes, so the answer to the question at the end shows
            // that the text before it has arrived. Without the read, the time would end with the
            // sending.
            const int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
            char answer;
            if (connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
                write(line, text.data(), text.size()) < 0 || write(line, "\x10\x04\x04", 3) < 0 ||
                read(line, &answer, 1) != 1)
                state.SkipWithError("not written");
            close(line);
        }
}
BENCHMARK(HundredReceiptsStraight)->UseRealTime()->Unit(benchmark::kMillisecond);

void OrderToTheKitchen(benchmark::State& state) {
    const PaperShop shop;
    for (auto _ : state) {
        // Made anew in each pass, within the timed part, so that nothing an order may note in the
        // bill carries over to the next.
        TrackRecord bill = LongDinner();
        if (!WasPrinted(Print_Document(bill, DocumentCode::Order).Result)) state.SkipWithError("not printed");
    }
}
BENCHMARK(OrderToTheKitchen)->UseRealTime()->Unit(benchmark::kMicrosecond);

} // namespace
