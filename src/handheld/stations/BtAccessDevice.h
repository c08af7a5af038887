// A device on the network with Bluetooth modules for handhelds, of whatever make.
#pragma once

#include "platform/Socket.h"

constexpr int AllModules = -1;

struct BtModuleInfo {
    uint64_t Address = 0;
    std::string Name = {};
    NetAddress Forward{}; // where the links of handhelds are taken
};

class BtAccessDevice { // closed when it goes
public:
    virtual ~BtAccessDevice() = default;

    virtual bool IsConnected() = 0;
    virtual bool Reset() = 0;
    virtual NetAddress GetDeviceIp() = 0;
    virtual uint64_t GetDeviceMAC() = 0;
    virtual int GetDeviceType() = 0;
    virtual std::vector<BtModuleInfo> GetDeviceInfo() = 0;

    virtual bool SetForwardAddress(int module, const NetAddress&) = 0;
    virtual bool SetVisible(int module, bool) = 0;
    virtual bool SetName(int module, const std::string&) = 0;
    virtual bool CloseAllLinks() = 0;
};
