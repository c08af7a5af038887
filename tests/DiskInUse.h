// A disk of its own kind for as long as this lives. The disk itself stays until the process ends: another thread may
// still be in it.
#pragma once

#include "platform/Disk.h"

#include <deque>

template<class Kind> class DiskInUse {
public:
    template<class... With> explicit DiskInUse(With... with) {
        static auto& used = *new std::deque<Kind>;
        Disk_Use(&used.emplace_back(with...));
    }
    ~DiskInUse() { Disk_Use(nullptr); }
    DiskInUse(const DiskInUse&) = delete;
    DiskInUse& operator=(const DiskInUse&) = delete;
};
