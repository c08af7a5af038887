#include "handheld/stations/BxgDiscovery.h"

#include "core/ports/Deadline.h"
#include "handheld/stations/IwrapReplies.h"
#include "print/devices/net/UdpDevLink.h"

namespace {

enum BxgField : uint8_t { TypeField = 3, IpField, MacField, ModuleField };

// "10101 00:07:80:aa:bb:cc (name)"
BxgRecord::Module BxgModuleOf(Bytes value) {
    const IwrapLine line(value);
    const std::string text(value.begin(), value.end());
    const size_t open = text.find('('), close = text.rfind(')');
    const bool isNamed = open != text.npos && close != text.npos && open < close;
    return {static_cast<uint16_t>(line.Number(0)),
            {BtAddress_Parse(line.Word(1)), isNamed ? text.substr(open + 1, close - open - 1) : ""}};
}

} // namespace

std::optional<BxgRecord> BxgReply_Parse(Bytes reply) {
    if (reply.size() < 4 || !std::ranges::equal(reply.first(4), std::string_view("fbfb"))) return std::nullopt;
    reply = reply.subspan(4);
    BxgRecord record;
    for (int count = 0; count < 20 && reply.size() >= 2 && reply.size() >= 2u + reply[1]; count++) {
        const Bytes value = reply.subspan(2, reply[1]);
        if (reply[0] == TypeField) record.Type = IwrapLine(value).Number(0);
        if (reply[0] == IpField && value.size() == 4) std::ranges::copy(value, record.Host.Ip);
        if (reply[0] == ModuleField && record.Modules.size() < 3) record.Modules.push_back(BxgModuleOf(value));
        if (DeviceId mac{}; reply[0] == MacField && value.size() == mac.size()) {
            std::ranges::copy(value, mac.begin());
            record.Mac = Mac_Number(mac);
        }
        reply = reply.subspan(2 + value.size());
    }
    if (record.Mac == 0) return std::nullopt;
    return record;
}

std::vector<BxgRecord> BxgDiscover(int tries, int ms, NetAddress host) {
    constexpr uint8_t request[] = {'b', 'f', 'b', 'f'};
    int socket = Socket_OpenUdp(Net_Route({{}, 9991}));
    if (socket < 0) socket = Socket_OpenUdp({});
    Socket_Set(socket, SocketSetting::Broadcast, 1);
    host.Port = 9990;
    std::vector<BxgRecord> found;
    for (int i = 0; i < tries && Socket_SendTo(socket, request, Net_Route(host)); i++) {
        for (const Deadline deadline(ms / tries); !deadline.IsOver() && deadline.WaitFor(socket);) {
            uint8_t reply[2048];
            NetAddress from{};
            const auto length = static_cast<size_t>(std::max<ptrdiff_t>(0, Socket_ReceiveFrom(socket, reply, from)));
            const auto record = BxgReply_Parse({reply, length});
            if (record && found.size() < 10 && !std::ranges::count(found, record->Mac, &BxgRecord::Mac))
                found.push_back(*record);
        }
    }
    Socket_Close(socket);
    return found;
}
