/*
 * Finds files for the terminal's paths below one root folder, whatever the upper and lower case of
 * their names. A path is split into parts and tried as it is spelled; only if nothing is there is
 * each part looked up in lists of names that are kept between calls. The root is one shared place,
 * and lookups go through its descriptor. Setting it takes no lock, so that must be done before
 * other threads ask for paths.
 */
#include "platform/Paths.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <map>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace {

struct RootPlace {
    std::string Folder;
    int Handle = -1;

    // Closes the number that Root_Handle gave out before, so callers must ask again after a
    // change. If the folder can't be opened, Handle is -1 and lookups below it fail.
    void Set(std::string folder) {
        std::error_code ignored; // a root that can't be made shows in every later call
        std::filesystem::create_directories(folder, ignored);
        if (Handle != -1) close(Handle);
        Folder = std::move(folder);
        Handle = open(Folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    }
    static RootPlace& Get() {
        static auto& place = *new RootPlace(FromEnvironment()); // files are still written while the program ends
        return place;
    }

private:
    static RootPlace FromEnvironment() {
        const char* root = getenv("Q7R_ROOT");
        const char* home = getenv("HOME");
        RootPlace place;
        place.Set(root && *root ? root : std::string(home ? home : "") + "/.local/share/q7r");
        return place;
    }
};

// The names in one folder, kept because the program often asks for optional files that are not there.
struct KnownFolder {
    timespec Changed{};
    bool Settled = false; // its time moves every few milliseconds only: a list read sooner may miss a change
    std::unordered_map<std::string, std::string> Names; // by folded name
};

// For 10'000'000, a folder changed at 5.995 s and looked at at 6.002 s gives 1'000'000'000 +
// 2'000'000 - 995'000'000 = 7'000'000: not older, so its list is read again next time.
bool IsOlder(const timespec& changed, int64_t nanoseconds) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return (now.tv_sec - changed.tv_sec) * 1'000'000'000LL + now.tv_nsec - changed.tv_nsec > nanoseconds;
}

// The time was taken before the folder is read, so a change during the reading shows as another
// time at the next call. A folder that can't be opened gives an empty list.
KnownFolder ReadFolder(const std::string& folder, const timespec& changed) {
    KnownFolder known{changed, IsOlder(changed, 10'000'000), {}};
    const int handle = openat(Root_Handle(), folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    DIR* entries = handle == -1 ? nullptr : fdopendir(handle);
    if (!entries) return known;
    while (const dirent* entry = readdir(entries)) {
        known.Names.emplace(Name_Folded(Name_OfTerminal(entry->d_name)), entry->d_name);
    }
    closedir(entries);
    return known;
}

// The name as it is written in the folder, or as it was asked for when the folder has none like it.
std::string FindName(const std::string& folder, std::string_view name) {
    static std::mutex guard;
    static auto& folders = *new std::map<std::string, KnownFolder>;

    struct stat now;
    if (fstatat(Root_Handle(), folder.c_str(), &now, 0) != 0) return Name_OnHost(name);
    const std::lock_guard held(guard);
    // The root is part of the key, so that lists from before a Root_Set don't answer for the new
    // root.
    KnownFolder& known = folders[Root_Folder() + '/' + folder];
    const bool same = known.Changed.tv_sec == now.st_mtim.tv_sec && known.Changed.tv_nsec == now.st_mtim.tv_nsec;
    if (!same || !known.Settled) known = ReadFolder(folder, now.st_mtim);
    const auto found = known.Names.find(Name_Folded(name));
    return found == known.Names.end() ? Name_OnHost(name) : found->second;
}

// The parts are views into path and live no longer than its text. "\Flash Disk\..\host\\a" gives
// "host" and "a"; a ".." with nothing before it is dropped, so it doesn't lead above the root.
std::vector<std::string_view> SplitPath(std::string_view path) {
    std::vector<std::string_view> parts;
    while (!path.empty()) {
        const size_t end = std::min(path.find_first_of("\\/"), path.size());
        const std::string_view part = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (part.empty() || part == ".") continue;
        if (part != "..") {
            parts.push_back(part);
        } else if (!parts.empty()) {
            parts.pop_back();
        }
    }
    return parts;
}

void AddPart(std::string& path, const std::string& part) {
    if (!path.empty()) path += '/';
    path += part;
}

} // namespace

const std::string& Root_Folder() { return RootPlace::Get().Folder; }
int Root_Handle() { return RootPlace::Get().Handle; }
void Root_Set(std::string folder) { RootPlace::Get().Set(std::move(folder)); }

bool Root_Claim() {
    // Root_Handle was opened with O_PATH, which flock refuses, so the folder is opened anew for
    // reading.
    const int folder = openat(Root_Handle(), ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    return folder != -1 && flock(folder, LOCK_EX | LOCK_NB) == 0; // stays open, and with it the claim
}

std::string Path_BelowRoot(std::string_view path) {
    const auto parts = SplitPath(path);
    if (parts.empty()) return ".";

    std::string exact;
    for (const auto part : parts) AddPart(exact, Name_OnHost(part));
    if (faccessat(Root_Handle(), exact.c_str(), F_OK, AT_SYMLINK_NOFOLLOW) == 0) return exact;

    std::string found;
    // Each part is looked up in the folder found so far. Once a folder is missing, the parts below
    // it stay as they were asked for.
    for (const auto part : parts) AddPart(found, FindName(found.empty() ? "." : found, part));
    return found;
}

std::string Path_OnHost(std::string_view path) { return Root_Folder() + '/' + Path_BelowRoot(path); }

std::string Name_OnHost(std::string_view name) {
    std::string host;
    for (const char letter : name) {
        const auto byte = static_cast<unsigned char>(letter);
        if (byte < 0x80) {
            host += letter;
        } else {
            // 0xE9 becomes 0xC3 0xA9: its upper two bits go into the first byte, the lower six
            // into the second.
            host += static_cast<char>(0xC0 | byte >> 6);
            host += static_cast<char>(0x80 | (byte & 0x3F));
        }
    }
    return host;
}

// A letter that the terminal lacks keeps its lowest byte, as there.
std::string Name_OfTerminal(std::string_view hostName) {
    std::string name;
    uint32_t letter = 0;
    for (const char part : hostName) {
        const auto byte = static_cast<unsigned char>(part);
        const bool goesOn = (byte & 0xC0) == 0x80;
        // For 0xC3 0xA9, 0xC3 << 6 | 0x29 is 0x30E9, whose lowest byte 0xE9 replaces the 0xC3
        // added before.
        letter = goesOn ? letter << 6 | (byte & 0x3F) : byte;
        if (goesOn && !name.empty()) name.pop_back();
        name += static_cast<char>(letter & 0xFF);
    }
    return name;
}

std::string Name_Folded(std::string_view name) {
    std::string folded(name);
    for (char& letter : folded) {
        const auto byte = static_cast<unsigned char>(letter);
        // Bytes are Latin-1, as in Name_OnHost. 0xD7 is the multiplication sign; with 0x20 added
        // it would become the division sign.
        const bool isUpper = (byte >= 'A' && byte <= 'Z') || (byte >= 0xC0 && byte <= 0xDE && byte != 0xD7);
        if (isUpper) letter = static_cast<char>(byte + 0x20);
    }
    return folded;
}

std::string_view Path_Folder(std::string_view path) {
    const size_t end = path.rfind('\\');
    return path.substr(0, end == std::string_view::npos ? 0 : end);
}
