#include "core/file/File.h"

#include "core/file/TextFile.h"
#include "core/sync/Sync.h"
#include "platform/DiskFile.h"
#include "platform/Paths.h"
#include "platform/Trouble.h"

#include <cerrno>
#include <set>

namespace {

bool DeviceIsGone(int reason) { return reason == ENODEV || reason == ENXIO || reason == EBADF; }

bool IsFree(const Path& path) { return static_cast<bool>(OpenedFile(path.View(), Probe)); } // nobody has it open

// Files that are there, but could not be read. Whoever tried may take them for missing, and begin them anew.
struct {
    Lock Guard;
    std::set<std::string> Names;
} Unread;

Path UnreadList() { return Path(OwnDisk) + "Unread.lst"; } // for the next start

bool IsUnread(const Path& path) {
    {
        const Held held(Unread.Guard);
        if (Unread.Names.empty()) return false;
    }
    const std::string name = Path_BelowRoot(path.View()); // may look into its folder, which may be on a slow stick
    const Held held(Unread.Guard);
    const auto found = Unread.Names.find(name);
    if (found == Unread.Names.end() || Disk_Look(path.View())) return found != Unread.Names.end();
    Unread.Names.erase(found); // it was put aside
    return false;
}

} // namespace

void File_NoteUnread(const Path& path) {
    if (!path.View().starts_with(OwnDisk)) return; // a copy, on a card or a stick: the next one may take its place
    {
        const Held held(Unread.Guard);
        if (!Unread.Names.insert(Path_BelowRoot(path.View())).second) return;
    }
    File_Append(UnreadList(), TextBytes(std::string(path.View()) + '\n'));
}

std::vector<Path> File_TakeUnread() {
    std::vector<Path> files;
    const auto list = File_ReadText(UnreadList());
    if (!list) return files;
    for (const Stringx& name : Stringx(*list).Split('\n', false))
        if (File_Exists(name) && !File_Read(name)) files.emplace_back(name);
    File_Delete(UnreadList());
    return files;
}

std::optional<Buffer> File_Read(const Path& path) {
    auto bytes = Disk_ReadFile(path.View());
    const bool isUnread = !bytes && errno != ENOENT && errno != ENOTDIR;
    if (isUnread) {
        Trouble_OfDisk(errno);
        File_NoteUnread(path);
        return {};
    }
    const Held held(Unread.Guard);
    if (!Unread.Names.empty()) Unread.Names.erase(Path_BelowRoot(path.View()));
    return bytes;
}

bool File_Replace(const Path& path, Bytes bytes) {
    if (IsUnread(path)) return false;
    NewFile file(path.View());
    return file && file.Add(bytes) && file.Install();
}

bool File_Append(const Path& path, Bytes bytes) {
    const WriterTurn turn(path.View());
    const bool isNew = !Disk_Look(path.View());
    const OpenedFile file(path.View(), Create | WriteOnly | ShareAll);
    if (!file) return false;
    const int64_t size = file.Size();
    if (!file.Write(bytes, size) || !file.Flush()) {
        file.Cut(size);
        return false;
    }
    return !isNew || TheDisk().FlushFolder(Path_Folder(path.View())) == 0;
}

bool File_Move(const Path& from, const Path& to) {
    if (TheDisk().Rename(from.View(), to.View()) != 0) {
        const bool isOtherVolume = errno == EXDEV;
        return isOtherVolume && File_Copy(from, to, true) && File_Delete(from);
    }
    const std::string_view left = Path_Folder(from.View()), reached = Path_Folder(to.View());
    return TheDisk().FlushFolder(reached) == 0 && (left == reached || TheDisk().FlushFolder(left) == 0);
}

int64_t File_GetSize(const Path& path) {
    const auto entry = Disk_Look(path.View());
    return entry && !entry->IsFolder ? static_cast<int64_t>(entry->Size) : -1;
}

_CFile::~_CFile() {
    if (IsOpen()) Close();
}

