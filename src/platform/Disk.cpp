/*
 * Carries out the terminal's file operations on the host, with paths resolved below one root
 * folder. Opening and listing go through OpenBelowRoot; removing, renaming and making folders
 * first hold the parent folder open in a NamedPlace and then act on the bare name in it. Open also
 * enters files in a table shared by the whole process, which enforces the sharing flags, so what
 * Disk::Open gives has to go back through Disk::Close. Failures are told by errno, which is why
 * the cleanup steps save and restore it.
 */
#include "platform/Disk.h"

#include "platform/Paths.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <ctime>
#include <map>
#include <mutex>

namespace {

// For kernels and sandboxes without openat2: from folder to folder, and no link is followed at all.
int OpenStepByStep(const std::string& path, int flags) {
    int folder = Root_Handle();
    for (size_t at = 0;;) {
        const size_t end = path.find('/', at);
        const bool isLast = end == std::string::npos;
        // O_PATH with O_NOFOLLOW alone would open a link itself; O_DIRECTORY makes that fail for a
        // link in the middle of the path.
        const int how = O_NOFOLLOW | O_CLOEXEC | (isLast ? flags : O_PATH | O_DIRECTORY);
        const int next = openat(folder, path.substr(at, end - at).c_str(), how, 0644);
        const int reason = errno;
        // The root's handle is shared and stays open; only the folders opened on the way are
        // closed.
        if (folder != Root_Handle()) close(folder);
        errno = reason;
        if (isLast || next == -1) return next;
        folder = next;
        at = end + 1;
    }
}

// Symbolic links, too, must not lead out of the root.
int OpenBelowRoot(const std::string& path, int flags) {
    open_how how{};
    how.flags = static_cast<uint64_t>(flags | O_CLOEXEC);
    // openat2 refuses a mode when nothing is to be created.
    how.mode = flags & O_CREAT ? 0644 : 0;
    how.resolve = RESOLVE_BENEATH;
    const auto file = static_cast<int>(syscall(SYS_openat2, Root_Handle(), path.c_str(), &how, sizeof how));
    return file == -1 && (errno == ENOSYS || errno == EPERM) ? OpenStepByStep(path, flags) : file;
}

// The folder of a path, held open, and the name in it.
class NamedPlace {
public:
    explicit NamedPlace(std::string_view path) {
        const std::string whole = Path_BelowRoot(path);
        const size_t slash = whole.rfind('/');
        Name = whole.substr(slash == std::string::npos ? 0 : slash + 1);
        Folder = OpenBelowRoot(slash == std::string::npos ? "." : whole.substr(0, slash), O_PATH | O_DIRECTORY);
        // The parent folder is what is missing here, and callers tell that from a missing file by
        // ENOTDIR.
        if (Folder == -1 && errno == ENOENT) errno = ENOTDIR;
    }
    ~NamedPlace() {
        // The destructor runs after the caller's system call has failed or succeeded, so its close
        // must not replace that call's errno.
        const int reason = errno;
        if (Folder != -1) close(Folder);
        errno = reason;
    }
    NamedPlace(const NamedPlace&) = delete;
    NamedPlace& operator=(const NamedPlace&) = delete;
    explicit operator bool() const { return Folder != -1; }

    int Folder;
    std::string Name;
};

// Who has which file open, and what they leave to others. The whole program is one process.
class OpenFiles {
public:
    bool Add(int file, int flags) {
        struct stat info;
        if (fstat(file, &info) != 0) return false;
        // Device and inode identify the file, so two names of the same file are still seen as one.
        const Use next{info.st_dev, info.st_ino, Access(flags), flags & ShareAll};
        const std::lock_guard held(Guard);
        for (const auto& [other, use] : Uses) {
            const bool same = use.Device == next.Device && use.Node == next.Node;
            // Each side must allow what the other does. A reader that shares only reading keeps a
            // writer out, even one that shares everything itself.
            if (same && ((next.Access & ~use.Shared) != 0 || (use.Access & ~next.Shared) != 0)) {
                errno = EBUSY;
                return false;
            }
        }
        // A probe has passed the same check but leaves no entry behind, so it hinders nobody.
        if (!(flags & Probe)) Uses[file] = next;
        return true;
    }
    void Remove(int file) {
        const std::lock_guard held(Guard);
        Uses.erase(file);
    }

private:
    struct Use {
        dev_t Device;
        ino_t Node;
        int Access, Shared; // bits of ShareRead and ShareWrite
    };
    // Access is expressed in the share bits to be comparable with them: ReadOnly gives ShareRead,
    // neither flag gives both bits.
    static int Access(int flags) { return (flags & WriteOnly ? 0 : ShareRead) | (flags & ReadOnly ? 0 : ShareWrite); }
    std::mutex Guard;
    std::map<int, Use> Uses;
};

OpenFiles& Opened() {
    static auto& files = *new OpenFiles; // lasts as long as any global object that has a file open
    return files;
}

int HostFlags(int flags) {
    // Truncate isn't translated here, because Open cuts the file itself later.
    int host = flags & ReadOnly ? O_RDONLY : flags & WriteOnly ? O_WRONLY : O_RDWR;
    if (flags & WriteThrough) host |= O_DSYNC;
    if (flags & Create) host |= O_CREAT;
    return host;
}

int CloseWithReason(int file) {
    const int reason = errno;
    close(file);
    errno = reason;
    return -1;
}

int FlushWith(int (*flush)(int), std::string_view path) {
    // Opened for reading and not with O_PATH, since fsync and syncfs reject such a handle.
    const int folder = OpenBelowRoot(Path_BelowRoot(path), O_RDONLY | O_DIRECTORY);
    if (folder == -1) return -1;
    const int result = flush(folder);
    CloseWithReason(folder);
    return result;
}

std::atomic<Disk*> Replaced;

} // namespace

