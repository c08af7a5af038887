// A till works on a table that its server keeps: over loopback, with the server on its own thread.
#include "FreePort.h"
#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "link/ServerLink.h"
#include "net/server/PosServer.h"
#include "platform/Registry.h"

#include <benchmark/benchmark.h>

namespace {

// Server and till live in one process. The table is stored and the port written to the registry
// before the server starts, and only then does the till connect and log on.
struct ServedTable : BillShop {
    static constexpr uint16_t Number = 4, Waiter = 1;

    ServedTable() {
        constexpr uint8_t till = 2;
        TrackIndex_Startup();
        // Thirty rows with the items 1 to 9 in turn, so row 9 has item 1 again. Bill is already
        // empty here, since members are initialised before this body runs.
        for (int n = 0; n < 30; n++) InsertRows(Bill, n, std::array{Item(1 + n % 9)});
        Track_SaveAsNumber(Bill, Number);
        const uint16_t port = FreePort();
        Registry_Write("Comm\\PosLink", "Port", std::to_string(port));
        Registry_Write("Comm\\PosLink", "ServicePort", "0");
        // This address must be the one that the till gives when it connects, the bytes 2, 0, 0, 0,
        // 0, 2.
        Registry_Write("Comm\\PosLink\\Known", "2", "02-00-00-00-00-02");
        PosServer_Start();
        Server().Connect({{127, 0, 0, 1}, port}, {2, 0, 0, 0, 0, till}, [](const LinkFrame&) {});
        Server().Ask<Net::LogOn>({till, 0, 0});
        Server().Send<Net::EnableLink>();
    }
    ~ServedTable() {
        // The till hangs up first, while the server still runs.
        Server().Close();
        PosServer_Stop();
    }

    // True only if an answer came and it carries a bill. The bill itself is dropped.
    static bool Open() {
        const auto opened = Server().Ask<Net::OpenBill>({Number, 0, Waiter, 0, 'G'});
        return opened && opened->Data;
    }

    TrackRecord Bill = EmptyBill();
};

void Link_OpenTable(benchmark::State& state) {
    const ServedTable table;
    for (auto _ : state) {
        if (!table.Open()) state.SkipWithError("not opened");
        // Gives the table back, so that the next pass can open it again.
        Server().Send<Net::ReleaseBill>({table.Number, 0, 0, 0});
    }
}
BENCHMARK(Link_OpenTable)->Unit(benchmark::kMillisecond)->UseRealTime();

void Link_OpenAndStoreTable(benchmark::State& state) {
    const ServedTable table;
    for (auto _ : state) {
        // What is stored is the fixture's own bill, not the one just received. If the table wasn't
        // opened nothing is sent, and the check below reports both failures.
        const auto stored = table.Open() ? Server().Ask<Net::SaveBill>({table.Number, 0, table.Waiter, 1, 1},
                                                                       table.Bill, {.Subcode = 1})
                                         : std::nullopt;
        if (!stored || !stored->Answer.IsAccepted()) state.SkipWithError("not stored");
    }
}
BENCHMARK(Link_OpenAndStoreTable)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
