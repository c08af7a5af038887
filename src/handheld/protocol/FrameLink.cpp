#include "handheld/protocol/FrameLink.h"

#include "platform/Thread.h"

#include <algorithm>

bool _CHxuFrameLink::WaitFor(size_t count, uint32_t since, int ms) {
    while (Available() < count) {
        if (!IsOpen() || Ticks_Now() - since >= static_cast<uint32_t>(ms) || Thread_ShouldStop()) return false;
        Thread_Sleep(1);
    }
    return true;
}

std::optional<HxuFrameHeader> _CHxuFrameLink::ReceiveRequest() {
    constexpr uint32_t mostMs = 5000;
    if (Request && HasNewPeer()) {
        Begun.clear();
        Pending = 0;
        Request.reset();
    }
    if (!Request) {
        Request = ReceiveHeader(0);
        Payload = Request && Request->Length <= MostPayload ? std::optional<Buffer>(std::in_place) : std::nullopt;
        RequestSince = Ticks_Now();
    }
    while (Request && Pending && Available()) {
        Buffer more(std::min(Available(), Pending));
        if (!Take(more)) break;
        Pending -= more.size();
        if (Payload) Payload->insert(Payload->end(), more.begin(), more.end());
    }
    if (Request && Pending == 0) return std::exchange(Request, std::nullopt);
    if (!IsOpen() || Ticks_Now() - RequestSince > mostMs) {
        Request.reset();
        Pending = 0;
    }
    return {};
}

std::optional<HxuFrameHeader> _CHxuFrameLink::ReceiveHeader(int ms) {
    Payload.reset();
    if (HasNewPeer()) Begun.clear(), Pending = 0;
    DropRest();
    HxuFrameHeader header;
    for (const uint32_t since = Ticks_Now(); Begun.size() < sizeof header;) {
        if (!WaitFor(1, since, ms)) return {};
        Buffer more(std::min(Available(), sizeof header - Begun.size()));
        if (!Take(more)) return {};
        Begun.insert(Begun.end(), more.begin(), more.end());
        Begun.erase(Begun.begin(), std::ranges::find(Begun, HxuFrameHeader::StartByte));
    }
    std::ranges::copy(std::exchange(Begun, {}), RoomOf(header).begin());
    if (IsAccessPoint() && header.Length == 0 && header.Crc != HxuFrame_Crc(header, {})) return {};
    Pending = header.Length;
    return header;
}

// Piece by piece, since a line holds less than a payload. Of one that can't be, what has come is dropped.
std::optional<Buffer> _CHxuFrameLink::TakePending(int ms) {
    const size_t length = std::exchange(Pending, 0);
    const bool isPossible = length <= MostPayload;
    Buffer payload(isPossible ? length : Available());
    const uint32_t since = Ticks_Now();
    for (Room rest = payload; !rest.empty();) {
        if (!WaitFor(1, since, ms)) return {};
        const size_t count = std::min(Available(), rest.size());
        if (!Take(rest.first(count))) return {};
        rest = rest.subspan(count);
    }
    return isPossible ? std::optional(payload) : std::nullopt;
}

std::optional<Buffer> _CHxuFrameLink::ReceivePayload(const HxuFrameHeader& header, size_t most, int ms) {
    auto payload = Payload ? std::exchange(Payload, std::nullopt) : TakePending(ms);
    const bool isSound = payload && payload->size() <= most && header.Crc == HxuFrame_Crc(header, *payload);
    return isSound ? payload : std::nullopt;
}

void _CHxuFrameLink::DropRest() {
    constexpr int onItsWayMs = 1000;
    if (Pending) TakePending(onItsWayMs);
}

bool _CHxuFrameLink::SendFrame(uint16_t command, uint32_t parameter, Bytes payload) {
    HxuFrameHeader header{};
    if (!IsAccessPoint()) HxuFrame_Stamp(header);
    header.Command = command;
    header.Parameter = parameter;
    return IsOpen() && Put(HxuFrame_Make(header, payload));
}

bool _CHxuFrameLink::Deliver(uint16_t command, uint32_t parameter, Bytes payload, const HxuReceipt& receipt) {
    for (int tries = 0; tries < receipt.Tries && SendFrame(command, parameter, payload); ++tries) {
        const auto answer = ReceiveHeader(receipt.WaitMs);
        if (answer && receipt.IsTaken(*answer, parameter)) return true;
    }
    return false;
}

bool _CHxuStreamLink::HasNewPeer() {
    const bool hasLeft = Stream.PopEvent(TcpEvent::Disconnected);
    return Stream.PopEvent(TcpEvent::Connected) || hasLeft;
}

std::optional<Buffer> _CHxuSerialLink::Open(int port) {
    constexpr int answerMs = 250;
    if (!Line.IsOpen() && !(Line.Open(port) && Line.Configure({.Baud = 38400}))) return {};
    Line.PurgeRx();
    const auto answer = SendFrame(HXU_CMD_IDENTIFY, 0) ? ReceiveHeader(answerMs) : std::nullopt;
    return answer && answer->Command != HXU_CMD_NAK ? ReceivePayload(*answer, MostPayload, answerMs) : std::nullopt;
}
