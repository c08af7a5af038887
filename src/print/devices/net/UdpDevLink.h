// The datagrams by which network boxes and tills are found, asked who they are, and set up.
#pragma once

#include "core/Types.h"
#include "core/ports/Route.h"
#include "core/sync/Worker.h"

#include <array>

using DeviceId = std::array<uint8_t, 6>; // of a box: its MAC; of a till: its MAC from the last byte to the first
constexpr DeviceId EveryDevice{255, 255, 255, 255, 255, 255};

DeviceId DeviceId_OfThisTill();
uint64_t Mac_Number(const DeviceId&); // the first byte is the highest
DeviceId Mac_Bytes(uint64_t);

struct DeviceFamily {
    uint32_t Number;
    uint16_t Port;
};

enum class DeviceCommand : uint32_t { Find, Found, Information, Settings, ReadOption, WriteOption, Restart = 11 };

struct [[gnu::packed]] DevicePacket {
    static constexpr uint32_t OurMagic = 0xC1FAD1D0;

    uint32_t Magic = OurMagic;
    uint32_t Family = 0;
    DeviceId Source{}, Destination{};
    uint16_t Length = 532;
    uint8_t Version = 1, Unused23 = 0;
    uint32_t Echoed = 0;
    uint32_t HeaderCheck = 0;
    uint32_t BlockCheck = 0;
    DeviceCommand Command = DeviceCommand::Find;
    uint32_t Sequence = 0;
    uint16_t PayloadLength = 0; // boxes announce more than there is room for
    uint32_t PayloadCheck = 0;
    uint8_t Payload[482] = {};

    void SetPayload(Bytes);
    Buffer Data() const; // as long as announced
    uint32_t CheckOfPayload() const;
    void Seal();
    bool IsSoundFor(const DeviceId&) const;
};
static_assert(sizeof(DevicePacket) == 532);

uint32_t WideCrc(Bytes); // a CRC-16 whose register keeps the bits that it shifts out

struct FoundDevice {
    size_t Family; // its place among those that were searched
    Buffer Record;
};

// The side that asks. One thread at a time.
class _CUdpDevLink {
public:
    explicit _CUdpDevLink(const DeviceId& own = DeviceId_OfThisTill());
    ~_CUdpDevLink() { Socket_Close(Socket); }
    _CUdpDevLink(const _CUdpDevLink&) = delete;
    _CUdpDevLink& operator=(const _CUdpDevLink&) = delete;

    // The port of the host is the family's. Within 0 ms nothing is awaited, and nothing answered.
    std::optional<DevicePacket> Transact(DeviceFamily, const NetAddress& host, const DeviceId&, DeviceCommand, Bytes,
                                         int ms);

    // Both give information records of that length, never the till's own.
    std::vector<FoundDevice> Discover(std::span<const DeviceFamily>, size_t length, int ms);
    std::optional<FoundDevice> Query(std::span<const DeviceFamily>, const NetAddress& host, const DeviceId&,
                                     size_t length, int ms);

private:
    bool Send(DeviceFamily, NetAddress host, const DeviceId&, DeviceCommand, uint32_t sequence, Bytes = {});
    std::optional<DevicePacket> Receive(const class Deadline&);

    const DeviceId Own;
    const int Socket;
    uint32_t Sequence = 1;
};

// The side that is asked, on a thread of its own.
class DeviceResponder {
public:
    using Handler = std::function<std::optional<Buffer>(const DevicePacket&,
                                                        const NetAddress& from)>; // the information record, if due

    DeviceResponder(DeviceFamily, const DeviceId& own, Handler);
    ~DeviceResponder();
    bool IsListening() const { return Socket >= 0; }

private:
    void Serve();

    const DeviceFamily Family;
    const DeviceId Own;
    const Handler Answer;
    const int Socket;
    const Handle Stop = Event_Create(false, true);
    std::thread Thread;
};
