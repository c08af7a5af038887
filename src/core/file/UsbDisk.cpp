#include "core/file/UsbDisk.h"

#include "core/sync/Sync.h"
#include "platform/Volumes.h"

#include <algorithm>

static std::optional<Volume> FindStick() {
    for (const Volume& volume : Volumes_List()) {
        Stringx name = volume.Folder;
        name.MakeUpper();
        if (name.Find("USB DISK") != Stringx::All) return volume;
    }
    return {};
}

std::optional<Path> UsbDisk::Find() {
    const auto stick = FindStick();
    return stick ? std::optional<Path>(stick->Folder) : std::nullopt;
}

bool UsbDisk::WaitFor(bool there, int ms) {
    constexpr int step = 100;
    for (int waited = 0; FindStick().has_value() != there; waited += step) {
        if (waited >= ms) return false;
        Thread_Sleep(std::min(step, ms - waited));
    }
    return true;
}

uint64_t UsbDisk::FreeBytes() {
    const auto stick = FindStick();
    return stick ? stick->Free : 0;
}
