// The terminal's registry: texts by key and name, in "host/registry.txt" below the root.
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> Registry_Read(std::string_view key, std::string_view name);
bool Registry_Write(std::string_view key, std::string_view name, std::string_view value);
