// What is written to the main store goes first into this file beside it. A write that a power cut tore is repeated
// from here when the store is opened again.
#pragma once

#include "core/file/File.h"

struct StoreWrite {
    uint32_t At; // in the store's file
    Buffer Data;
};

class WriteLog {
public:
    static constexpr size_t Size = 64 * 1024;
    explicit WriteLog(size_t length = Size) : Length(length) {}

    // Gives the writes that it holds, in their order. The next Add is to come when they are in the store.
    std::optional<std::vector<StoreWrite>> Open(const Path&);

    bool HasRoomFor(std::span<const StoreWrite>) const;
    bool Add(std::span<const StoreWrite>); // all or nothing of them is repeated; on the disk when it returns
    bool Close();                          // empties it for good: another store may take the place

    // The store itself is on the disk: begin at the front again.
    void Restart() { End = 0; }

private:
    const size_t Length;
    _CFile File;
    uint32_t Next = 0; // number of the next frame; those that belong together follow each other
    size_t End = 0;
};
