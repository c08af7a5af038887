// A BXG access point takes the links of handhelds to the till by itself. The till only sets it up, in lines of text
// over a connection to each of its modules. Its password is "Password" below "Stations" in the registry.
#pragma once

#include "core/sync/Worker.h"
#include "handheld/stations/BxgDiscovery.h"

class _CDev_BxgAccessPoint : public BtAccessDevice {
public:
    _CDev_BxgAccessPoint();
    ~_CDev_BxgAccessPoint() override;

    bool Open(const BxgRecord&);
    void Close();

    bool IsConnected() override;
    bool Reset() override;
    NetAddress GetDeviceIp() override { return Device.Host; }
    uint64_t GetDeviceMAC() override { return Device.Mac; }
    int GetDeviceType() override { return Device.Type; }
    std::vector<BtModuleInfo> GetDeviceInfo() override;

    // What fails in one of all modules is undone in the others.
    bool SetForwardAddress(int module, const NetAddress&) override;
    bool SetVisible(int module, bool) override;
    bool SetName(int module, const std::string&) override;
    std::optional<bool> GetVisible(int module);
    bool CloseAllLinks() override;

    std::optional<std::vector<BtModuleInfo>> Inquiry(int module, size_t most, int ms); // the devices that it sees
    Handle Call(int module, uint64_t address, int ms);                                 // a line to that device

private:
    class Module;
    using Setting = std::function<bool(Module&)>;

    std::span<Module> Chosen(int module);
    bool Change(int module, const Setting& set, const Setting& undo);

    Lock Guard; // of all traffic
    BxgRecord Device;
    std::vector<Module> Modules;
    std::unique_ptr<Worker> KeepAlive;
};
