/*
 * Picks MemAvailable out of /proc/meminfo, counted there in units of 1024 bytes; 0 without it.
 */
#include "platform/Memory.h"

#include <fstream>

uint64_t Memory_Available() {
    std::ifstream figures("/proc/meminfo");
    uint64_t kilobytes = 0;
    for (std::string word; figures >> word;)
        if (word == "MemAvailable:") figures >> kilobytes;
    return kilobytes << 10;
}
