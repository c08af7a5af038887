// Switching the till on: until its start screen can be touched, with 10,000 items and 10,000 customers.
#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Customers.h"
#include "data/system/SetupEdit.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>

namespace {

constexpr uint16_t Records = 10'000;

// The usual capacities, with room for 10,000 records in the two tables that the shop fills.
Capacities BigTables() {
    Capacities tables = DefaultCapacities;
    tables[ItemPair] = tables[CustomerPair] = Records;
    return tables;
}

// A shop as in the tests, on the flash disk of the demo terminal
class BigShop : public Shop {
public:
    BigShop() : Shop(BigTables()) {
        namespace fs = std::filesystem;
        // Files that the shop has already made are kept, and only the missing ones come from the
        // demo terminal.
        fs::copy(Q7R_TERMINAL "/Flash Disk/Q7R", Root.Folder + "/Flash Disk/Q7R",
                 fs::copy_options::recursive | fs::copy_options::skip_existing);
        const StoreBatch batch;
        for (uint16_t n = 1; n <= Records; n++) {
            Put<PluRecord>(n, "Item " + std::to_string(n));
            // 7919 shares no factor with 10,000, so each number from 0 to 9999 occurs once but out
            // of order: customer 1 gets 7919 and customer 2 gets 5838.
            Put<CustomerRecord>(n, "Customer " + std::to_string(n * 7919 % Records));
        }
        SetupEdit settings;
        settings->FirstSetupDone = 1;
    }
    ~BigShop() { PageStore_Close(MainStore); }
};

struct Started {
    double Seconds = 0, Megabytes = 0;
};

// Starts bench_till, which lies beside this program, and reads two numbers from its output: the
// time at which it was ready and its memory.
Started StartOnce(const std::string& root) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "bench_till";
    // The steady clock is the same for all processes of a Linux machine, so the child's time can
    // be compared with this one: 500.0 before and 500.8 printed make 0.8 seconds. The start of the
    // shell is included.
    const std::chrono::duration<double> before = std::chrono::steady_clock::now().time_since_epoch();
    FILE* till = popen(("Q7R_ROOT='" + root + "' '" + program + "'").c_str(), "r");
    Started started;
    const bool isUp = till && fscanf(till, "%lf %lf", &started.Seconds, &started.Megabytes) == 2;
    // Waits for the child to end, so that two tills never run side by side.
    if (till) pclose(till);
    // Unless both numbers were read the result is all zero, which SwitchingOn takes as a failed
    // start.
    return isUp ? Started{started.Seconds - before.count(), started.Megabytes} : Started{};
}

void SwitchingOn(benchmark::State& state) {
    // Filling the shop is slow, so it is made once and kept until the program ends.
    static const BigShop shop;
    double most = 0;
    for (auto _ : state) {
        const Started started = StartOnce(shop.Root.Folder);
        if (started.Seconds == 0) return state.SkipWithError("the till doesn't start");
        state.SetIterationTime(started.Seconds);
        // Memory is shown as the highest of the passes, not as their average.
        most = std::max(most, started.Megabytes);
    }
    state.counters["MB"] = most;
}
BENCHMARK(SwitchingOn)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
