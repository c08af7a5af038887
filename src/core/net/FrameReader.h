// Whole frames from any stream of bytes: a header that knows the length of its data, then the data.
#pragma once

#include "core/Types.h"

#include <concepts>
#include <cstring>
#include <optional>

template<class H>
concept FrameHeader = requires(const H& head, Bytes data) {
    { head.IsSound(data) } -> std::same_as<bool>; // its checksum may cover the data
    { head.LooksSound() } -> std::same_as<bool>;  // as far as the header alone can tell
    { head.DataLength() } -> std::convertible_to<size_t>;
    { H::MostData } -> std::convertible_to<size_t>;
};

template<FrameHeader Header> class FrameReader {
public:
    struct Frame {
        Header Head;
        Buffer Data;
    };

    void Take(Bytes bytes) { Waiting.insert(Waiting.end(), bytes.begin(), bytes.end()); }
    void Clear() { Waiting.clear(); }

    // After garbage it looks for the next header byte by byte.
    std::optional<Frame> Next() {
        std::optional<Frame> frame;
        size_t at = 0;
        while (!frame && Waiting.size() - at >= sizeof(Header)) {
            Header head;
            std::memcpy(&head, &Waiting[at], sizeof(Header));
            const bool sound = head.LooksSound() && head.DataLength() <= Header::MostData;
            const size_t end = at + sizeof(Header) + (sound ? head.DataLength() : 0);
            if (sound && end > Waiting.size()) break;
            const Bytes data(&Waiting[at] + sizeof(Header), &Waiting[0] + end);
            if (sound && head.IsSound(data)) {
                frame = Frame{head, Buffer(data.begin(), data.end())};
                at = end;
            } else {
                at++;
            }
        }
        Waiting.erase(Waiting.begin(), Waiting.begin() + static_cast<ptrdiff_t>(at));
        return frame;
    }

private:
    Buffer Waiting;
};
