#include "net/files/ToolPaths.h"

#include "core/file/DataFolders.h"
#include "platform/Paths.h"

#include <algorithm>

namespace {

// As the disk will understand it: "host/secrets/key" of "\Flash Disk\..\HOST\secrets\key".
std::string PlaceOnDisk(const Path& path) { return Name_Folded(Path_BelowRoot(path.View())); }

bool LiesBelow(const std::string& place, const Path& folder) {
    return (place + '/').starts_with(PlaceOnDisk(folder) + '/');
}

} // namespace

bool Tool_MayRead(const Path& path) {
    const std::string place = PlaceOnDisk(path);
    const bool isPlain = std::ranges::none_of(path.View(), [](uint8_t letter) { return letter < ' '; });
    return isPlain && !LiesBelow(place, "\\host") && !place.ends_with(".ftp"); // a job of the launcher has a password
}

bool Tool_MayDelete(const Path& path) {
    constexpr const char* programs[] = {".exe", ".dll", ".so"};
    constexpr const char* guarded[] = {"\\Dll", "\\Nf525", "\\Dati\\Temp\\Upgrade"};
    const std::string place = PlaceOnDisk(path);
    return Tool_MayRead(path) && std::ranges::none_of(programs, [&](auto ending) { return place.ends_with(ending); }) &&
           std::ranges::none_of(guarded, [&](auto folder) { return LiesBelow(place, DataRoot() + folder); });
}

// At the top of a volume lie the launcher's orders and the switches of the service menu.
bool Tool_MayWrite(const Path& path) { return Tool_MayDelete(path) && std::ranges::count(PlaceOnDisk(path), '/') > 1; }
