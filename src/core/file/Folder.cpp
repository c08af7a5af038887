#include "core/file/Folder.h"

#include "platform/Disk.h"
#include "platform/Paths.h"

namespace {

void Collect(const Path& folder, const char* pattern, int look, std::vector<FolderEntry>& found) {
    auto entries = Disk_List(folder.View());
    if (!entries) return;
    std::ranges::sort(*entries, {}, [](const DiskEntry& entry) { return Name_Folded(entry.Name); });
    for (const DiskEntry& entry : *entries) {
        if (entry.IsFolder && look & Deep) Collect(folder + "\\" + entry.Name, pattern, look, found);
        if (look & (entry.IsFolder ? Folders : Files) && Stringx(Name_Folded(entry.Name)).MatchWildcard(pattern)) {
            found.push_back({folder, entry.Name, entry.Size, entry.IsFolder});
        }
    }
}

} // namespace

std::vector<FolderEntry> Folder_Entries(const Path& pattern, int look) {
    const std::string names = Name_Folded(pattern.FileName().View());
    std::vector<FolderEntry> found;
    Collect(pattern.FolderPart(), names == "*.*" ? "*" : names.c_str(), look, found);
    return found;
}

bool Name_IsPlain(std::string_view name) {
    const auto isPlain = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' || c == '-' ||
               c == '.';
    };
    return !name.empty() && name != "." && name.find("..") == std::string_view::npos &&
           std::ranges::all_of(name, isPlain);
}

bool Path_StaysBelow(std::string_view path) {
    if (path.empty() || path[0] == '\\' || path[0] == '/') return false;
    if (path.find(':') != std::string_view::npos || path.find('\0') != std::string_view::npos) return false;
    while (!path.empty()) {
        const size_t end = std::min(path.find_first_of("\\/"), path.size());
        if (path.substr(0, end) == "..") return false;
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return true;
}
