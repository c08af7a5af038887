/*
 * Lets a test stop the program in the middle of its work on the disk: the constructor puts this
 * disk into use, and each write, flush, removal and rename then counts down one step before it is
 * carried out.
 */
#pragma once

#include "platform/Disk.h"

#include <atomic>
#include <csignal>

// Kills the program at one of its changes to the disk; a write gets half-way.
class DeadlyDisk : public Disk {
public:
    explicit DeadlyDisk(int steps) : StepsLeft(steps) { Disk_Use(this); }

    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        // Step has not counted this write yet, so 0 means that it is the one to die. With 2 steps
        // at the start, two changes go through and the third kills; of 100 bytes, 50 are written
        // first.
        if (StepsLeft == 0) Disk::Write(file, bytes.first(bytes.size() / 2), at);
        Step();
        return Disk::Write(file, bytes, at);
    }
    int Flush(int file) override { return Step(), Disk::Flush(file); }
    int Remove(std::string_view path) override { return Step(), Disk::Remove(path); }
    int Rename(std::string_view from, std::string_view to) override { return Step(), Disk::Rename(from, to); }

private:
    void Step() {
        if (StepsLeft-- == 0) raise(SIGKILL);
    }
    std::atomic<int> StepsLeft;
};
