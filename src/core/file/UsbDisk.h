// The USB stick: there while a volume is called so.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct UsbDisk {
    static std::optional<Path> Find(); // "\USB DISK\"
    static bool WaitFor(bool there, int ms);
    static uint64_t FreeBytes(); // 0 without a stick
};
