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

bool FS_FileExists(const Path& path) { return IsThere(path, false); }
bool FS_FolderExists(const Path& path) { return !path.IsEmpty() && IsThere(path, true); }

bool FS_DeleteFile(const Path& path) { return File_Delete(path) || Report(errno, Error::DeleteFailed); }

bool FS_CopyFile(const Path& source, const Path& target, bool failIfExists) {
    if (failIfExists && Disk_Look(target.View())) return ErrorLog().Report(Error::CopyTargetExists);
    errno = 0;
    return File_Copy(source, target, true) || Report(errno, Error::CopyFailed);
}

bool FS_MoveFile(const Path& source, const Path& target) {
    return Move(source, target, false, {Error::MoveNoSource, Error::MoveTargetExists, Error::MoveFailed});
}

bool FS_SetAside(const Path& damaged) {
    return FS_MoveFile(damaged, Stringx("|t.|t", {damaged, std::string_view(Date_NowStamp())}));
}

bool FS_MoveFolder(const Path& source, const Path& target) {
    return Move(source, target, true,
                {Error::FolderMoveNoSource, Error::FolderMoveTargetExists, Error::FolderMoveFailed});
}

bool FS_CreateFolder(const Path& path) {
    if (path.IsEmpty()) return false;
    if (TheDisk().MakeFolder(path.View()) == 0) return TheDisk().FlushFolder(path.FolderPart().View()) == 0;
    const auto there = Disk_Look(path.View());
    return (there && there->IsFolder) || ErrorLog().Report(Error::FolderCreate);
}

bool FS_RemoveFolder(const Path& path) { return TheDisk().RemoveFolder(path.View()) == 0; }

bool FileSystem_CreatePath(const Path& path) {
    const Path above = path.FolderPart();
    const bool isTop = above.IsEmpty() || above == "." || above == "\\";
    return (isTop || Disk_Look(above.View()) || FileSystem_CreatePath(above)) && FS_CreateFolder(path);
}

bool FS_DeleteTree(const Path& path) {
    if (!FS_CanDelete(path)) return ErrorLog().Report(Error::TreeProtected);
    return (FileSystem_EmptyFolder(path) && FS_RemoveFolder(path)) || ErrorLog().Report(Error::TreeDelete);
}

bool FileSystem_EmptyFolder(const Path& folder) {
    bool done = true;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Files | Folders | Deep)) {
        done &= entry.IsFolder ? FS_RemoveFolder(entry.Full()) : FS_DeleteFile(entry.Full());
    }
    return done;
}

bool FS_CopyTree(const Path& source, const Path& target) {
    return FS_FolderExists(source) && FS_CreateFolder(target) && FS_CopyTreeInto(source, target);
}

bool FS_CopyTreeInto(const Path& source, const Path& target) {
    if (!FS_FolderExists(source) || !FS_FolderExists(target)) return false;
    bool done = true;
    for (const FolderEntry& entry : Folder_Entries(source + "\\*", Files | Folders)) {
        const Path to = target + "\\" + entry.Name.View();
        done &= entry.IsFolder ? FS_CopyTree(entry.Full(), to) : FS_CopyFile(entry.Full(), to, false);
    }
    return done;
}

int FS_DeleteFiles(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return static_cast<int>(std::ranges::count_if(files, [](const auto& file) { return FS_DeleteFile(file.Full()); }));
}

int FileSystem_DeleteMatching(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return static_cast<int>(std::ranges::count_if(files, [](const auto& file) { return !FS_DeleteFile(file.Full()); }));
}

