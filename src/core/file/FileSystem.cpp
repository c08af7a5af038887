#include "core/file/FileSystem.h"

#include "core/Checksum.h"
#include "core/DateTime.h"
#include "core/ErrorLog.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "platform/DiskFile.h"
#include "platform/Paths.h"
#include "platform/Volumes.h"

#include <cerrno>
#include <filesystem>
#include <set>

namespace {

bool Report(int reason, Error::Code other) {
    switch (reason) {
    case ENOENT: return ErrorLog().Report(Error::FileNotFound);
    case ENOTDIR: return ErrorLog().Report(Error::PathNotFound);
    case EACCES:
    case EPERM:
    case EBUSY:
    case EISDIR:
    case EROFS: return ErrorLog().Report(Error::AccessDenied);
    case EEXIST: return ErrorLog().Report(Error::CopyTargetExists);
    case EINVAL:
    case ENAMETOOLONG: return ErrorLog().Report(Error::InvalidName);
    default: return ErrorLog().Report(other);
    }
}

bool IsThere(const Path& path, bool folder) {
    const auto entry = Disk_Look(path.View());
    if (!entry) ErrorLog().Report(Error::FileNotFound);
    return entry && entry->IsFolder == folder;
}

bool IsSameFile(const Path& a, const Path& b) { return Path_BelowRoot(a.View()) == Path_BelowRoot(b.View()); }

struct Protected {
    Lock Guard;
    std::set<std::string> Names;
};
Protected& ProtectedNames() {
    static Protected names;
    return names;
}

bool Move(const Path& source, const Path& target, bool folder, const Error::Code (&codes)[3]) {
    if (!IsThere(source, folder)) return ErrorLog().Report(codes[0]);
    const auto there = Disk_Look(target.View());
    if (there && there->IsFolder == folder) return ErrorLog().Report(codes[1]);
    return (!there && File_Move(source, target)) || ErrorLog().Report(codes[2]);
}

std::optional<Volume> FindVolume(VolumeKind kind) {
    constexpr std::string_view words[] = {"flash disk", "storage card", "usb disk"};
    for (const Volume& volume : Volumes_List()) {
        if (Name_Folded(volume.Folder).find(words[static_cast<int>(kind)]) != std::string::npos) return volume;
    }
    return {};
}

} // namespace

bool File_Exists(const Path& path) { return IsThere(path, false); }
bool Folder_Exists(const Path& path) { return !path.IsEmpty() && IsThere(path, true); }

bool File_Delete(const Path& path) {
    const bool isOwnDisk = path.View().starts_with(OwnDisk);
    for (int failures = 0; TheDisk().Remove(path.View()) != 0;)
        if (!Disk_MayTryAgain(isOwnDisk, failures)) return Report(errno, Error::DeleteFailed);
    return true;
}

bool File_Copy(const Path& source, const Path& target, bool overwrite) {
    if (!overwrite && Disk_Look(target.View())) return ErrorLog().Report(Error::CopyTargetExists);
    errno = 0;
    NewFile copy(target.View());
    return (copy && copy.AddFile(source.View()) && copy.Install()) || Report(errno, Error::CopyFailed);
}

bool File_MoveNew(const Path& source, const Path& target) {
    return Move(source, target, false, {Error::MoveNoSource, Error::MoveTargetExists, Error::MoveFailed});
}

// A till whose clock has lost its battery lives through the same seconds at every start.
bool File_SetAside(const Path& damaged) {
    const Path stamped = Stringx("|t.|t", {damaged, std::string_view(Date_NowStamp())});
    Path aside = stamped;
    for (int more = 2; File_Exists(aside); ++more) aside = Stringx("|t-|i", {stamped, more});
    return File_MoveNew(damaged, aside);
}

bool Folder_Move(const Path& source, const Path& target) {
    return Move(source, target, true,
                {Error::FolderMoveNoSource, Error::FolderMoveTargetExists, Error::FolderMoveFailed});
}

bool Folder_Create(const Path& path) {
    if (path.IsEmpty()) return false;
    if (TheDisk().MakeFolder(path.View()) == 0) return TheDisk().FlushFolder(path.FolderPart().View()) == 0;
    const auto there = Disk_Look(path.View());
    return (there && there->IsFolder) || ErrorLog().Report(Error::FolderCreate);
}

bool Folder_Remove(const Path& path) { return TheDisk().RemoveFolder(path.View()) == 0; }

