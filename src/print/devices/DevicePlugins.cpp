#include "print/devices/DevicePlugins.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "data/records/Devices.h"
#include "gui/screen/Messages.h"

namespace {

constexpr const char* TypeFolders[] = {nullptr, "Dispencer", "Balance", "Hotel", "RFID"};
constexpr Msg NoReply{103, "No Reply from device_|t", 124};

Path DeviceFolder() { return DataRoot() + "\\Device"; }

// A driver that was replaced while the till ran keeps its old file until the next start.
void DeleteOldDrivers() {
    for (const FolderEntry& file : Folder_Entries(DeviceFolder() + "\\*.dllold", Look::Files | Look::Deep))
        FS_DeleteFile(file.Full());
}

} // namespace

Stringx DeviceRecord_GetDriverName(uint16_t device) {
    TableCursor<DeviceRecord> record;
    if (!record.Read(device)) return "";
    const auto type = static_cast<size_t>(record.Record.Type);
    if (type == 0 || type >= std::size(TypeFolders)) return "";
    const Stringx drivers("|t\\|s\\|3#_*.dll", {DeviceFolder(), TypeFolders[type], record.Record.Driver});
    const auto found = Folder_Entries(drivers, Look::Files);
    return found.empty() ? Stringx("") : found.front().Name.FileTitle().Mid(4); // behind "nnn_"
}

void DevicePlugins_Start() {
    const uint8_t silent = DevicePlugins_Bind();
    DeleteOldDrivers();
    for (uint16_t bit = 0; bit < 8; bit++) {
        if (silent >> bit & 1) Tell(NoReply, {DeviceRecord_GetDriverName(bit + 1)});
    }
}
