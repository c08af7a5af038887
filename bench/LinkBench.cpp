// A till opens a table that its server keeps, and lets it go: over loopback, with the server on its own thread.
#include "net/client/ServerLink.h"
#include "net/link/Addresses.h"
#include "net/server/PosServer.h"
#include "platform/Registry.h"
#include "sale/bill/Bills.h"
#include "sale/bill/TrackStore.h"

#include <benchmark/benchmark.h>

namespace {

void Link_OpenTable(benchmark::State& state) {
    constexpr uint16_t table = 4, waiter = 1;
    constexpr uint8_t till = 2;
    const BillShop shop;
    TrackRecord bill = EmptyBill();
    for (int n = 0; n < 30; n++) InsertRows(bill, n, std::array{Item(1 + n % 9)});
    Track_SaveAsNumber(bill, table);
    const uint16_t port = TcpListener(NetAddress{}).Port();
    Registry_Write("Comm\\PosLink", "Port", std::to_string(port));
    Registry_Write("Comm\\PosLink", "ServicePort", "0");
    PosServer_Start();
    Server().Connect({{127, 0, 0, 1}, port}, {2, 0, 0, 0, 0, till}, [](const LinkFrame&) {});
    Server().Ask<Net::LogOn>({till, 0});
    Server().Send<Net::EnableLink>();
    for (auto _ : state) {
        const auto opened = Server().Ask<Net::OpenBill>({table, 0, waiter, 0, 'G'});
        if (!opened || !opened->Data) state.SkipWithError("not opened");
        Server().Send<Net::ReleaseBill>({table, 0, 0, 0});
    }
    Server().Close();
    PosServer_Stop();
}
BENCHMARK(Link_OpenTable)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
