// The only way to the disk. Paths are the terminal's; a negative result means a failure, errno says which:
// ENOENT no such file, ENOTDIR no such folder, EBUSY open elsewhere, ENODEV its volume is gone.
// A test puts another disk in its place: one that records, is full, or loses its power.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// How a file is opened. Without ReadOnly and WriteOnly: for both.
enum OpenFlags {
    WriteThrough = 0x01, // each write is on the disk when it returns
    AtEnd = 0x02,        // for those who keep a place in the file
    ReadOnly = 0x04,
    WriteOnly = 0x08,
    Truncate = 0x10,
    ShareRead = 0x20, // others may open it too
    ShareWrite = 0x40,
    Create = 0x80,   // when it is missing
    OwnName = 0x200, // not written in any other way: that spares a search in large folders
    Probe = 0x100,   // only to look whether it can be opened: nobody else is kept out meanwhile
    ShareAll = ShareRead | ShareWrite
};

struct Disk {
    virtual ~Disk() = default;
    virtual int Open(std::string_view path, int flags); // gives a file descriptor
    virtual int Close(int file);
    virtual int Read(int file, std::span<uint8_t> room, int64_t at);
    virtual int Write(int file, std::span<const uint8_t> bytes, int64_t at); // fewer than asked when the disk is full
    virtual int Cut(int file, int64_t size);
    virtual int Flush(int file);
    virtual int Remove(std::string_view path);
    virtual int Rename(std::string_view from, std::string_view to); // takes the place of a file of that name
    virtual int Swap(std::string_view a, std::string_view b);       // files or folders take each other's name at once
    virtual int MakeFolder(std::string_view path);
    virtual int RemoveFolder(std::string_view path); // an empty one
    virtual int FlushFolder(std::string_view path);  // new, renamed and removed names last from then on
    virtual int FlushVolume(std::string_view path);  // all that was ever written on the volume of this folder
    virtual void Pause(int ms);                      // before a slow device is tried again
};

Disk& TheDisk();
Disk* Disk_Use(Disk* other); // null: the machine's own; gives the one before

struct DiskEntry {
    std::string Name;
    bool IsFolder;
    uint64_t Size;
};
std::optional<DiskEntry> Disk_Look(std::string_view path);
std::optional<std::vector<DiskEntry>> Disk_List(std::string_view folder); // without "." and "..", in any order
int64_t Disk_Size(int file);
