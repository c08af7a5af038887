// A disk on which files of one name can't be read while it lives.
#pragma once

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <cerrno>
#include <mutex>
#include <set>

class UnreadableDisk : public Disk {
public:
    explicit UnreadableDisk(std::string_view path) : Name(Path_BelowRoot(path)) { Disk_Use(this); }
    ~UnreadableDisk() override { Disk_Use(nullptr); }

    int Open(std::string_view path, int flags) override {
        const int file = Disk::Open(path, flags);
        const std::lock_guard held(Guard);
        if (file != -1 && Path_BelowRoot(path) == Name) Bad.insert(file);
        return file;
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
    const std::string Name;
    std::mutex Guard;
    std::set<int> Bad;
};
