/*
 * Sends and receives frames over one stream. Outgoing frames get their sequence, length and
 * checksum here; incoming bytes go from the stream through Reader, and a frame found by HasFrame
 * waits in Ahead until Poll hands it out.
 */
#include "link/protocol/Frame.h"

#include "core/Checksum.h"

uint16_t PosLinkHeader::Checksum() const { return Crc16(BytesOf(*this).first(sizeof *this - sizeof Crc)); }

bool PosLinkHeader::LooksSound() const { return std::string_view(Magic, sizeof Magic) == "{|}" && Crc == Checksum(); }

void _CPosLink::Attach(TcpStream stream) {
    Stream = std::move(stream);
    // Half a frame from the old connection would otherwise be joined to the first bytes of the new
    // one.
    Reader.Clear();
    Ahead.reset();
}

bool _CPosLink::SendFrame(const LinkFrame& frame) {
    if (!IsConnected()) return false;
    PosLinkHeader head = frame.Head;
    head.Sequence = ++Sequence;
    head.Length = static_cast<uint32_t>(frame.Data.size());
    // Comes last, because the checksum covers the sequence and length set above.
    head.Crc = head.Checksum();

    Buffer whole(sizeof head + frame.Data.size());
    std::ranges::copy(frame.Data, std::ranges::copy(BytesOf(head), whole.begin()).out);
    Stream.Write(whole);
    return true;
}

bool _CPosLink::HasFrame() {
    if (!Ahead) Ahead = Poll();
    return Ahead.has_value();
}

std::optional<LinkFrame> _CPosLink::Poll() {
    if (Ahead) return std::exchange(Ahead, std::nullopt);
    for (;;) {
        auto frame = Reader.Next();
        // A frame with neither command nor data is swallowed, and the search goes on.
        if (frame && (frame->Head.Command || frame->Head.Length)) return frame;
        if (frame) continue;
        const Bytes arrived = Stream.Arrived();
        if (arrived.empty()) return std::nullopt;
        Reader.Take(arrived);
    }
}
