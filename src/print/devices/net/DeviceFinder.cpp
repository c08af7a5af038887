/*
 * Asks network boxes of one family for their records and options, and restarts them. Each request
 * goes through Link, and the bytes of the answer are copied into a packed struct.
 */
#include "print/devices/net/DeviceFinder.h"

namespace {

// Request and answer have the same layout: 2 + 1 + 21 + 43 = 67 bytes.
struct [[gnu::packed]] OptionRequest {
    uint16_t Option = 53;
    uint8_t Length = sizeof(OptionBlock);
    OptionBlock Block{};
    uint8_t Unused24[43] = {};
};
static_assert(sizeof(OptionRequest) == 67);

std::optional<BoxRecord> BoxRecordOf(const std::optional<FoundDevice>& found) {
    if (!found) return std::nullopt;
    BoxRecord record{};
    // Copied byte for byte, so the record must not be longer than BoxRecord; the callers ask Link
    // for just that size.
    std::ranges::copy(found->Record, RoomOf(record).begin());
    return record;
}

} // namespace

std::vector<BoxRecord> _CUdpVntLink::Discover(int ms) {
    std::vector<BoxRecord> boxes;
    for (const FoundDevice& found : Link.Discover({&Family, 1}, sizeof(BoxRecord), ms))
        boxes.push_back(*BoxRecordOf(found));
    return boxes;
}

std::optional<BoxRecord> _CUdpVntLink::QueryByIp(const NetAddress& host, int ms) {
    return BoxRecordOf(Link.Query({&Family, 1}, host, EveryDevice, sizeof(BoxRecord), ms));
}

std::optional<BoxRecord> _CUdpVntLink::QueryByMac(const DeviceId& id, int ms) {
    return BoxRecordOf(Link.Query({&Family, 1}, EveryHost(0), id, sizeof(BoxRecord), ms));
}

std::optional<OptionBlock> _CUdpVntLink::Option(DeviceCommand command, const DeviceId& id, const OptionBlock& block) {
    OptionRequest option{.Block = block};
    const auto reply = Link.Transact(Family, EveryHost(0), id, command, BytesOf(option), 5000);
    // Reading and writing both count as done only when the box answers with the same command and a
    // full block, within 5000 ms.
    if (!reply || reply->Command != command || reply->PayloadLength != sizeof option) return std::nullopt;
    std::ranges::copy(reply->Data(), RoomOf(option).begin());
    if (option.Length != block.size()) return std::nullopt;
    return option.Block;
}

void _CUdpVntLink::Restart(const DeviceId& id) {
    Link.Transact(Family, EveryHost(0), id, DeviceCommand::Restart, {}, 0);
}

bool _CUdpVntLink::RestartByIp(const NetAddress& host, int ms) {
    // Restart needs the device's own address, so the box is looked up first. True means that it
    // was found, not that it has restarted.
    const auto box = QueryByIp(host, ms);
    if (box) Restart(box->Mac);
    return box.has_value();
}
