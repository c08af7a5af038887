// Finds the other tills on the shop's network, of all kinds at once. A till never finds itself.
#pragma once

#include "net/scan/PosAnnouncement.h"

struct PosScanEntry : PosInfoRecord {
    size_t Kind;
};

class _CPosNetScan {
public:
    explicit _CPosNetScan(const DeviceId& own = DeviceId_OfThisTill()) : Link(own) {}

    std::vector<PosScanEntry> Search(int ms);
    std::optional<PosScanEntry> FindByPosId(uint32_t, int ms);
    std::optional<PosScanEntry> FindServer(int ms);
    std::optional<PosScanEntry> QueryAddress(const NetAddress&, int ms); // the port is that of each kind

private:
    template<class F> std::optional<PosScanEntry> FindFirst(int ms, F fits);

    _CUdpDevLink Link;
};
