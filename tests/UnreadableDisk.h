// A disk on which one file can't be read while it lives, also under the name by which it is put aside.
#pragma once

#include "DiskInUse.h"
#include "platform/Paths.h"

#include <cerrno>
#include <mutex>
#include <set>

class DiskWithBadFile : public Disk {
public:
    explicit DiskWithBadFile(std::string_view path) : Name(Path_BelowRoot(path)) {}

    int Open(std::string_view path, int flags) override {
        const int file = Disk::Open(path, flags);
        const std::lock_guard held(Guard);
        if (file != -1 && Path_BelowRoot(path) == Name) Bad.insert(file);
        return file;
    }
    int Rename(std::string_view from, std::string_view to) override {
        const int result = Disk::Rename(from, to);
        const std::lock_guard held(Guard);
        if (result == 0 && Path_BelowRoot(from) == Name) Name = Path_BelowRoot(to);
        return result;
    }
    int Close(int file) override {
        {
            const std::lock_guard held(Guard);
            Bad.erase(file);
        }
        return Disk::Close(file);
    }
    int Read(int file, std::span<uint8_t> room, int64_t at) override {
        {
            const std::lock_guard held(Guard);
            if (!Bad.contains(file)) return Disk::Read(file, room, at);
        }
        errno = EIO;
        return -1;
    }
    void Pause(int) override {}

private:
    std::string Name;
    std::mutex Guard;
    std::set<int> Bad;
};

using UnreadableDisk = DiskInUse<DiskWithBadFile>;
