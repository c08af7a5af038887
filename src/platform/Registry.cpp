/*
 * Keeps the registry as one text file that is read whole on every call; no copy stays in memory.
 * Keys and names are folded for storing and for finding, so their case doesn't matter, while
 * values keep theirs. A write changes one entry and writes all lines anew.
 */
#include "platform/Registry.h"

#include "platform/DiskFile.h"
#include "platform/Paths.h"
#include "platform/TakeLine.h"

#include <map>

namespace {

constexpr std::string_view RegistryFolder = "\\host", File = "\\host\\registry.txt";

// Lines key\name=value, in the order of keys.
using Values = std::map<std::string, std::string>;

std::string NameOf(std::string_view key, std::string_view name) { return Name_Folded(key) + '\\' + Name_Folded(name); }

Values Read() {
    Values values;
    const auto bytes = Disk_ReadFile(File).value_or(std::vector<uint8_t>());
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    while (!text.empty()) {
        const std::string_view line = TakeLine(text);
        const size_t sign = line.find('=');
        // The first '=' ends the key and name, so a value may hold more of them: "a\b=x=y" gives
        // "x=y". A line without one is dropped.
        if (sign != std::string_view::npos) values[Name_Folded(line.substr(0, sign))] = line.substr(sign + 1);
    }
    return values;
}

} // namespace

std::optional<std::string> Registry_Read(std::string_view key, std::string_view name) {
    const Values values = Read();
    const auto found = values.find(NameOf(key, name));
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

bool Registry_Write(std::string_view key, std::string_view name, std::string_view value) {
    // Held from reading to installing: otherwise the later of two writers could put back the file
    // without the earlier one's change.
    static std::mutex guard;
    const std::lock_guard held(guard);
    // A line feed would end the value early when it is read back.
    if (value.find('\n') != std::string_view::npos) return false;
    Values values = Read();
    values[NameOf(key, name)] = value;
    std::string text;
    for (const auto& [place, stored] : values) text.append(place).append("=").append(stored).append("\n");
    TheDisk().MakeFolder(RegistryFolder);
    NewFile file(File);
    return file && file.Add({reinterpret_cast<const uint8_t*>(text.data()), text.size()}) && file.Install();
}