bool FS_CanDelete(const Path& path) {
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

void FS_ProtectName(const Stringx& folder) {
    Protected& names = ProtectedNames();
    const Held held(names.Guard);
    names.Names.insert(Name_Folded(folder.View()));
}

bool FileSystem_CopyAndVerify(const Path& target, const Path& source) {
    if (IsSameFile(target, source)) return false;
    for (int tries = 0; tries < 3; tries++) {
        if (tries > 0) TheDisk().Pause(10);
        NewFile copy(target.View());
        if (copy && copy.AddFile(source.View()) && FileSystem_CompareFiles(copy.Place(), source)) return copy.Install();
    }
    return false;
}

std::vector<Path> FileSystem_CopyMatching(const Path& folder, const Path& pattern) {
    std::vector<Path> failed;
    for (const FolderEntry& file : Folder_Entries(pattern, Files)) {
        if (!FileSystem_CopyAndVerify(folder + "\\" + file.Name.View(), file.Full())) failed.push_back(file.Full());
    }
    return failed;
}

bool FileSystem_AppendFiles(const Path& target, const std::vector<Path>& sources) {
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

int FileSystem_FileIntoNumberedFolders(const Path& root, const Path& folder, const Stringx& suffix, size_t digits,
                                       bool move) {
    int copied = 0;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*" + suffix.View(), Files)) {
        if (digits >= file.Name.Length()) continue;
        const int32_t number = file.Name.ToLong(static_cast<uint16_t>(digits));
        const Path target = root + Stringx("\\|4#", {number / 100}).View();
        if (!FS_CreateFolder(target) || !FileSystem_CopyAndVerify(target + "\\" + file.Name.View(), file.Full()))
            continue;
        if (move) FS_DeleteFile(file.Full());
        copied++;
    }
    return copied;
}

bool FileSystem_CompareFiles(const Path& a, const Path& b, uint64_t fromA, uint64_t fromB) {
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

bool FileSystem_CompareTrees(const Path& a, const Path& b) {
    for (const int look : {Files, Folders}) {
        const auto inA = Folder_Entries(a + "\\*", look), inB = Folder_Entries(b + "\\*", look);
        const auto areEqual = [&](const FolderEntry& one, const FolderEntry& other) {
            return look == Files ? FileSystem_CompareFiles(one.Full(), other.Full())
                                 : FileSystem_CompareTrees(one.Full(), other.Full());
        };
        if (!std::ranges::equal(inA, inB, areEqual)) return false;
    }
    return true;
}

std::optional<std::string> FileSystem_FileSha1(const Path& path) {
    _CFile file;
    if (!file.Open(path, ReadOnly | ShareAll)) return {};
    Sha1 sum;
    Buffer block(1 << 16);
    for (uint32_t count = 1; count > 0; sum.Update(Bytes(block).first(count))) {
        if (!file.Read(block, count)) return {};
    }
    return sum.HexDigest();
}

bool FileSystem_VerifySha1(const Path& digestFile, const Path& path) {
    const auto stored = File_Read(digestFile);
    const auto found = FileSystem_FileSha1(path);
    return stored && found && stored->size() >= found->size() &&
           std::equal(found->begin(), found->end(), stored->begin());
}

bool FileSystem_WipeFile(const Path& path) {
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

bool FileSystem_WipeTreeExcept(const Path& folder, const std::vector<Stringx>& keep) {
    bool emptied = true;
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*", Files | Folders)) {
        Path capitals = entry.Full();
        capitals.MakeUpper();
        const auto isKept = [&](const Stringx& pattern) { return capitals.MatchWildcard(pattern.CStr()); };
        if (entry.IsFolder) {
            emptied &= FileSystem_WipeTreeExcept(entry.Full(), keep);
        } else {
            emptied &= std::ranges::none_of(keep, isKept) && FileSystem_WipeFile(entry.Full());
        }
    }
    return emptied && FS_DeleteTree(folder);
}

uint64_t FileSystem_TreeSize(const Path& folder) {
    uint64_t size = 0;
    for (const FolderEntry& file : Folder_Entries(folder + "\\*", Files | Deep)) size += file.Size;
    return size;
}

Stringx FileSystem_FirstByName(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return files.empty() ? Stringx("") : Stringx(Name_Folded(files.front().Name.View()));
}

Stringx FileSystem_LastByName(const Path& pattern) {
    const auto files = Folder_Entries(pattern, Files);
    return files.empty() ? Stringx("") : Stringx(Name_Folded(files.back().Name.View()));
}

std::optional<uint64_t> FileSystem_VolumeFreeSpace(VolumeKind kind) {
    const auto volume = FindVolume(kind);
    return volume ? std::optional(volume->Free) : std::nullopt;
}

std::optional<int> FileSystem_VolumeFreePercent(VolumeKind kind) {
    const auto volume = FindVolume(kind);
    if (!volume || volume->Total == 0) return {};
    return static_cast<int>(volume->Free * 100 / volume->Total);
}
