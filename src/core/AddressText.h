// Network and hardware addresses as people read them.
#pragma once

#include "core/Stringx.h"

#include <array>
#include <optional>
#include <span>

std::optional<std::array<uint8_t, 4>> Ip_ParseDotted(std::string_view); // "192.168.1.10"
Stringx Ip_Text(std::span<const uint8_t, 4>);
Stringx Mac_Format(uint32_t low, uint16_t high); // "00-1A-7D-DA-71-13", high first
