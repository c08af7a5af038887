// Storage that comes and goes: a volume is there while its folder is.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Volume {
    std::string Folder; // "\Flash Disk\"
    uint64_t Free, Total;
};
std::vector<Volume> Volumes_List(); // by name, at most 20
