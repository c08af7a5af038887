#include "plugins/scale/Scale.h"

#include <charconv>

std::optional<int32_t> Scale_Number(std::string_view digits) {
    uint32_t value = 0;
    const char* end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, value);
    if (error != std::errc() || stop != end) return std::nullopt;
    return static_cast<int32_t>(value);
}

EXPORT int Dll_OpenSerial(int port) {
    if (!Port.Open(port)) return 0;
    if (!Port.Configure({.Baud = 9600})) Port.Close();
    Port.PurgeRx();
    return Port.IsOpen();
}

EXPORT int Dll_CloseSerial() { return Port.Close(); }
EXPORT int Dll_IsOverFlow() { return Overloaded; }
