// The devices behind network and Bluetooth ports. "Cfg\devmanager.cfg" may list them, one a line:
//
//     6 5 1 0 2000 DM9CE11       type, number, enabled, MAC or 0, time-out in ms, adapter
//
// Those stay connected while the till runs. Any other is connected for one print, so that other tills get their turn.
#pragma once

#include "core/sync/Sync.h"
#include "print/devices/net/DeviceIface.h"

enum class ManagedType : uint8_t { AccessPoint = 4, TicketBox = 6, BluetoothLink = 8 };

struct DeviceEntry {
    ManagedType Type;
    bool Enabled;
    DeviceStartParams Params;
};
std::vector<DeviceEntry> DeviceConfig_Read(); // 50 at most

class DeviceManager {
public:
    void Open();  // makes the listed ticket boxes and links; access points are the handhelds' matter
    void Close(); // each is disconnected when nobody uses it any more

    // Connected; null: it doesn't answer, or is not enabled. The caller holds the device's port.
    std::shared_ptr<DeviceIface> Ensure(ManagedType, uint8_t number);

private:
    struct Listed {
        DeviceEntry Entry;
        std::shared_ptr<DeviceIface> Device;
    };
    Lock Guard;
    std::vector<Listed> Devices;
};

DeviceManager& TheDeviceManager();
