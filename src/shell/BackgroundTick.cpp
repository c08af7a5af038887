#include "shell/BackgroundTick.h"

#include "core/file/FileSystem.h"
#include "gui/screen/StatusBar.h"
#include "platform/Thread.h"
#include "shell/Standby.h"

namespace {

// While there is time to make room: a full disk takes no more sales.
void WarnOfFullDisk() {
    constexpr uint32_t aMinute = 60'000, lowSpace = 3;
    constexpr int fewPercent = 10;
    static std::optional<uint32_t> looked;
    if (looked && Ticks_Now() - *looked < aMinute) return;
    looked = Ticks_Now();
    StatusBar.RemoveMessage(lowSpace);
    if (FileSystem_VolumeFreePercent(VolumeKind::FlashDisk).value_or(0) <= fewPercent)
        StatusBar.AddMessage(lowSpace, "Low Free Local storage space");
}

} // namespace

TickResult App_BackgroundTick() {
    Standby_Turn();
    WarnOfFullDisk();
    return TickResult::Nothing;
}
