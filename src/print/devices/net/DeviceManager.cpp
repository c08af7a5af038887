/*
 * Keeps the listed network devices and hands out connected ones. Open makes them from the
 * configuration without connecting; Ensure finds or makes a device, and starts it when it has no
 * connection.
 */
#include "print/devices/net/DeviceManager.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "print/devices/net/LoopbackLink.h"
#include "print/devices/net/TicketBox.h"

#include <sstream>

// Null for any other type, access points among them; Open then leaves the entry out.
static std::shared_ptr<DeviceIface> NewDevice(ManagedType type) {
    if (type == ManagedType::TicketBox) return std::make_shared<_CDev_VardoVoip>();
    if (type == ManagedType::BluetoothLink) return std::make_shared<_CTcpCommLink>();
    return nullptr;
}

std::vector<DeviceEntry> DeviceConfig_Read() {
    constexpr size_t most = 50;
    constexpr int restartMs = 3000;
    // A file that cannot be read counts as an empty one, so no device is listed.
    const Buffer bytes = File_Read(DataRoot() + "\\Cfg\\devmanager.cfg").value_or(Buffer());
    std::istringstream text(std::string(bytes.begin(), bytes.end()));
    std::vector<DeviceEntry> entries;
    for (std::string line, mac; entries.size() < most && std::getline(text, line);) {
        int type = 0, number = 0, enabled = 0, ms = 0;
        // A line that lacks one of the first five fields is skipped; what follows them is not
        // read.
        if (!(std::istringstream(line) >> type >> number >> enabled >> mac >> ms)) continue;
        // strtoull would stop at the first separator: 00-1A would give 0 instead of 26.
        std::erase_if(mac, [](char letter) { return letter == '-' || letter == ':'; });
        const uint64_t address = std::strtoull(mac.c_str(), nullptr, 16);
        // Number 0 means that the device is found by its MAC.
        entries.push_back({static_cast<ManagedType>(type),
                           enabled != 0,
                           {number == 0, address, static_cast<uint8_t>(number), ms, restartMs}});
    }
    return entries;
}

void DeviceManager::Open() {
    const Held held(Guard);
    Devices.clear();
    for (const DeviceEntry& entry : DeviceConfig_Read())
        if (auto device = NewDevice(entry.Type)) Devices.push_back({entry, std::move(device)});
}

void DeviceManager::Close() {
    const Held held(Guard);
    Devices.clear();
}

std::shared_ptr<DeviceIface> DeviceManager::Ensure(ManagedType type, uint8_t number) {
    // An unlisted device is made afresh and lives only as long as the caller keeps it. A listed
    // one replaces it below; of two with the same type and number the last counts.
    Listed wanted{{type, true, {.DeviceNumber = number}}, NewDevice(type)};
    {
        const Held held(Guard);
        for (const Listed& listed : Devices)
            if (listed.Entry.Type == type && listed.Entry.Params.DeviceNumber == number) wanted = listed;
    }
    if (!wanted.Entry.Enabled || !wanted.Device) return nullptr;
    if (wanted.Device->IsConnected()) return wanted.Device;
    // Comes first because StartDevice fails on a device that is still started. The lock is free by
    // now, so a slow box does not hold up the others.
    wanted.Device->StopDevice();
    return wanted.Device->StartDevice(wanted.Entry.Params) ? wanted.Device : nullptr;
}

DeviceManager& TheDeviceManager() {
    static DeviceManager manager;
    return manager;
}
