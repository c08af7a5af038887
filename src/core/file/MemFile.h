// A file that is worked on in memory. Changes go to the disk when it is flushed, or with each write.
#pragma once

#include "core/file/File.h"

#include <vector>

class _CMemFile {
public:
    _CMemFile() = default;
    ~_CMemFile() { Close(); }

    bool Open(const Path&, int flags); // OpenFlags
    bool OpenAlways(const Path& path, int flags) { return Open(path, flags | Create); }
    bool Close();
    bool IsOpen() const { return File.IsOpen(); }
    void WriteThroughMemory(bool on) { AtOnce = on; } // each write reaches the disk before it counts

    bool Write(Bytes);
    bool Read(Room, uint32_t& count);
    bool ReadExact(Room);                        // all or nothing
    bool Seek(int64_t distance, int origin = 0); // not beyond the end
    bool Tell(uint32_t& place) const;
    bool Flush();
    bool GetSize(uint64_t& size) const;
    bool CopyTo(const Path& target, bool overwrite); // and goes on there

private:
    static constexpr size_t BlockSize = 1 << 16;

    _CFile File;
    int Flags = 0;
    bool AtOnce = false;
    Buffer Content;
    size_t Place = 0;
    std::vector<bool> Changed; // by block
};
