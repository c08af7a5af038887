// One gzip stream in a file. Writing packs its pieces side by side, since nothing in a piece refers to another.
#pragma once

#include "core/file/File.h"

#include <deque>
#include <future>
#include <memory>

struct z_stream_s;

class GzWriter {
public:
    bool Open(const Path&, int level);
    bool Write(Bytes); // a piece of its own: a damaged file can be read again from the next one on
    bool Close();      // true: all its bytes are on the disk
    void Drop();       // closes the file as it is

private:
    struct Piece {
        Buffer Packed;
        uint32_t Crc;
        size_t Size;
    };
    static Piece Pack(Buffer, int level);
    bool Store(); // the oldest piece

    _CFile File;
    int Level = 9;
    uint32_t Crc = 0;
    uint64_t Size = 0;
    std::deque<std::future<Piece>> Waiting;
};

class GzReader {
public:
    GzReader();
    ~GzReader();
    bool Open(const Path&); // a file that was never packed is read as it is
    bool Read(Room);        // all of it, or the stream is damaged or at its end
    bool IsWhole();         // nothing is left, and the checksum agrees
    void Close() { File.Close(); }

private:
    size_t ReadSome(Room);
    bool Fill();

    _CFile File;
    std::unique_ptr<z_stream_s> Stream;
    Buffer Packed;
    bool IsPacked = false, IsAtEnd = false;
};
