/*
 * Converts IPv4 addresses between dotted text and four bytes, and writes hardware addresses as
 * text.
 */
#include "core/AddressText.h"

std::optional<std::array<uint8_t, 4>> Ip_ParseDotted(std::string_view text) {
    std::array<uint8_t, 4> address{};
    size_t part = 0;
    for (const char c : text) {
        if (c == '.') {
            // A fourth dot would open a fifth part, so this also keeps the index inside the array.
            if (++part == address.size()) return std::nullopt;
            continue;
        }
        const int value = address[part] * 10 + c - '0';
        if (c < '0' || c > '9' || value > 255) return std::nullopt;
        address[part] = static_cast<uint8_t>(value);
    }
    if (part + 1 != address.size()) return std::nullopt;
    return address;
}

Stringx Ip_Text(std::span<const uint8_t, 4> ip) { return {"|i.|i.|i.|i", {ip[0], ip[1], ip[2], ip[3]}}; }

// High 0x001A and low 0x7DDA7113 give 00-1A-7D-DA-71-13.
Stringx Mac_Format(uint32_t low, uint16_t high) {
    const auto byte = [](uint32_t word, int at) { return word >> 8 * at & 0xFF; };
    return Stringx("|h-|h-|h-|h-|h-|h",
                   {byte(high, 1), byte(high, 0), byte(low, 3), byte(low, 2), byte(low, 1), byte(low, 0)});
}
