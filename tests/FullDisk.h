// A disk with little room or none: what stands there can be changed, but files can grow by so many bytes only.
//
//     {
//         const FullDisk full;
//         EXPECT_FALSE(Store(record));
//     }
#pragma once

#include "DiskInUse.h"

#include <algorithm>
#include <cerrno>

class DiskOfSize : public Disk {
public:
    explicit DiskOfSize(int64_t room = 0, int reason = ENOSPC) : Room(room), Reason(reason) {}

    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        const int64_t size = Disk_Size(file), growth = at + static_cast<int64_t>(bytes.size()) - size;
        if (growth <= 0) return Disk::Write(file, bytes, at);
        const int64_t fits = std::min(growth, Room);
        Room -= fits;
        const auto count = static_cast<int64_t>(bytes.size()) - growth + fits;
        if (count > 0) return Disk::Write(file, bytes.first(static_cast<size_t>(count)), at);
        errno = Reason;
        return -1;
    }
    void Pause(int) override {} // nobody makes room meanwhile

private:
    int64_t Room;
    const int Reason;
};

using FullDisk = DiskInUse<DiskOfSize>;

// Full when it comes to files with this in their names: so a test chooses the step that fails.
class DiskFullFor : public Disk {
public:
    explicit DiskFullFor(const char* name) : Name(name) {}

    int Open(std::string_view path, int flags) override {
        if (!(flags & Create) || path.find(Name) == path.npos) return Disk::Open(path, flags);
        errno = ENOSPC;
        return -1;
    }

private:
    const std::string_view Name;
};

using NoRoomFor = DiskInUse<DiskFullFor>;
