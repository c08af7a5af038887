/*
 * Exchanges fixed packets of 532 bytes by UDP, both as the side that asks and as the side that
 * answers. Send() fills and seals a packet, and Receive() lets through only those whose checks and
 * destination are right. Transact(), Query() and Discover() build on these two and match answers
 * to questions by the sequence number, which each takes from the same counter. DeviceResponder
 * waits on its own thread for packets of one family and replies to the address they came from.
 */
#include "print/devices/net/UdpDevLink.h"

#include "core/ports/Deadline.h"
#include "platform/Network.h"

namespace {

constexpr size_t HeaderLength = 32, BlockLength = 14;
constexpr int RepeatMs = 100, LastAnswerMs = 1000;

std::optional<DevicePacket> TakePacket(int socket, NetAddress& from) {
    // One byte more than a packet: with room for exactly 532, a longer datagram that was cut off
    // could pass for a whole one.
    uint8_t bytes[sizeof(DevicePacket) + 1];
    if (Socket_ReceiveFrom(socket, bytes, from) != sizeof(DevicePacket)) return std::nullopt;
    DevicePacket packet;
    std::copy_n(bytes, sizeof packet, RoomOf(packet).begin());
    return packet;
}

size_t PlaceOf(std::span<const DeviceFamily> families, const DevicePacket& packet) {
    // A family that isn't in the list gives families.size(), which callers must test before they
    // use the place. The plus makes a copy, as a reference can't be bound to a field of a packed
    // struct.
    return std::ranges::find(families, +packet.Family, &DeviceFamily::Number) - families.begin();
}

bool IsRecord(const DevicePacket& packet, size_t length) {
    return packet.Command == DeviceCommand::Information && packet.PayloadLength == length;
}

} // namespace

uint64_t Mac_Number(const DeviceId& mac) {
    return std::accumulate(mac.begin(), mac.end(), uint64_t{0},
                           [](uint64_t sum, uint8_t byte) { return sum << 8 | byte; });
}

DeviceId Mac_Bytes(uint64_t number) {
    DeviceId mac{};
    // Filled from the last byte to the first: 258 gives 0, 0, 0, 0, 1, 2. Bits above the 48th are
    // dropped.
    for (size_t i = mac.size(); i-- > 0; number >>= 8) mac[i] = static_cast<uint8_t>(number);
    return mac;
}

DeviceId DeviceId_OfThisTill() {
    DeviceId id{};
    if (const auto adapter = Network_Adapter())
        std::sscanf(adapter->Mac.c_str(), "%hhx-%hhx-%hhx-%hhx-%hhx-%hhx", &id[5], &id[4], &id[3], &id[2], &id[1],
                    &id[0]);
    return id;
}

// The single byte 1 shows the difference: it enters as 0x100, reaches 0x8000 after seven shifts,
// and the eighth gives 0x10000 ^ 0x1021 = 0x11021, where a register of 16 bits would hold 0x1021.
// Cutting the result to 16 bits would make the checks disagree with the boxes.
uint32_t WideCrc(Bytes bytes) {
    uint32_t crc = 0;
    for (const uint8_t byte : bytes) {
        crc ^= byte << 8;
        for (int bit = 0; bit < 8; bit++) crc = crc << 1 ^ (crc & 0x8000 ? 0x1021 : 0);
    }
    return crc;
}

void DevicePacket::SetPayload(Bytes bytes) {
    PayloadLength = static_cast<uint16_t>(bytes.size());
    // PayloadLength keeps the full size even if only the first 482 bytes fit.
    std::copy_n(bytes.begin(), std::min(bytes.size(), sizeof Payload), Payload);
}

Buffer DevicePacket::Data() const {
    Buffer data(std::begin(Payload), std::end(Payload));
    // An announced length of 600 gives 600 bytes, of which only the first 482 came with the
    // packet.
    data.resize(PayloadLength);
    return data;
}

// Covers 481 bytes whatever PayloadLength says; the last one is left out.
uint32_t DevicePacket::CheckOfPayload() const { return WideCrc(Bytes(Payload).first(sizeof Payload - 1)); }

void DevicePacket::Seal() {
    // Both fields lie within the bytes that are summed, HeaderCheck in the first 32 and BlockCheck
    // in the 14 after them, so they must be 0 for both sides to get the same sums. Command,
    // Sequence and PayloadLength are in that block too and have to be set before sealing.
    HeaderCheck = BlockCheck = 0;
    HeaderCheck = WideCrc(BytesOf(*this).first(HeaderLength));
    BlockCheck = WideCrc(BytesOf(*this).subspan(HeaderLength, BlockLength));
}

bool DevicePacket::IsSoundFor(const DeviceId& own) const {
    DevicePacket sealed = *this;
    sealed.Seal();
    return Magic == OurMagic && HeaderCheck == sealed.HeaderCheck && BlockCheck == sealed.BlockCheck &&
           (Destination == EveryDevice || Destination == own);
}

_CUdpDevLink::_CUdpDevLink(const DeviceId& own) : Own(own), Socket(Socket_OpenUdp({})) {
    Socket_Set(Socket, SocketSetting::Broadcast, 1);
}

bool _CUdpDevLink::Send(DeviceFamily family, NetAddress host, const DeviceId& to, DeviceCommand command,
                        uint32_t sequence, Bytes payload) {
    DevicePacket packet{
        .Family = family.Number, .Source = Own, .Destination = to, .Command = command, .Sequence = sequence};
    packet.SetPayload(payload);
    packet.PayloadCheck = packet.CheckOfPayload();
    packet.Seal();
    host.Port = family.Port;
    return Socket_SendTo(Socket, BytesOf(packet), Net_Route(host));
}

