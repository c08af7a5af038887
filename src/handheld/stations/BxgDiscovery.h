// Finds the BXG access points of the network.
#pragma once

#include "core/Types.h"
#include "core/ports/Route.h"
#include "handheld/stations/BtAccessDevice.h"

struct BxgRecord {
    struct Module {
        uint16_t ControlPort;
        BtModuleInfo Info;
    };
    uint64_t Mac = 0;
    NetAddress Host{};
    int Type = 0;
    std::vector<Module> Modules; // three at most
};

std::optional<BxgRecord> BxgReply_Parse(Bytes);
std::vector<BxgRecord> BxgDiscover(int tries, int ms, NetAddress host = EveryHost(0)); // ten at most