Disk& TheDisk() {
    // Not destroyed at exit, so destructors of global objects can still close their files through
    // it.
    static auto& own = *new Disk;
    Disk* other = Replaced;
    return other ? *other : own;
}

Disk* Disk_Use(Disk* other) { return Replaced.exchange(other); }

int Disk::Open(std::string_view path, int flags) {
    const std::string_view folder = Path_Folder(path);
    // With OwnName the last part is turned into its host name directly, and only the folder goes
    // through Path_BelowRoot. Without a backslash rfind gives npos, and adding 1 wraps to 0: the
    // whole path is the name.
    const std::string host = flags & OwnName
                                 ? Path_BelowRoot(folder) + '/' + Name_OnHost(path.substr(path.rfind('\\') + 1))
                                 : Path_BelowRoot(path);
    const int file = OpenBelowRoot(host, HostFlags(flags));
    if (file == -1) {
        // The host reports ENOENT for a missing file and a missing folder alike, so the folder is
        // tried on its own to tell them apart.
        if (errno == ENOENT) errno = NamedPlace(path) ? ENOENT : ENOTDIR;
        return -1;
    }
    struct stat info;
    // The host lets a folder be opened for reading, but here only files may be.
    if (fstat(file, &info) == 0 && S_ISDIR(info.st_mode)) {
        errno = EISDIR;
        return CloseWithReason(file);
    }
    if (!Opened().Add(file, flags)) return CloseWithReason(file);
    // Cut only after the sharing check: with O_TRUNC in the open call, a file that somebody else
    // has open would be emptied before the refusal.
    if (flags & Truncate && ftruncate(file, 0) != 0) {
        Opened().Remove(file);
        return CloseWithReason(file);
    }
    return file;
}

int Disk::Close(int file) {
    // The entry goes first. Once closed, the number can be given to another thread's file at once,
    // and that entry would be removed instead.
    Opened().Remove(file);
    return close(file);
}

int Disk::Read(int file, std::span<uint8_t> room, int64_t at) {
    return static_cast<int>(pread(file, room.data(), room.size(), at));
}

int Disk::Write(int file, std::span<const uint8_t> bytes, int64_t at) {
    // A file without a name went with its volume: what is written there is lost.
    struct stat info;
    if (fstat(file, &info) == 0 && info.st_nlink == 0) {
        errno = ENODEV;
        return -1;
    }
    return static_cast<int>(pwrite(file, bytes.data(), bytes.size(), at));
}

int Disk::Cut(int file, int64_t size) { return ftruncate(file, size); }
int Disk::Flush(int file) { return fdatasync(file); }

int Disk::Remove(std::string_view path) {
    const NamedPlace place(path);
    return place ? unlinkat(place.Folder, place.Name.c_str(), 0) : -1;
}

int Disk::Rename(std::string_view from, std::string_view to) {
    const NamedPlace old(from);
    if (!old) return -1;
    const NamedPlace next(to);
    return next ? renameat(old.Folder, old.Name.c_str(), next.Folder, next.Name.c_str()) : -1;
}

int Disk::Swap(std::string_view a, std::string_view b) {
    const NamedPlace one(a), other(b);
    if (!one || !other) return -1;
    return renameat2(one.Folder, one.Name.c_str(), other.Folder, other.Name.c_str(), RENAME_EXCHANGE);
}

int Disk::MakeFolder(std::string_view path) {
    const NamedPlace place(path);
    return place ? mkdirat(place.Folder, place.Name.c_str(), 0755) : -1;
}

int Disk::RemoveFolder(std::string_view path) {
    const NamedPlace place(path);
    return place ? unlinkat(place.Folder, place.Name.c_str(), AT_REMOVEDIR) : -1;
}

int Disk::FlushFolder(std::string_view path) { return FlushWith(fsync, path); }
int Disk::FlushVolume(std::string_view path) { return FlushWith(syncfs, path); }

void Disk::Pause(int ms) {
    // 1500 ms become 1 s and 500'000'000 ns, as the nanoseconds must stay below a full second.
    const timespec time{ms / 1000, ms % 1000 * 1'000'000L};
    nanosleep(&time, nullptr);
}

std::optional<DiskEntry> Disk_Look(std::string_view path) {
    const NamedPlace place(path);
    struct stat info;
    // A link is described as itself and not followed, so it can't report on something outside the
    // root.
    if (!place || fstatat(place.Folder, place.Name.c_str(), &info, AT_SYMLINK_NOFOLLOW) != 0) return {};
    return DiskEntry{Name_OfTerminal(place.Name), S_ISDIR(info.st_mode), static_cast<uint64_t>(info.st_size)};
}

std::optional<std::vector<DiskEntry>> Disk_List(std::string_view folder) {
    const int handle = OpenBelowRoot(Path_BelowRoot(folder), O_RDONLY | O_DIRECTORY);
    if (handle == -1) return {};
    // From here on the directory stream owns the handle, and closedir closes it; only after a
    // failure is it still ours to close.
    DIR* names = fdopendir(handle);
    if (!names) {
        CloseWithReason(handle);
        return {};
    }
    std::vector<DiskEntry> entries;
    while (const dirent* entry = readdir(names)) {
        const std::string_view name = entry->d_name;
        struct stat info;
        // An entry that vanished since it was read is left out and doesn't fail the list.
        if (name == "." || name == ".." || fstatat(handle, entry->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0) continue;
        entries.push_back({Name_OfTerminal(name), S_ISDIR(info.st_mode), static_cast<uint64_t>(info.st_size)});
    }
    closedir(names);
    return entries;
}

int64_t Disk_Size(int file) {
    struct stat info;
    return fstat(file, &info) == 0 ? info.st_size : -1;
}