std::optional<DevicePacket> _CUdpDevLink::Receive(const Deadline& deadline) {
    while (!deadline.IsOver() && deadline.WaitFor(Socket)) {
        NetAddress from{};
        // A packet that isn't sound is dropped and the wait goes on, within the same deadline.
        if (const auto packet = TakePacket(Socket, from); packet && packet->IsSoundFor(Own)) return packet;
    }
    return std::nullopt;
}

std::optional<DevicePacket> _CUdpDevLink::Transact(DeviceFamily family, const NetAddress& host, const DeviceId& to,
                                                   DeviceCommand command, Bytes payload, int ms) {
    // Each question has its own number, so a late answer to an earlier one is passed over.
    const uint32_t sequence = Sequence++;
    if (!Send(family, host, to, command, sequence, payload)) return std::nullopt;
    for (const Deadline deadline(ms); const auto reply = Receive(deadline);)
        if (reply->Sequence == sequence && reply->Family == family.Number) return reply;
    return std::nullopt;
}

std::optional<FoundDevice> _CUdpDevLink::Query(std::span<const DeviceFamily> families, const NetAddress& host,
                                               const DeviceId& id, size_t length, int ms) {
    const uint32_t sequence = Sequence++;
    for (const DeviceFamily& family : families) Send(family, host, id, DeviceCommand::Information, sequence);
    for (const Deadline deadline(ms); const auto reply = Receive(deadline);) {
        const size_t family = PlaceOf(families, *reply);
        // All families were asked under one number; the first record of the right length ends the
        // search.
        if (reply->Sequence == sequence && family < families.size() && IsRecord(*reply, length))
            return FoundDevice{family, reply->Data()};
    }
    return std::nullopt;
}

// Whoever answers is asked for its record at once, so that a silent one holds up nobody.
std::vector<FoundDevice> _CUdpDevLink::Discover(std::span<const DeviceFamily> families, size_t length, int ms) {
    std::vector<FoundDevice> found;
    std::map<DeviceId, uint32_t> asked; // with the number of the question
    std::set<uint32_t> open;
    // With ms = 500 the search lasts 500 ms. After that, rounds go on only while a box that was
    // found still owes its record, until 1500 ms are over.
    const Deadline search(ms), answers(ms + LastAnswerMs);
    while (!search.IsOver() || (!open.empty() && !answers.IsOver())) {
        for (const DeviceFamily& family : families) Send(family, EveryHost(0), EveryDevice, DeviceCommand::Find, 0);
        for (const Deadline round(RepeatMs); const auto reply = Receive(round);) {
            const size_t family = PlaceOf(families, *reply);
            if (family == families.size()) continue;
            // Only the first record for a number is kept: erase() gives 0 for a repeated one.
            if (IsRecord(*reply, length) && open.erase(+reply->Sequence)) found.push_back({family, reply->Data()});
            DeviceId id{};
            std::copy_n(reply->Payload, id.size(), id.begin());
            if (reply->Command != DeviceCommand::Found || id == Own) continue;
            // A box gets one number, however often it answers. While that number is open, each
            // further Found sends the same question again, which makes up for lost datagrams.
            if (asked.emplace(id, Sequence).second) open.insert(Sequence++);
            if (open.contains(asked[id]))
                Send(families[family], EveryHost(0), id, DeviceCommand::Information, asked[id]);
        }
        if (Socket < 0) break;
    }
    return found;
}

// On any address: a socket that is bound to one gets no broadcasts.
DeviceResponder::DeviceResponder(DeviceFamily family, const DeviceId& own, Handler handler)
    : Family(family), Own(own), Answer(std::move(handler)), Socket(Socket_OpenUdp(Net_Route({{}, family.Port}))) {
    // Started in the body, when all members exist, since Serve() uses them at once.
    if (IsListening()) Thread = std::thread([this] { Serve(); });
}

DeviceResponder::~DeviceResponder() {
    // The thread must have ended before the handles it waits on are closed.
    Event_Set(Stop);
    if (Thread.joinable()) Thread.join();
    Handle_Close(Stop);
    Socket_Close(Socket);
}

void DeviceResponder::Serve() {
    const Handle handles[] = {Stop, Socket};
    while (Wait_Objects(handles, false, Forever) == 1) {
        NetAddress from{};
        const auto request = TakePacket(Socket, from);
        if (!request || !request->IsSoundFor(Own) || request->Family != Family.Number) continue;
        DevicePacket reply{.Family = Family.Number,
                           .Source = Own,
                           .Destination = request->Source,
                           .Version = request->Version,
                           .Unused23 = request->Unused23,
                           .Echoed = request->Echoed};
        if (request->Command == DeviceCommand::Find) {
            reply.Command = DeviceCommand::Found;
            reply.SetPayload(Own);
            // Set after SetPayload(), which has put in 6, the length of Own. The two bytes that
            // follow it stay 0.
            reply.PayloadLength = 8;
        } else if (const auto record = Answer(*request, from)) {
            reply.Command = DeviceCommand::Information;
            reply.Sequence = request->Sequence;
            reply.SetPayload(*record);
        } else {
            continue;
        }
        reply.Seal();
        Socket_SendTo(Socket, BytesOf(reply), from);
    }
}
