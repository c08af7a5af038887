#include "handheld/stations/BaseStation.h"

#include "core/Trace.h"

namespace {

NetAddress MakeDeviceAddress(int first, int number) {
    struct Range {
        int From, To;
        uint8_t Network;
    };
    NetAddress address{{192, 168, 1, static_cast<uint8_t>(number < 16 ? first - number : first)}, 19112};
    for (const Range range : {Range{6, 8, 0}, {9, 11, 2}, {12, 14, 3}}) {
        if (number < range.From || number > range.To) continue;
        address.Ip[2] = range.Network;
        address.Ip[3] = static_cast<uint8_t>(first - number + range.From);
    }
    return address;
}

} // namespace

const BoxKind BaseStationKind{
    "Quendal Vantor Pro2", [](int n) { return MakeDeviceAddress(100, n); }, BaseStations, 4000, 3000, 3};
const BoxKind BluetoothAdapterKind{
    "Quendal Bluetooth Adapter", [](int n) { return MakeDeviceAddress(90, n); }, BluetoothAdapters, 4000, 3000, 4};

void _CQndVNT2::Log(const char* method, const char* form, TraceLevel level) const {
    Trace(TraceClass::BaseStation, level, Stringx("_CQndVNT2::|s", {method}).CStr(), form, {+Number});
}

// Some stations leave it to the till to know whether their bytes come through.
bool _CQndVNT2::Ping() {
    constexpr uint32_t ownStatus = 0xCA;
    const auto reply = Ask(BoxCommand::Ping, 0xCAFF, PingReplyMs);
    return reply && IsConnected() &&
           ((reply->Frame.Parameter >> 8 & 0xFF) == ownStatus || (reply->Frame.Parameter & 0xFF));
}

// The module wants its time after each step.
bool _CQndVNT2::SetUpModule() {
    const auto answers = [&] { return Ask(BoxCommand::Ping, 0xCAFF, PingReplyMs).has_value(); };
    const auto then = [](bool done, int pauseMs) { return done && (Thread_Sleep(pauseMs), true); };
    if (!then(answers(), 350)) return false;
    PurgeRx();
    return then(Mux.Start(), 50) && then(Mux.SetPower(20, 20, 20), 100) && answers() &&
           then(Mux.SetPageMode(true, false, 12000), 100) && then(Mux.SetRole(0, 15000), 100) && answers();
}

bool _CQndVNT2::Connect(int number) {
    if (!NetworkBox::Connect(number)) return false;
    const bool isReset = Ask(BoxCommand::ResetModule, 0, 3000).has_value();
    if (isReset && SetUpModule()) {
        Log("Raw_Open", "Device ID = %d  - Connection OK");
        return true;
    }
    Log("Raw_Open",
        isReset ? "Device ID = %d  - Raw_Open Error - Ping reply timeout during Raw_Open"
                : "Device ID = %d  - Raw_Open Error 12 - RST-B",
        TraceLevel::Error);
    Mux.Stop();
    Disconnect();
    if (!isReset && !ResetDevice()) _CUdpVntLink(Kind.Family).RestartByIp(Kind.Address(number));
    return false;
}

bool _CQndVNT2::StartDevice(const DeviceStartParams& params) {
    if (WatchDog || !NetworkBox::StartDevice(params)) return false;
    Log("StartDevice", "Device ID = %d , Start OK");
    if (PingIntervalMs > 0) WatchDog = std::make_unique<Worker>([this] { Watch(); }, PingIntervalMs);
    return true;
}

bool _CQndVNT2::Open(int number) {
    return number <= 253 && StartDevice({.DeviceNumber = static_cast<uint8_t>(number)});
}

bool _CQndVNT2::Close() {
    const bool wasWatched = std::exchange(WatchDog, nullptr) != nullptr;
    Mux.Stop();
    return Disconnect() || wasWatched;
}

// A station that is lost gets one turn to notice, before it is called again.
void _CQndVNT2::Watch() {
    if (!IsOpen()) {
        const bool isBack = Connect(Number);
        Log("Thr_WatchDog", isBack ? "Device ID = %d - Reconnection OK" : "Device ID = %d - Reconnection ERROR",
            isBack ? TraceLevel::Info : TraceLevel::Error);
    } else if (!Ping()) {
        Log("Thr_Ping",
            IsConnected() ? "Device ID = %d -   PING REPLY TIMEOUT" : "Device ID = %d -  NO DATA CONNECTION",
            TraceLevel::Error);
        Mux.Stop();
        Disconnect();
    }
}

bool _CQndVNT2::ResetDevice() {
    if (Mac != 0) _CUdpVntLink(Kind.Family).Restart(Mac_Bytes(Mac));
    return Mac != 0;
}

std::optional<NetAddress> _CQndVNT2::GetDeviceIp() const {
    if (Number == 0) return std::nullopt;
    return Kind.Address(Number);
}
