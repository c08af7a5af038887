#include "core/archive/GzStream.h"

#include <algorithm>
#include <array>
#include <thread>

#include <zlib.h>

static void PutNumber(Buffer& to, uint32_t number) {
    for (int i = 0; i < 4; i++, number >>= 8) to.push_back(static_cast<uint8_t>(number));
}

bool GzWriter::Open(const Path& path, int level) {
    Level = level;
    Crc = 0;
    Size = 0;
    Waiting.clear();
    const uint8_t effort = level == 9 ? 2 : level < 2 ? 4 : 0;
    const std::array<uint8_t, 10> head{0x1F, 0x8B, Z_DEFLATED, 0, 0, 0, 0, 0, effort, 3};
    return File.Open(path, Create | Truncate | WriteOnly) && File.Write(head);
}

GzWriter::Piece GzWriter::Pack(Buffer bytes, int level) {
    z_stream stream{};
    deflateInit2(&stream, level, Z_DEFLATED, -MAX_WBITS, 8, Z_FILTERED);
    constexpr size_t flushMark = 16;
    Piece piece{.Packed = Buffer(deflateBound(&stream, bytes.size()) + flushMark),
                .Crc = static_cast<uint32_t>(crc32_z(0, bytes.data(), bytes.size())),
                .Size = bytes.size()};
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = piece.Packed.data();
    stream.avail_out = static_cast<uInt>(piece.Packed.size());
    deflate(&stream, Z_FULL_FLUSH);
    piece.Packed.resize(stream.total_out);
    deflateEnd(&stream);
    return piece;
}

bool GzWriter::Store() {
    const Piece piece = Waiting.front().get();
    Waiting.pop_front();
    Crc = static_cast<uint32_t>(crc32_combine(Crc, piece.Crc, static_cast<z_off_t>(piece.Size)));
    Size += piece.Size;
    return File.Write(piece.Packed);
}

bool GzWriter::Write(Bytes bytes) {
    if (bytes.empty()) return true;
    Waiting.push_back(std::async(std::launch::async, Pack, Buffer(bytes.begin(), bytes.end()), Level));
    return Waiting.size() < std::max(1U, std::thread::hardware_concurrency()) || Store();
}

bool GzWriter::Close() {
    while (!Waiting.empty()) {
        if (!Store()) return false;
    }
    Buffer tail{3, 0}; // the last, empty block
    PutNumber(tail, Crc);
    PutNumber(tail, static_cast<uint32_t>(Size));
    return File.Write(tail) && File.Flush() && File.Close();
}

void GzWriter::Drop() {
    Waiting.clear();
    if (File.IsOpen()) File.Close();
}

GzReader::GzReader() : Stream(std::make_unique<z_stream>()), Packed(1 << 16) {
    constexpr int withGzipHead = 16;
    inflateInit2(Stream.get(), MAX_WBITS + withGzipHead);
}

GzReader::~GzReader() { inflateEnd(Stream.get()); }

bool GzReader::Fill() {
    uint32_t count = 0;
    File.Read(Packed, count);
    Stream->next_in = Packed.data();
    Stream->avail_in = count;
    return count > 0;
}

bool GzReader::Open(const Path& path) {
    inflateReset(Stream.get());
    IsAtEnd = false;
    if (!File.Open(path, ReadOnly | ShareAll)) return false;
    Fill();
    IsPacked = Stream->avail_in >= 2 && Packed[0] == 0x1F && Packed[1] == 0x8B;
    return true;
}

// Fewer than asked: the end, or damage.
size_t GzReader::ReadSome(Room room) {
    size_t done = 0;
    while (done < room.size() && !IsAtEnd) {
        if (Stream->avail_in == 0 && !Fill()) break;
        const Room rest = room.subspan(done);
        if (!IsPacked) {
            const size_t count = std::min<size_t>(Stream->avail_in, rest.size());
            std::copy_n(Stream->next_in, count, rest.begin());
            Stream->next_in += count;
            Stream->avail_in -= static_cast<uInt>(count);
            done += count;
            continue;
        }
        Stream->next_out = rest.data();
        Stream->avail_out = static_cast<uInt>(std::min<size_t>(rest.size(), 1U << 30));
        const uInt before = Stream->avail_out;
        const int result = inflate(Stream.get(), Z_NO_FLUSH);
        done += before - Stream->avail_out;
        if (result == Z_STREAM_END) IsAtEnd = true;
        if (result != Z_OK && result != Z_STREAM_END) break;
    }
    return done;
}

bool GzReader::Read(Room room) { return ReadSome(room) == room.size(); }

bool GzReader::IsWhole() {
    uint8_t more;
    return ReadSome({&more, 1}) == 0 && (IsAtEnd || (!IsPacked && Stream->avail_in == 0));
}
