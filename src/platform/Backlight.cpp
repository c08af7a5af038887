/*
 * Writes the kernel's power value to each backlight listed in sysfs; one accepted write is enough
 * for true, no folder gives false.
 */
#include "platform/Backlight.h"

#include <filesystem>
#include <fstream>

bool Backlight_SetPower(bool on) {
    constexpr int lit = 0, dark = 4; // as the kernel counts
    bool done = false;
    std::error_code none;
    for (const auto& light : std::filesystem::directory_iterator("/sys/class/backlight", none)) {
        std::ofstream power(light.path() / "bl_power");
        done |= static_cast<bool>(power << (on ? lit : dark) << std::flush);
    }
    return done;
}
