// What tills say to one another travels in frames: this header, then the data whose length it gives.
#pragma once

#include "core/net/FrameReader.h"
#include "core/net/TcpStream.h"

#include <array>

using NodeId = std::array<uint8_t, 6>; // the address of a terminal's network adapter

struct [[gnu::packed]] PosLinkHeader {
    static constexpr size_t MostData = 1 << 20; // a hundred bills of a log-on, and some room

    char Magic[3] = {'{', '|', '}'};
    uint16_t Terminal = 0; // from the server: the addressee, or who caused what is relayed; else 0 or a third till
    uint16_t Subcode = 0;  // of an order its number: see WasOrdered
    uint16_t Request = 0;  // the number of one that must not happen twice; else 0
    NodeId Node{};
    uint16_t Cycle = 0; // of the master data
    uint32_t Sequence = 0;
    uint16_t Tag = 0; // of a request that waits; its answer repeats it
    uint32_t Length = 0;
    uint16_t Command = 0;
    uint32_t Param1 = 0, Param2 = 0;
    uint16_t Crc = 0;

    uint16_t Checksum() const;
    bool LooksSound() const;
    bool IsSound(Bytes) const { return true; } // the checksum covers only the header
    size_t DataLength() const { return Length; }
};
static_assert(sizeof(PosLinkHeader) == 39 && alignof(PosLinkHeader) == 1);

using LinkFrame = FrameReader<PosLinkHeader>::Frame;

// One end of a connection. Nothing here waits, so a peer that stops in the middle of a frame holds up nobody.
class _CPosLink {
public:
    void Attach(TcpStream); // in place of the connection before; the frames go on counting
    void Close() { Attach({}); }
    bool IsConnected() { return !Stream.HasEnded(); }
    int Handle() const { return Stream.Handle(); }
    NetAddress Peer() const { return Stream.Peer(); }

    bool SendFrame(const LinkFrame&);
    bool Flush(int ms) { return Stream.Flush(ms); }
    uint16_t NextTag() const { return static_cast<uint16_t>(Sequence); }

    std::optional<LinkFrame> Poll(); // the next whole frame, also when the peer has gone since it sent it
    bool HasFrame();                 // which the handle may not tell any more

private:
    TcpStream Stream;
    FrameReader<PosLinkHeader> Reader;
    std::optional<LinkFrame> Ahead;
    uint32_t Sequence = 0;
};
