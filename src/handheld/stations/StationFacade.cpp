/*
 * Finds Bluetooth access points and base stations on the network and opens one of them behind the
 * BtAccessDevice interface. A search asks for both kinds at the same time and leaves its result in
 * one list under a lock, shared by all _CDev_EthAccessPoint objects. Opening by MAC or by number
 * picks an entry from that list, searches again if none fits, and passes it to StartDevice. An
 * object holds one started device at most, so Close must come before the next start.
 */
#include "handheld/stations/StationFacade.h"

#include "core/Trace.h"
#include "handheld/stations/BaseStation.h"
#include "handheld/stations/BxgAccessPoint.h"

#include <future>

namespace {

class _CQndVNT2_EthAP : public BtAccessDevice {
public:
    bool IsConnected() override { return Station.IsConnected(); }
    bool Reset() override { return Station.ResetDevice(); }
    NetAddress GetDeviceIp() override { return Station.GetDeviceIp().value_or(NetAddress{}); }
    uint64_t GetDeviceMAC() override { return Station.GetDeviceMAC(); }
    int GetDeviceType() override { return 1; }
    std::vector<BtModuleInfo> GetDeviceInfo() override {
        // One module is reported. Its forward address is the copy kept here, not read back from
        // the station.
        return {{Station.GetMux().GetBthMAC().value_or(0), "", Forward}};
    }

    bool SetForwardAddress(int module, const NetAddress& forward) override {
        if (IsOurs(module)) Station.GetMux().SetForward(Forward = forward);
        return IsOurs(module);
    }
    bool SetVisible(int module, bool visible) override {
        // The pause comes only after the module has taken the mode, and a refusal returns at once.
        return IsOurs(module) && Station.GetMux().SetPageMode(true, visible, 10000) && Settle(100);
    }
    bool SetName(int module, const std::string& name) override {
        _CIWrapTarn_MuxToTcp& mux = Station.GetMux();
        // A name that is already set counts as success without being written again, which also
        // saves the pause.
        return IsOurs(module) && (mux.GetBthName() == name || (mux.SetBthName(name, true) && Settle(300)));
    }
    bool CloseAllLinks() override {
        const auto links = Station.GetMux().ListBthLinks();
        for (const IwrapLinkRecord& link : links.value_or(std::vector<IwrapLinkRecord>()))
            Station.GetMux().CloseBthConn(link.Link);
        // True means that the links could be listed, also when there were none to close.
        return links.has_value();
    }

    _CQndVNT2 Station;

private:
    // Numbers below 2 stand for the station's one module; from 2 on the setters refuse.
    static bool IsOurs(int module) { return module < 2; }
    // Returns true so that it can end a chain of && after a command that succeeded.
    static bool Settle(int ms) {
        Thread_Sleep(ms);
        return true;
    }

    NetAddress Forward{};
};

struct {
    Lock Guard;
    std::vector<EthApDeviceInfo> Found;
} LastSearch;

void TraceFacade(const char* method, const char* text) {
    Trace(TraceClass::BaseStation, TraceLevel::Error, Stringx("_CDev_EthAccessPoint::|s", {method}).CStr(), text);
}

} // namespace

std::vector<EthApDeviceInfo> EnumEthAccessPointDevices(int tries, int ms) {
    // Runs on its own thread while BxgDiscover works on this one, so the two waiting times overlap
    // instead of adding up. The capture by reference holds because get() below waits for the
    // thread.
    auto stations = std::async(std::launch::async, [&] { return _CUdpVntLink(BaseStations).Discover(ms); });
    std::vector<EthApDeviceInfo> found;
    // The number is counted down from the last byte of the address: a host ending in 97 gets 100 -
    // 97 = 3.
    for (const BxgRecord& bxg : BxgDiscover(tries, ms))
        found.push_back({StationKind::Bxg, bxg.Mac, 100 - bxg.Host.Ip[3], bxg});
    for (const BoxRecord& box : stations.get())
        found.push_back({StationKind::Vnt2, Mac_Number(box.Mac), box.LogicId()});
    // Locked only once both searches are over, so nobody waits for the network here. The returned
    // copy is made before the lock goes.
    const Held held(LastSearch.Guard);
    return LastSearch.Found = found;
}

bool _CDev_EthAccessPoint::StartDevice(const EthApDeviceInfo& info) {
    if (Started) {
        TraceFacade("StartDevice", "Device Status Error!");
        return false;
    }
    StartedKind = info.Kind;
    if (info.Kind == StationKind::Bxg) {
        auto device = std::make_unique<_CDev_BxgAccessPoint>();
        // Started takes over a device only when it has opened; one that failed is destroyed at the
        // end of this block.
        if (device->Open(info.Bxg)) Started = std::move(device);
    } else {
        auto device = std::make_unique<_CQndVNT2_EthAP>();
        // Must precede Open. The MAC is 0 when OpenByLogicID starts a station that no search has
        // found.
        device->Station.SetKnownMac(info.Mac);
        if (device->Station.Open(info.LogicId)) Started = std::move(device);
    }
    if (!Started)
        TraceFacade("StartDevice",
                    info.Kind == StationKind::Bxg ? "VNT - OpenByMAC failed!" : "VNT2 - OpenByMac failed!");
    return Started != nullptr;
}

// After a power cut the till is up before its stations: what the last search missed is searched again.
bool _CDev_EthAccessPoint::OpenWhere(const std::function<bool(const EthApDeviceInfo&)>& isIt) {
    std::vector<EthApDeviceInfo> known;
    {
        // Copied under the lock, because the search below takes the same lock to store its result.
        const Held held(LastSearch.Guard);
        known = LastSearch.Found;
    }
    if (std::ranges::none_of(known, isIt)) known = EnumEthAccessPointDevices(2, 500);
    const auto device = std::ranges::find_if(known, isIt);
    if (device == known.end()) TraceFacade("OpenByMAC", "DEVICE NOT FOUND IN THE ENUMERATION LIST");
    return device != known.end() && StartDevice(*device);
}

bool _CDev_EthAccessPoint::OpenByMAC(uint64_t mac) {
    return !Started && OpenWhere([&](const EthApDeviceInfo& info) { return info.Mac == mac; });
}

bool _CDev_EthAccessPoint::OpenByLogicID(int id) {
    // A base station in another network hears no search, but its number tells its address.
    return !Started &&
           (OpenWhere([&](const EthApDeviceInfo& info) { return info.LogicId == id; }) || StartDevice({.LogicId = id}));
}

bool _CDev_EthAccessPoint::Close() { return std::exchange(Started, nullptr) != nullptr; }

_CIWrapTarn_MuxToTcp* _CDev_EthAccessPoint::Mux() const {
    // Null both when nothing is started and when the started device is a Bxg.
    const auto station = dynamic_cast<_CQndVNT2_EthAP*>(Started.get());
    return station ? &station->Station.GetMux() : nullptr;
}
