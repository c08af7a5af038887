/*
 * Keeps frames in a file as header and data, one after the other, and reads them back in the same
 * order.
 */
#include "link/protocol/FrameFile.h"

#include "link/protocol/Codec.h"

std::vector<LinkFrame> Frames_Read(const Path& file) {
    std::vector<LinkFrame> frames;
    const auto stored = File_Read(file);
    Bytes rest = stored ? Bytes(*stored) : Bytes();
    // TakeFrom has already moved rest past the header, so Length is compared with what follows it.
    // A cut-off last frame ends the loop; those before it are kept.
    for (PosLinkHeader head; Net::TakeFrom(rest, head) && head.Length <= rest.size();) {
        const Bytes data = rest.first(head.Length);
        frames.push_back({head, {data.begin(), data.end()}});
        rest = rest.subspan(head.Length);
    }
    return frames;
}

bool Frames_Keep(const Path& file, const std::vector<LinkFrame>& frames) {
    if (frames.empty()) return !File_Exists(file) || File_Delete(file);
    Buffer bytes;
    // A copy, since Length is set from the actual data.
    for (LinkFrame frame : frames) {
        frame.Head.Length = static_cast<uint32_t>(frame.Data.size());
        Net::Pack(bytes, frame.Head);
        bytes.insert(bytes.end(), frame.Data.begin(), frame.Data.end());
    }
    return File_Replace(file, bytes);
}
