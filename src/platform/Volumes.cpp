/*
 * Lists the folders at the top of the root as volumes, and asks the system for their space and
 * whether another file system is mounted there.
 */
#include "platform/Volumes.h"

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <sys/stat.h>
#include <sys/statvfs.h>

std::vector<Volume> Volumes_List() {
    std::vector<Volume> volumes;
    for (const DiskEntry& entry : Disk_List("\\").value_or(std::vector<DiskEntry>())) {
        // "host" holds what stands for the terminal's own devices.
        if (!entry.IsFolder || Name_Folded(entry.Name) == "host") continue;
        struct statvfs space {};
        // If this fails, the structure stays zero and the volume is listed with 0 bytes.
        statvfs(Path_OnHost(entry.Name).c_str(), &space);
        volumes.push_back({'\\' + entry.Name + '\\', space.f_bavail * space.f_frsize, space.f_blocks * space.f_frsize});
    }
    std::ranges::sort(volumes, {}, &Volume::Folder);
    if (volumes.size() > 20) volumes.resize(20);
    return volumes;
}

bool Volume_IsMounted(std::string_view folder) {
    struct stat volume {
    }, till{};
    // A mounted file system has another device number than the root folder.
    return stat(Path_OnHost(folder).c_str(), &volume) == 0 && stat(Path_OnHost("\\").c_str(), &till) == 0 &&
           volume.st_dev != till.st_dev;
}

uint64_t Volumes_FreeAt(std::string_view path) {
    struct statvfs space {};
    // The highest number, so that an unknown size doesn't look like a full disk.
    return statvfs(Path_OnHost(path).c_str(), &space) == 0 ? space.f_bavail * space.f_frsize : UINT64_MAX;
}