bool _CFile::Open(const Path& path, int flags) {
    if (IsOpen() && !Close()) return Fail(FileError::NotClosed);
    File = TheDisk().Open(path.View(), flags);
    if (File == -1) {
        if (errno == EROFS) Trouble_OfDisk(errno);
        if (errno == ENOENT) return Fail(FileError::NotFound);
        const bool denied = errno == EACCES || errno == EPERM || errno == EBUSY || errno == EISDIR || errno == EROFS;
        return Fail(denied ? FileError::Denied : FileError::OpenFailed);
    }
    Name = path;
    Flags = flags;
    Place = 0;
    if (flags & AtEnd && !Seek(0, 2)) {
        Close();
        return Fail(FileError::NoEnd);
    }
    return true;
}

bool _CFile::Close() {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    const int file = std::exchange(File, -1);
    Name.Clear();
    Last = FileError::None;
    return TheDisk().Close(file) == 0;
}

bool _CFile::Write(Bytes bytes) {
    if (!bytes.data()) return Fail(FileError::NullArgument);
    if (bytes.empty()) return Fail(FileError::NothingToWrite);
    if (!IsOpen()) return Fail(FileError::NotOpen);

    size_t most = bytes.size(); // some devices take small pieces only
    const bool isOwnDisk = Name.View().starts_with(OwnDisk);
    for (int retries = 0, failures = 0; !bytes.empty();) {
        const Bytes piece = bytes.first(std::min(most, bytes.size()));
        const int done = TheDisk().Write(File, piece, Place);
        if (done >= 0) {
            Place += done;
            bytes = bytes.subspan(static_cast<size_t>(done));
            if (static_cast<size_t>(done) < piece.size()) TheDisk().Pause(1);
        } else if ((errno == EIO || errno == EOPNOTSUPP) && most > 255) {
            most = most > 4095 ? 4095 : 255;
        } else if (Disk_MayTryAgain(isOwnDisk, failures)) {
            continue;
        } else if (errno == EIO || errno == EOPNOTSUPP || DeviceIsGone(errno) || ++retries > 500) {
            Trouble_OfDisk(errno);
            return Fail(FileError::WriteFailed);
        } else {
            TheDisk().Pause(10);
        }
    }
    return true;
}

bool _CFile::Read(Room room, uint32_t& count) {
    count = 0;
    if (!room.data()) return Fail(FileError::NullArgument);
    if (!IsOpen()) return Fail(FileError::NotOpen);

    size_t most = room.size();
    for (int retries = 0; count < room.size();) {
        const Room piece = room.subspan(count, std::min(most, room.size() - count));
        const int done = TheDisk().Read(File, piece, Place);
        if (done == 0) break;
        if (done > 0) {
            Place += done;
            count += static_cast<uint32_t>(done);
        } else if (DeviceIsGone(errno) || ++retries > 1001) {
            return Fail(FileError::ReadFailed);
        } else {
            most = 255;
            TheDisk().Pause(1);
        }
    }
    return true;
}

bool _CFile::ReadExact(Room room) {
    uint32_t count;
    if (!Read(room, count)) return false;
    return count == room.size() || Fail(FileError::ReadFailed);
}

bool _CFile::Seek(int64_t distance, int origin) {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    if (origin < 0 || origin > 2) return false;
    const int64_t from = origin == 0 ? 0 : origin == 1 ? Place : Disk_Size(File);
    if (from < 0 || from + distance < 0) return Fail(FileError::SeekFailed);
    Place = from + distance;
    return true;
}

bool _CFile::Tell(uint32_t& place) {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    place = static_cast<uint32_t>(Place);
    return true;
}

bool _CFile::Flush() {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    return TheDisk().Flush(File) == 0 || Fail(FileError::FlushFailed);
}

bool _CFile::GetSize(uint64_t& size) {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    const int64_t now = Disk_Size(File);
    if (now >= 0) size = static_cast<uint64_t>(now);
    return now >= 0;
}

bool _CFile::CopyTo(const Path& target, bool overwrite) {
    if (!IsOpen()) return Fail(FileError::NotOpen);
    if (!overwrite && IsFree(target)) return Fail(FileError::TargetExists);
    const Path source = Name;
    const int flags = Flags & ~Truncate; // the copy is to be kept
    return Close() && File_Copy(source, target, overwrite) && Open(target, flags);
}
