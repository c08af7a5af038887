// The shop's stations, up to five, and how each is told to bring its handhelds to this till.
#pragma once

#include "handheld/stations/StationFacade.h"
#include "print/devices/net/DeviceIface.h"

constexpr char StationName[] = "QUENDAL BT Access Point099A"; // by which handhelds know their own

class VantorPro {
public:
    static constexpr size_t MostStations = 5;

    // Opens those that aren't open yet. False: one of them is not there.
    bool StartForwardAll(std::span<const DeviceStartParams> stations, uint16_t port);
    std::vector<EthApDeviceInfo> Searching(); // closes all first
    void CloseAll();

    struct Configured {
        uint64_t BluetoothAddress; // of its first module
        NetAddress Host;
    };
    std::optional<Configured> ConfigureStation(uint64_t mac, uint16_t port);
    bool SetVisible(size_t station, bool);

    int Count();
    bool WithMux(const std::function<bool(_CIWrapTarn_MuxToTcp&)>&); // of the first base station that is there

private:
    _CDev_EthAccessPoint* Find(uint64_t mac); // the open one of that MAC, else a free one

    Lock Guard;
    std::array<_CDev_EthAccessPoint, MostStations> Stations;
};
