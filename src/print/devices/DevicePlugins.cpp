#include "print/devices/DevicePlugins.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "core/ports/SerialPort.h"
#include "gui/screen/Messages.h"
#include "print/devices/Drivers.h"

namespace {

constexpr const char* TypeFolders[] = {"", "Dispencer", "Balance", "Hotel", "RFID"};
constexpr Msg NoReply{103, "No Reply from device_|t", 124};

std::optional<_CSerialPort> CardReaderPort;

// A driver that was replaced while the till ran keeps its old file until the next start.
void DeleteOldDrivers() {
    for (const FolderEntry& file : Folder_Entries(DataRoot() + "\\Device\\*.dllold", Look::Files | Look::Deep))
        File_Delete(file.Full());
}

std::optional<FolderEntry> FileOf(const DeviceRecord& device) {
    if (device.Type == DeviceType::None || device.Type > DeviceType::Rfid) return std::nullopt;
    const auto found = Folder_Entries(Path("|t\\|3#_*.dll", {Drivers_Folder(device.Type), device.Driver}), Look::Files);
    if (found.empty()) return std::nullopt;
    return found.front();
}

std::vector<std::pair<uint16_t, DeviceRecord>> EnabledDevices(DeviceType type) {
    std::vector<std::pair<uint16_t, DeviceRecord>> devices;
    TableCursor<DeviceRecord> device;
    for (uint16_t n = 1; n <= Table_Capacity<DeviceRecord>(); n++)
        if (device.Read(n) && device.Record.Enabled && device.Record.Type == type)
            devices.emplace_back(n, device.Record);
    return devices;
}

bool OpenCardReader() {
    const auto readers = EnabledDevices(DeviceType::Rfid);
    return readers.empty() || CardReaderPort.emplace().Open(readers.front().second.Port);
}

uint8_t BitOf(DeviceType type) { return static_cast<uint8_t>(1 << (static_cast<int>(type) - 1)); }

} // namespace

Path Drivers_Folder(DeviceType type) { return DataRoot() + "\\Device\\" + TypeFolders[static_cast<int>(type)]; }

std::optional<Driver> Driver_Load(DeviceType type) {
    for (const auto& [n, device] : EnabledDevices(type))
        if (const auto file = FileOf(device)) return Driver{device, std::make_unique<Library>(file->Full().View())};
    return std::nullopt;
}

Stringx DeviceRecord_GetDriverName(uint16_t device) {
    TableCursor<DeviceRecord> record;
    const auto file = record.Read(device) ? FileOf(record.Record) : std::nullopt;
    return file ? file->Name.FileTitle().Mid(4) : Stringx(""); // behind "nnn_"
}

void DevicePlugins_Release() {
    DispenserPlugin_Bind({});
    ScalePlugin_Bind({});
    HotelPlugin_Release();
    CardReaderPort.reset();
}

uint8_t DevicePlugins_Bind() {
    DevicePlugins_Release();
    uint8_t silent = 0;
    if (!DispenserPlugin_Bind(Driver_Load(DeviceType::Dispenser))) silent |= BitOf(DeviceType::Dispenser);
    if (!ScalePlugin_Bind(Driver_Load(DeviceType::Scale))) silent |= BitOf(DeviceType::Scale);
    if (!OpenCardReader()) silent |= BitOf(DeviceType::Rfid);
    DeleteOldDrivers();
    return silent;
}

Stringx DevicePlugins_Name(DeviceType type) {
    for (const auto& [n, device] : EnabledDevices(type))
        if (FileOf(device)) return DeviceRecord_GetDriverName(n);
    return TypeFolders[static_cast<int>(type)];
}

void DevicePlugins_TellSilent(uint8_t devices) {
    for (const DeviceType type : {DeviceType::Dispenser, DeviceType::Scale, DeviceType::Rfid})
        if (devices & BitOf(type)) Tell(NoReply, {DevicePlugins_Name(type)});
}
