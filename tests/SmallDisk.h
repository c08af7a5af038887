// Stands in the disk's place while it lives, and takes so many bytes. Unlike a FullDisk it can't overwrite any after
// that.
#pragma once

#include "platform/Disk.h"

#include <algorithm>
#include <cerrno>

struct SmallDisk : Disk {
    explicit SmallDisk(int64_t room) : Left(room) { Disk_Use(this); }
    ~SmallDisk() override { Disk_Use(nullptr); }
    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        if (Left == 0) {
            errno = ENOSPC;
            return -1;
        }
        const int done = Disk::Write(file, bytes.first(std::min(bytes.size(), static_cast<size_t>(Left))), at);
        Left -= done;
        return done;
    }
    void Pause(int ms) override { Waited += ms; }
    int64_t Left;
    int Waited = 0;
};
