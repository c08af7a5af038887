/*
 * Builds whole-file operations on the Disk interface: reads and writes that go on after short
 * results, and files replaced as a whole. A NewFile holds the writers' turn for its target while
 * Add and AddFile collect the content in a file beside it, and Install then renames that over the
 * target. If it never gets that far, the destructor removes the file beside and the target stays
 * as it was.
 */
#include "platform/DiskFile.h"

#include "platform/Paths.h"
#include "platform/Trouble.h"

#include <cerrno>
#include <map>

namespace {

// A lock for each file that is being written. One lock for several files would let a slow copy to a stick hold up
// the till's counters.
std::shared_ptr<std::mutex> LockOf(std::string_view path) {
    static std::mutex guard;
    static auto& locks = *new std::map<std::string, std::weak_ptr<std::mutex>>;
    const std::lock_guard held(guard);
    std::erase_if(locks, [](const auto& entry) { return entry.second.expired(); });
    auto& known = locks[Name_Folded(Path_BelowRoot(path))];
    auto lock = known.lock();
    // Made while the guard is held, so two writers of one path can't end up with different locks.
    // The map holds only weak pointers; the lock lives as long as its users.
    if (!lock) known = lock = std::make_shared<std::mutex>();
    return lock;
}

} // namespace

bool Disk_MayTryAgain(bool isOwnDisk, int& failures) {
    // At most 20 pauses of 10 ms, about 200 ms for one read or write; the 21st failure is final.
    constexpr int most = 20, pauseMs = 10;
    if (errno != EIO || !isOwnDisk || ++failures > most) return false;
    TheDisk().Pause(pauseMs);
    return true;
}

void OpenedFile::Close() {
    const int reason = errno;
    if (Handle != -1) TheDisk().Close(Handle);
    Handle = -1;
    errno = reason;
}

size_t OpenedFile::Read(std::span<uint8_t> room, int64_t at) const {
    size_t done = 0;
    for (int failures = 0; done < room.size();) {
        const int got = TheDisk().Read(Handle, room.subspan(done), at + static_cast<int64_t>(done));
        // 0 is the end of the file, so the caller sees a count smaller than the room.
        if (got == 0 || (got < 0 && !Disk_MayTryAgain(IsOnOwnDisk, failures))) break;
        if (got > 0) done += static_cast<size_t>(got);
    }
    return done;
}

bool OpenedFile::Write(std::span<const uint8_t> bytes, int64_t at) const {
    for (int failures = 0; !bytes.empty();) {
        const int done = TheDisk().Write(Handle, bytes, at);
        if (done < 0 && Disk_MayTryAgain(IsOnOwnDisk, failures)) continue;
        if (done <= 0) {
            Trouble_OfDisk(errno);
            return false;
        }
        bytes = bytes.subspan(static_cast<size_t>(done));
        at += done;
    }
    return true;
}

std::optional<std::vector<uint8_t>> Disk_ReadFile(std::string_view path) {
    const OpenedFile file(path, ReadOnly | ShareAll);
    const int64_t size = file ? file.Size() : -1;
    if (size < 0) return {};
    std::vector<uint8_t> bytes(static_cast<size_t>(size));
    errno = EIO; // of one that ends too early
    if (file.Read(bytes, 0) != bytes.size()) return {};
    return bytes;
}

bool Disk_WriteOver(std::string_view path, std::span<const uint8_t> bytes) {
    const OpenedFile file(path, ShareAll);
    // Only content of exactly the same size is accepted, so the file neither grows nor keeps an
    // old tail.
    return file && file.Size() == std::ssize(bytes) && file.Write(bytes, 0) && file.Flush();
}

WriterTurn::WriterTurn(std::string_view path) : OfFile(LockOf(path)), Held(*OfFile) {}

NewFile::NewFile(std::string_view target)
    : Turn(target), Target(target), Beside(Target + "~"),
      File(Beside, Create | Truncate | WriteOnly | ShareAll | OwnName) {
    if (!File && errno == EROFS) Trouble_OfDisk(errno);
}

NewFile::~NewFile() {
    if (Installed || !File) return;
    File.Close();
    // Kept so that the caller still sees why the writing failed, not how the removal went.
    const int reason = errno;
    TheDisk().Remove(Beside);
    errno = reason;
}

bool NewFile::Add(std::span<const uint8_t> bytes) {
    if (!File.Write(bytes, Size)) return false;
    Size += static_cast<int64_t>(bytes.size());
    return true;
}

bool NewFile::AddFile(std::string_view source) {
    const OpenedFile from(source, ReadOnly | ShareAll);
    if (!from) return false;
    std::vector<uint8_t> block(1 << 16);
    const int64_t end = from.Size();
    for (int64_t at = 0; at < end;) {
        // 150'000 bytes go in parts of 65'536, 65'536 and 18'928.
        const auto part = std::span(block).first(static_cast<size_t>(std::min<int64_t>(end - at, 1 << 16)));
        if (from.Read(part, at) != part.size() || !Add(part)) return false;
        at += static_cast<int64_t>(part.size());
    }
    return true;
}

bool NewFile::Install() {
    // Flushed before the rename, or a power loss could leave the target's name on content that
    // never reached the disk.
    if (!File.Flush() || TheDisk().Rename(Beside, Target) != 0) return false;
    // Set before the folder is flushed: the name beside is already gone, so false from the next
    // line means that the new file is in place but may not last.
    Installed = true;
    return TheDisk().FlushFolder(Path_Folder(Target)) == 0;
}