bool Folder_CreatePath(const Path& path) {
    const Path above = path.FolderPart();
    const bool isTop = above.IsEmpty() || above == "." || above == "\\";
    return (isTop || Disk_Look(above.View()) || Folder_CreatePath(above)) && Folder_Create(path);
}

bool Folder_Delete(const Path& path) {
    if (!Folder_MayGo(path)) return ErrorLog().Report(Error::TreeProtected);
    return (Folder_Empty(path) && Folder_Remove(path)) || ErrorLog().Report(Error::TreeDelete);
}

bool Folder_Empty(const Path& folder) {
    bool done = true;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Files | Folders | Deep)) {
        done &= entry.IsFolder ? Folder_Remove(entry.Full()) : File_Delete(entry.Full());
    }
    return done;
}

bool Folder_Copy(const Path& source, const Path& target) {
    return Folder_Exists(source) && Folder_Create(target) && Folder_CopyInto(source, target);
}

bool Folder_CopyInto(const Path& source, const Path& target) {
    if (!Folder_Exists(source) || !Folder_Exists(target)) return false;
    bool done = true;
    for (const FolderEntry& entry : Folder_Entries(source + "\\*", Files | Folders)) {
        const Path to = target + "\\" + entry.Name.View();
        done &= entry.IsFolder ? Folder_Copy(entry.Full(), to) : File_Copy(entry.Full(), to, true);
    }
    return done;
}

int Files_Delete(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return static_cast<int>(std::ranges::count_if(files, [](const auto& file) { return File_Delete(file.Full()); }));
}

int Files_DeleteAll(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return static_cast<int>(std::ranges::count_if(files, [](const auto& file) { return !File_Delete(file.Full()); }));
}

bool Folder_MayGo(const Path& path) {
    std::string_view name = path.View();
    const size_t start = name.find_first_not_of("\\/.");
    if (start == std::string_view::npos) return false;
    name.remove_prefix(start);
    const size_t end = name.find_first_of("\\/");
    const bool isBelow = end != std::string_view::npos && name.find_first_not_of("\\/", end) != std::string_view::npos;
    if (isBelow) return true;
    Protected& names = ProtectedNames();
    const Held held(names.Guard);
    return !names.Names.contains(Name_Folded(name.substr(0, end)));
}

void Folder_Protect(const Stringx& folder) {
    Protected& names = ProtectedNames();
    const Held held(names.Guard);
    names.Names.insert(Name_Folded(folder.View()));
}

bool File_CopyAndVerify(const Path& target, const Path& source) {
    if (IsSameFile(target, source)) return false;
    for (int tries = 0; tries < 3; tries++) {
        if (tries > 0) TheDisk().Pause(10);
        NewFile copy(target.View());
        if (copy && copy.AddFile(source.View()) && File_Compare(copy.Place(), source)) return copy.Install();
    }
    return false;
}

std::vector<Path> Files_Copy(const Path& folder, const Path& pattern) {
    std::vector<Path> failed;
    for (const FolderEntry& file : Folder_Entries(pattern, Files)) {
        if (!File_CopyAndVerify(folder + "\\" + file.Name.View(), file.Full())) failed.push_back(file.Full());
    }
    return failed;
}

bool File_AppendFiles(const Path& target, const std::vector<Path>& sources) {
    const int64_t before = File_GetSize(target);
    for (const Path& source : sources) {
        const auto bytes = File_Read(source);
        if (bytes && File_Append(target, *bytes)) continue;
        if (before < 0) {
            File_Delete(target);
        } else {
            _CFile file;
            if (file.Open(target, WriteOnly | ShareAll)) TheDisk().Cut(file.GetHandle(), before);
        }
        return false;
    }
    return true;
}

int Files_SortByNumber(const Path& root, const Path& folder, const Stringx& suffix, size_t digits, bool move) {
    int copied = 0;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*" + suffix.View(), Files)) {
        if (digits >= file.Name.Length()) continue;
        const int32_t number = file.Name.ToLong(static_cast<uint16_t>(digits));
        const Path target = root + Stringx("\\|4#", {number / 100}).View();
        if (!Folder_Create(target) || !File_CopyAndVerify(target + "\\" + file.Name.View(), file.Full())) continue;
        if (move) File_Delete(file.Full());
        copied++;
    }
    return copied;
}

