#include "data/system/SystemInfo.h"

#include "core/file/File.h"
#include "data/system/Release.h"
#include "platform/BoardTraits.h"
#include "platform/Network.h"
#include "platform/Registry.h"
#include "platform/Volumes.h"

namespace {

constexpr const char* LauncherVersion = "\\Flash Disk\\quendalstartuplauncher.ver";

std::string FirstLine(const Path& path) {
    const Buffer bytes = File_Read(path).value_or(Buffer());
    return {bytes.begin(), std::ranges::find_if(bytes, [](uint8_t byte) { return byte < ' '; })};
}

} // namespace

std::optional<ImageVersion> Board_GetImageVersion() {
    const auto text = Registry_Read("Quendal", "ImgVer");
    if (!text) return {};
    const size_t point = text->find('.');
    const char* minor = point == std::string::npos ? "" : text->c_str() + point + 1;
    return ImageVersion{atoi(text->c_str()), atoi(minor)};
}

std::vector<Stringx> System_GetInfoLines() {
    const auto adapter = Network_Adapter();
    const auto image = Registry_Read("Quendal", "ImgVer");
    std::vector<Stringx> lines;
    lines.push_back(adapter ? Stringx("HW UID : " + adapter->Mac) : Stringx("ERROR GETTING POS UID"));
    lines.emplace_back("ProductId : " + std::to_string(Board_GetType()));
    lines.push_back(image ? Stringx("Sys Version : " + *image) : Stringx("Error Getting Info from registry!"));
    const std::string launcher = FirstLine(LauncherVersion);
    if (!launcher.empty()) lines.emplace_back("Boot Loader : " + launcher);
    return lines;
}

std::string SysInfo_Text(Point screenSize, bool shortLabels) {
    std::string text;
    const auto add = [&](const char* full, const char* label, const std::string& value) {
        if (!value.empty()) text.append(shortLabels ? label : full).append("\t\t: ").append(value).append(" \n");
    };
    const auto adapter = Network_Adapter();
    add("HW UID", "HW UID", adapter ? adapter->Mac : std::string());
    add("ProductId", "ProductId", std::to_string(Board_GetType()));
    add("Program version", "Program", FullRelease);
    add("System version", "System", Registry_Read("Quendal", "ImgVer").value_or(""));
    add("Screen resolution", "Screen", std::to_string(screenSize.X) + " x " + std::to_string(screenSize.Y));
    add("Launcher version", "Launcher", FirstLine(LauncherVersion));
    for (const Volume& volume : Volumes_List()) {
        const auto megabytes = [](uint64_t bytes) { return std::to_string(bytes >> 20) + " MB"; };
        add(("Storage " + volume.Folder).c_str(), volume.Folder.c_str(),
            megabytes(volume.Total) + ", free " + megabytes(volume.Free));
    }
    return text;
}
