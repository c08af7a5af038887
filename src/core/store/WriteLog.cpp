#include "core/store/WriteLog.h"

#include <random>

namespace {

// Before the writes of one flush. Each write has its place and length before its data.
struct [[gnu::packed]] FrameHead {
    uint32_t Number;
    uint32_t Length; // of what follows
    uint32_t Crc;    // of number and length, then of what follows
};

struct [[gnu::packed]] WriteHead {
    uint32_t At, Length;
};

uint32_t CrcOf(const FrameHead& head, Bytes body) {
    return Crc32_Compute(body, Crc32_Compute(BytesOf(head).first(offsetof(FrameHead, Crc))));
}

template<class T> std::optional<T> Take(Bytes& bytes) {
    if (bytes.size() < sizeof(T)) return {};
    T value;
    std::copy_n(bytes.begin(), sizeof(T), RoomOf(value).begin());
    bytes = bytes.subspan(sizeof(T));
    return value;
}

size_t LengthOf(std::span<const StoreWrite> writes) {
    size_t length = sizeof(FrameHead);
    for (const StoreWrite& write : writes) length += sizeof(WriteHead) + write.Data.size();
    return length;
}

} // namespace

std::optional<std::vector<StoreWrite>> WriteLog::Open(const Path& path) {
    // Its full size at once: a disk that fills up later cannot stop a change of price.
    if (File_GetSize(path) != static_cast<int64_t>(Length) && !File_Replace(path, Buffer(Length))) return {};
    const auto content = File_Read(path);
    if (!content || !File.Open(path, ShareRead)) return {};

    std::vector<StoreWrite> writes;
    Bytes rest = *content;
    std::optional<uint32_t> expected;
    while (const auto head = Take<FrameHead>(rest)) {
        if (expected.value_or(head->Number) != head->Number || head->Length == 0 || head->Length > rest.size()) break;
        Bytes body = rest.first(head->Length);
        if (CrcOf(*head, body) != head->Crc) break;
        rest = rest.subspan(head->Length);
        expected = head->Number + 1;
        while (const auto write = Take<WriteHead>(body)) {
            const Bytes data = body.first(std::min<size_t>(write->Length, body.size()));
            writes.push_back({write->At, Buffer(data.begin(), data.end())});
            body = body.subspan(data.size());
        }
    }
    // Older frames that still lie behind the new ones must not seem to follow them.
    Next = expected.value_or(std::random_device()());
    End = 0;
    return writes;
}

bool WriteLog::HasRoomFor(std::span<const StoreWrite> writes) const { return End + LengthOf(writes) <= Length; }

bool WriteLog::Add(std::span<const StoreWrite> writes) {
    FrameHead head{Next, static_cast<uint32_t>(LengthOf(writes) - sizeof(FrameHead)), 0};
    Buffer frame(sizeof head);
    frame.reserve(LengthOf(writes));
    const auto append = [&](Bytes bytes) { frame.insert(frame.end(), bytes.begin(), bytes.end()); };
    for (const StoreWrite& write : writes) {
        append(BytesOf(WriteHead{write.At, static_cast<uint32_t>(write.Data.size())}));
        append(write.Data);
    }
    head.Crc = CrcOf(head, Bytes(frame).subspan(sizeof head));
    std::copy_n(BytesOf(head).begin(), sizeof head, frame.begin());

    if (!File.Seek(static_cast<int64_t>(End)) || !File.Write(frame) || !File.Flush()) return false;
    Next++;
    End += frame.size();
    return true;
}

bool WriteLog::Close() {
    const bool emptied = File.Seek(0) && File.Write(BytesOf(FrameHead{})) && File.Flush();
    return File.Close() && emptied;
}