bool File_IsNewer(const Path& file, const Path& than) {
    std::error_code missing, otherMissing;
    const auto changed = std::filesystem::last_write_time(Path_OnHost(file.View()), missing);
    const auto before = std::filesystem::last_write_time(Path_OnHost(than.View()), otherMissing);
    return !missing && !otherMissing && changed > before;
}

bool File_Compare(const Path& a, const Path& b, uint64_t fromA, uint64_t fromB) {
    _CFile first, second;
    uint64_t sizeA = 0, sizeB = 0;
    if (!first.Open(a, ReadOnly | ShareAll) || !second.Open(b, ReadOnly | ShareAll)) return false;
    if (!first.GetSize(sizeA) || !second.GetSize(sizeB) || sizeA < fromA || sizeA - fromA != sizeB - fromB)
        return false;
    first.Seek(static_cast<int64_t>(fromA));
    second.Seek(static_cast<int64_t>(fromB));
    Buffer blockA(1 << 16), blockB(1 << 16);
    for (uint64_t left = sizeA - fromA; left > 0;) {
        const size_t size = std::min<uint64_t>(left, blockA.size());
        const Room partA = Room(blockA).first(size), partB = Room(blockB).first(size);
        if (!first.ReadExact(partA) || !second.ReadExact(partB) || !std::ranges::equal(partA, partB)) return false;
        left -= size;
    }
    return true;
}

bool Folder_Compare(const Path& a, const Path& b) {
    for (const int look : {Files, Folders}) {
        const auto inA = Folder_Entries(a + "\\*", look), inB = Folder_Entries(b + "\\*", look);
        const auto areEqual = [&](const FolderEntry& one, const FolderEntry& other) {
            return look == Files ? File_Compare(one.Full(), other.Full()) : Folder_Compare(one.Full(), other.Full());
        };
        if (!std::ranges::equal(inA, inB, areEqual)) return false;
    }
    return true;
}

std::optional<std::string> File_Sha1(const Path& path) {
    _CFile file;
    if (!file.Open(path, ReadOnly | ShareAll)) return {};
    Sha1 sum;
    Buffer block(1 << 16);
    for (uint32_t count = 1; count > 0; sum.Update(Bytes(block).first(count))) {
        if (!file.Read(block, count)) return {};
    }
    return sum.HexDigest();
}

bool File_VerifySha1(const Path& digestFile, const Path& path) {
    const auto stored = File_Read(digestFile);
    const auto found = File_Sha1(path);
    return stored && found && stored->size() >= found->size() &&
           std::equal(found->begin(), found->end(), stored->begin());
}

bool File_Wipe(const Path& path) {
    _CFile file;
    uint64_t left = 0;
    if (!file.Open(path, ShareAll) || !file.GetSize(left)) return false;
    const Buffer zeros(1 << 13);
    while (left > 0) {
        const size_t size = std::min<uint64_t>(left, zeros.size());
        if (!file.Write(Bytes(zeros).first(size))) return false;
        left -= size;
    }
    return file.Flush() && file.Close() && File_Delete(path);
}

bool Folder_WipeExcept(const Path& folder, const std::vector<Stringx>& keep) {
    bool emptied = true;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Files | Folders)) {
        Path capitals = entry.Full();
        capitals.MakeUpper();
        const auto isKept = [&](const Stringx& pattern) { return capitals.MatchWildcard(pattern.CStr()); };
        if (entry.IsFolder) {
            emptied &= Folder_WipeExcept(entry.Full(), keep);
        } else {
            emptied &= std::ranges::none_of(keep, isKept) && File_Wipe(entry.Full());
        }
    }
    return emptied && Folder_Delete(folder);
}

uint64_t Folder_Size(const Path& folder) {
    uint64_t size = 0;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*", Files | Deep)) size += file.Size;
    return size;
}

Stringx Files_First(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return files.empty() ? Stringx("") : Stringx(Name_Folded(files.front().Name.View()));
}

Stringx Files_Last(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return files.empty() ? Stringx("") : Stringx(Name_Folded(files.back().Name.View()));
}

std::optional<uint64_t> Volume_FreeBytes(VolumeKind kind) {
    const auto volume = FindVolume(kind);
    return volume ? std::optional(volume->Free) : std::nullopt;
}

std::optional<int> Volume_FreePercent(VolumeKind kind) {
    const auto volume = FindVolume(kind);
    if (!volume || volume->Total == 0) return {};
    return static_cast<int>(volume->Free * 100 / volume->Total);
}
