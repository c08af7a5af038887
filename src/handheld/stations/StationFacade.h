// Access points and base stations, found and opened alike.
#pragma once

#include "handheld/stations/BxgDiscovery.h"

class _CIWrapTarn_MuxToTcp;

enum class StationKind : uint8_t { Bxg, Vnt2 };

struct EthApDeviceInfo {
    StationKind Kind = StationKind::Vnt2;
    uint64_t Mac = 0;
    int LogicId = 0;
    BxgRecord Bxg = {}; // of that kind
};

std::vector<EthApDeviceInfo> EnumEthAccessPointDevices(int tries, int ms);

class _CDev_EthAccessPoint {
public:
    bool StartDevice(const EthApDeviceInfo&); // false also when one is started
    bool OpenByMAC(uint64_t mac);
    bool OpenByLogicID(int id);
    bool Close();

    BtAccessDevice* Device() const { return Started.get(); } // null: none is started
    _CIWrapTarn_MuxToTcp* Mux() const;                       // of a base station
    StationKind Kind() const { return StartedKind; }

private:
    bool OpenWhere(const std::function<bool(const EthApDeviceInfo&)>& isIt);

    std::unique_ptr<BtAccessDevice> Started;
    StationKind StartedKind = StationKind::Vnt2;
};
