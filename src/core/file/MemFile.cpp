#include "core/file/MemFile.h"

bool _CMemFile::Open(const Path& path, int flags) {
    if (IsOpen() && !Close()) return false;
    uint64_t size = 0;
    if (!File.Open(path, flags) || !File.GetSize(size)) return false;
    Content.resize(size);
    if (size > 0 && (!File.Seek(0) || !File.ReadExact(Content))) {
        File.Close();
        Content.clear();
        return false;
    }
    Flags = flags;
    Place = flags & AtEnd ? Content.size() : 0;
    Changed.clear();
    return true;
}

bool _CMemFile::Close() {
    if (!IsOpen()) return false;
    const bool flushed = Flush();
    Content.clear();
    return File.Close() && flushed;
}

bool _CMemFile::Write(Bytes bytes) {
    if (!IsOpen() || Flags & ReadOnly || bytes.empty()) return false;
    if (AtOnce && (!File.Seek(static_cast<int64_t>(Place)) || !File.Write(bytes))) return false;
    const size_t end = Place + bytes.size();
    if (end > Content.size()) Content.resize(end);
    std::ranges::copy(bytes, Content.begin() + static_cast<std::ptrdiff_t>(Place));
    if (!AtOnce) {
        Changed.resize(std::max(Changed.size(), (end - 1) / BlockSize + 1));
        for (size_t block = Place / BlockSize; block <= (end - 1) / BlockSize; block++) Changed[block] = true;
    }
    Place = end;
    return true;
}

bool _CMemFile::Read(Room room, uint32_t& count) {
    count = 0;
    if (!IsOpen() || Flags & WriteOnly) return false;
    const size_t size = std::min(room.size(), Content.size() - Place);
    std::copy_n(Content.begin() + static_cast<std::ptrdiff_t>(Place), size, room.begin());
    Place += size;
    count = static_cast<uint32_t>(size);
    return true;
}

bool _CMemFile::ReadExact(Room room) {
    uint32_t count;
    return room.size() <= Content.size() - Place && Read(room, count);
}

bool _CMemFile::Seek(int64_t distance, int origin) {
    if (!Flush() || origin < 0 || origin > 2) return false;
    const size_t from = origin == 0 ? 0 : origin == 1 ? Place : Content.size();
    const int64_t target = static_cast<int64_t>(from) + distance;
    if (target < 0 || target > static_cast<int64_t>(Content.size())) return false;
    Place = static_cast<size_t>(target);
    return true;
}

bool _CMemFile::Tell(uint32_t& place) const {
    place = static_cast<uint32_t>(Place);
    return IsOpen();
}

bool _CMemFile::Flush() {
    if (!IsOpen()) return false;
    for (size_t block = 0; block < Changed.size(); block++) {
        if (!Changed[block]) continue;
        const size_t start = block * BlockSize;
        const Bytes part = Bytes(Content).subspan(start, std::min(BlockSize, Content.size() - start));
        if (!File.Seek(static_cast<int64_t>(start)) || !File.Write(part)) return false;
        Changed[block] = false;
    }
    return Flags & ReadOnly || File.Flush();
}

bool _CMemFile::GetSize(uint64_t& size) const {
    size = Content.size();
    return IsOpen();
}

bool _CMemFile::CopyTo(const Path& target, bool overwrite) { return Flush() && File.CopyTo(target, overwrite); }
