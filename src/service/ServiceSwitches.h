// A technician's key to the service menu: a file in the root of a disk, which may switch further items on.
#pragma once

#include "core/Stringx.h"

constexpr const char* ServiceMarkerName = "QuendalServiceMenu.On";

enum ServiceSwitch : uint8_t { MasterResetSwitch = 1, AccountResetSwitch = 2, CardResetSwitch = 4 };

std::optional<Path> ServiceMarker_FindVolume(); // "\USB DISK\"
uint8_t ServiceMenu_ReadSwitches(const Path& volume);
