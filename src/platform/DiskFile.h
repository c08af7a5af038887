// Files opened for one job, and files that take another's place when they are whole.
#pragma once

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <memory>
#include <mutex>

// After a failure. The till's own disk may fail for a moment; a bad card must not hold the till up each time.
bool Disk_MayTryAgain(bool isOwnDisk, int& failures);

class OpenedFile {
public:
    OpenedFile(std::string_view path, int flags)
        : Handle(TheDisk().Open(path, flags)), IsOnOwnDisk(path.starts_with(OwnDisk)) {}
    ~OpenedFile() { Close(); }
    OpenedFile(const OpenedFile&) = delete;
    OpenedFile& operator=(const OpenedFile&) = delete;
    explicit operator bool() const { return Handle != -1; }

    void Close(); // errno stays: why something failed before is still to be told
    int64_t Size() const { return Disk_Size(Handle); }
    size_t Read(std::span<uint8_t> room, int64_t at) const; // as much as there is
    bool Write(std::span<const uint8_t> bytes, int64_t at) const;
    bool Flush() const { return TheDisk().Flush(Handle) == 0; }
    bool Cut(int64_t size) const { return TheDisk().Cut(Handle, size) == 0; }

private:
    int Handle;
    const bool IsOnOwnDisk;
};

std::optional<std::vector<uint8_t>> Disk_ReadFile(std::string_view path); // errno tells whether there is none
// In the place of as many: that needs no room on the disk, but a power cut can leave a part of them.
bool Disk_WriteOver(std::string_view path, std::span<const uint8_t> bytes);

// Two writers of one file would meet in the file beside it, or in its end: one waits for the other.
class WriterTurn {
public:
    explicit WriterTurn(std::string_view path);

private:
    const std::shared_ptr<std::mutex> OfFile;
    const std::lock_guard<std::mutex> Held;
};

// Written beside its target, and removed unless it was installed.
class NewFile {
public:
    explicit NewFile(std::string_view target);
    ~NewFile();
    explicit operator bool() const { return static_cast<bool>(File); }

    bool Add(std::span<const uint8_t> bytes);
    bool AddFile(std::string_view source);
    const std::string& Place() const { return Beside; } // until it is installed
    bool Install(); // flushed and renamed: a power cut leaves the old file or this one

private:
    const WriterTurn Turn;
    const std::string Target, Beside;
    OpenedFile File;
    int64_t Size = 0;
    bool Installed = false;
};
