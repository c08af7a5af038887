// Storage that comes and goes: a volume is there while its folder is.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct Volume {
    std::string Folder; // "\Flash Disk\"
    uint64_t Free, Total;
};
std::vector<Volume> Volumes_List();             // by name, at most 20
bool Volume_IsMounted(std::string_view folder); // false: its files lie on the till's own disk
uint64_t Volumes_FreeAt(std::string_view path); // bytes, where that file or folder lies; without it no end
