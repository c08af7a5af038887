// A scale that shows the price itself. It is told unit price and tare, and may take seconds to answer: one call asks
// it, a later one gets the weight.
#include "core/Stringx.h"
#include "plugins/scale/Scale.h"

#include <future>

namespace {

constexpr int PatienceMs = 5000;
constexpr size_t LongestLine = 32;
constexpr char Greeting[] = "\x06\r\n", Nak = 0x15;

std::future<int32_t> ScaleRequest; // waits for its thread when it goes, which is before the port does

int32_t ScaleRequest_Worker(int32_t price, int32_t tare) {
    if (!Request(Port, Stringx("G|5#T|4#\r\n", {price, tare}).View())) return 0;
    std::string line;
    for (const Deadline deadline(PatienceMs); !deadline.IsOver();) {
        const std::string byte = Receive(Port, 1, deadline);
        if (byte.empty()) break;
        if (line.size() <= LongestLine) line += byte;
        if (byte != "\n") continue;
        if (line.size() > LongestLine || (line.size() == 3 && line[0] == 'D')) line.clear();
        if (line.size() == 3 && line[0] == Nak) break;
        if (line.size() >= 5) return Scale_Number(line.substr(0, 5)).value_or(0);
    }
    return 0;
}

} // namespace

EXPORT void Dll_Reset() { ScaleRequest = {}; }

EXPORT int Dll_Hello() {
    Dll_Reset();
    for (const Deadline deadline(PatienceMs); !deadline.IsOver() && Request(Port, Greeting);) {
        const std::string answer = Receive(Port, 3, deadline);
        if (answer.size() < 3) break;
        if (answer == Greeting) return 1;
    }
    return 0;
}

EXPORT int Dll_GetWeightTareFree(int32_t price, int32_t tare) {
    if (ScaleRequest.valid()) {
        if (ScaleRequest.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return 0;
        if (const int32_t weight = ScaleRequest.get()) return weight;
    }
    ScaleRequest = std::async(std::launch::async, ScaleRequest_Worker, price, tare);
    return 0;
}

EXPORT int Dll_GetVersion(char* text) { return WriteVersion(text, "VUR"); }
