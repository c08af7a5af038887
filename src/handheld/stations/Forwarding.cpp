#include "handheld/stations/Forwarding.h"

#include "data/system/SetupRecord.h"
#include "handheld/stations/IwrapMux.h"

// An access point calls over the network; the links of a base station are taken apart inside this program.
static void PointAtThisTill(_CDev_EthAccessPoint& station, uint16_t port) {
    const auto host = static_cast<uint8_t>(100 + (Setup().OwnNumberAddress ? Setup().PosNumber : 0));
    BtAccessDevice& device = *station.Device();
    device.SetVisible(AllModules, false);
    device.SetForwardAddress(AllModules, station.Kind() == StationKind::Bxg ? NetAddress{{192, 168, 1, host}, port}
                                                                            : OwnHost(port));
    device.SetName(AllModules, StationName);
}

_CDev_EthAccessPoint* VantorPro::Find(uint64_t mac) {
    for (_CDev_EthAccessPoint& station : Stations)
        if (station.Device() && station.Device()->GetDeviceMAC() == mac) return &station;
    const auto free = std::ranges::find(Stations, nullptr, &_CDev_EthAccessPoint::Device);
    return free == Stations.end() ? nullptr : &*free;
}

bool VantorPro::StartForwardAll(std::span<const DeviceStartParams> wanted, uint16_t port) {
    const Held held(Guard);
    bool allThere = true;
    for (size_t i = 0; i < std::min(wanted.size(), MostStations); i++) {
        _CDev_EthAccessPoint& station = Stations[i];
        if (station.Device() || (wanted[i].Mac == 0 && wanted[i].DeviceNumber == 0)) continue;
        if (wanted[i].Mac ? station.OpenByMAC(wanted[i].Mac) : station.OpenByLogicID(wanted[i].DeviceNumber))
            PointAtThisTill(station, port);
        else
            allThere = false;
    }
    return allThere;
}

std::vector<EthApDeviceInfo> VantorPro::Searching() {
    CloseAll();
    std::vector<EthApDeviceInfo> found = EnumEthAccessPointDevices(5, 600);
    found.resize(std::min(found.size(), MostStations));
    return found;
}

void VantorPro::CloseAll() {
    const Held held(Guard);
    for (_CDev_EthAccessPoint& station : Stations) station.Close();
}

std::optional<VantorPro::Configured> VantorPro::ConfigureStation(uint64_t mac, uint16_t port) {
    const Held held(Guard);
    _CDev_EthAccessPoint* station = Find(mac);
    for (int tries = 3; station && !station->Device() && !station->OpenByMAC(mac); Thread_Sleep(50))
        if (--tries == 0) return std::nullopt;
    if (!station) return std::nullopt;
    PointAtThisTill(*station, port);
    return Configured{station->Device()->GetDeviceInfo().front().Address, station->Device()->GetDeviceIp()};
}

bool VantorPro::SetVisible(size_t station, bool visible) {
    const Held held(Guard);
    return station < MostStations && Stations[station].Device() &&
           Stations[station].Device()->SetVisible(AllModules, visible);
}

int VantorPro::Count() {
    const Held held(Guard);
    return static_cast<int>(std::ranges::count_if(Stations, &_CDev_EthAccessPoint::Device));
}

bool VantorPro::WithMux(const std::function<bool(_CIWrapTarn_MuxToTcp&)>& use) {
    const Held held(Guard);
    for (_CDev_EthAccessPoint& station : Stations)
        if (station.Mux() && station.Mux()->IsRunning()) return use(*station.Mux());
    return false;
}
