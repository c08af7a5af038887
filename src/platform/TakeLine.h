// Reading a text line by line.
#pragma once

#include <algorithm>
#include <string_view>

// Cuts the first line off. Its carriage return stays, its line feed doesn't.
inline std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}
