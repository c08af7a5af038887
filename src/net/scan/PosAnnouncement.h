// A till tells whoever asks on the shop's network who it is, and takes addresses that are sent to it.
#pragma once

#include "print/devices/net/UdpDevLink.h"

constexpr DeviceFamily TillFamilies[] = {{291, 9500}, {292, 9501}, {293, 9502}, {294, 9503}, {295, 9504}}; // by kind
size_t TillKind_OfBoard(uint8_t boardType);

struct [[gnu::packed]] PosDescription {
    uint8_t Form = 1;
    char Version[8] = {};
    uint8_t Unused9[13] = {};
    uint8_t IsLinked = 0, IsServer = 0, IsClient = 0, RoleBit7 = 0;
    char Name[20] = {};
    uint8_t Unused46[2] = {};
    uint32_t PosId = 0;
};
static_assert(sizeof(PosDescription) == 52);

PosDescription PosDescription_AtBoot();
PosDescription PosDescription_FromSettings();

using IpNumbers = std::array<uint8_t, 4>;

struct [[gnu::packed]] PosInfoRecord {
    DeviceId Id{};
    uint8_t Unused6[2] = {};
    PosDescription Description;
    uint8_t Unused60[148] = {};
    uint8_t UsesDhcp = 0;
    IpNumbers Ip{};
    uint16_t Port = 0;
    IpNumbers Gateway{}, Dns[2] = {};
};
static_assert(sizeof(PosInfoRecord) == 227);

struct [[gnu::packed]] PosAddresses {
    uint8_t UsesDhcp;
    IpNumbers Ip, Mask, Gateway, Dns[2];
};
static_assert(sizeof(PosAddresses) == 21);

IpNumbers Ip_OfThisTill(); // all 0: it has none

// Answers for as long as it lives, on a thread of its own; that is where the description is asked for.
class PosAnnouncement {
public:
    PosAnnouncement(size_t kind, std::function<PosDescription()>, const DeviceId& own = DeviceId_OfThisTill());
    bool IsListening() const { return Responder.IsListening(); }

private:
    std::optional<Buffer> Answer(const DevicePacket&, const NetAddress& from) const;

    const DeviceFamily Family;
    const DeviceId Own;
    const std::function<PosDescription()> Describe;
    DeviceResponder Responder;
};
