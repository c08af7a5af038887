#include "core/archive/Archive.h"

#include "core/file/File.h"

#include <algorithm>
#include <deque>

constexpr size_t PieceSize = 204800;
constexpr size_t LongestName = 260;

static std::string_view WithoutTail(std::string_view path) { return path.substr(0, path.find_last_not_of(" \\") + 1); }

// Blanks, dots and separators at the front, blanks and separators at the end.
static Stringx CleanFolder(const Stringx& folder) {
    std::string_view text = folder.View();
    for (const char letter : {' ', '.', '\\'})
        text.remove_prefix(std::min(text.find_first_not_of(letter), text.size()));
    for (const char letter : {' ', '\\'}) text = text.substr(0, text.find_last_not_of(letter) + 1);
    return text;
}

// No part may lead upward, name a drive or begin at the root.
static bool StaysBelow(const Archive::Entry& entry) {
    if (entry.Name.View().find_first_of("\\:") != std::string_view::npos) return false;
    if (entry.Folder[0] == '\\' || entry.Folder.View().find(':') != std::string_view::npos) return false;
    for (const Stringx& part : (entry.Folder + "\\" + entry.Name.View()).Split('\\', true)) {
        if (part.View().starts_with("..") && part.View().find_first_not_of(". ") == std::string_view::npos)
            return false;
    }
    return !entry.Name.IsEmpty() || (entry.IsFolder && !entry.Folder.IsEmpty());
}

bool Archive::Ready(Mode wanted) {
    if (State == Mode::Idle) return Fail(NotOpen);
    if (State == wanted) return true;
    return Fail(wanted == Mode::Writing ? OpenForReading : OpenForWriting);
}

// It takes its place when it is whole: the last good backup stands until then.
static Path Unfinished(const Path& archive) { return archive + "~"; }

bool Archive::Open(const Path& path, bool overwrite) {
    if (State != Mode::Idle) return Fail(AlreadyOpen);
    if (path.IsEmpty()) return Fail(NoArgument);
    All.clear();
    Failed = false;
    const auto found = Disk_Look(path.View());
    const bool isNew = overwrite || !found || found->IsFolder;
    if (isNew && !Create(Unfinished(path))) return Fail(CannotOpen);
    if (!isNew && !ReadSoundTable(path)) {
        Drop();
        All.clear();
        return false;
    }
    File = path;
    State = isNew ? Mode::Writing : Mode::Reading;
    return true;
}

bool Archive::ReadSoundTable(const Path& path) {
    return ReadTable(path, All) && (std::all_of(All.begin(), All.end(), StaysBelow) || Fail(BadTable));
}

bool Archive::Close() {
    if (State == Mode::Idle) return false;
    Drop();
    if (State == Mode::Writing) {
        File_Delete(Unfinished(File));
        Fail(NotCommitted);
    }
    State = Mode::Idle;
    return true;
}

bool Archive::Add(Entry entry) {
    if (!Ready(Mode::Writing)) return false;
    const Stringx name = entry.Name.FileName();
    if (name.Length() > LongestName || entry.Folder.Length() > LongestName) return Fail(NameTooLong);
    entry.Name = name;
    All.push_back(std::move(entry));
    return true;
}

bool Archive::AddPath(const Path& file, const Stringx& folder) {
    if (!Ready(Mode::Writing)) return false;
    if (file.IsEmpty()) return Fail(NoArgument);
    const int64_t size = File_GetSize(file);
    if (size < 0) {
        Fail(SourceChanged);
        if (!Tolerant) return false;
        Failed = true;
    }
    return Add({.Size = static_cast<uint64_t>(std::max<int64_t>(size, 0)),
                .Name = file,
                .Folder = CleanFolder(folder),
                .Source = file});
}

bool Archive::AddFolderEntry(const Stringx& name, const Stringx& folder) {
    if (!Ready(Mode::Writing)) return false;
    const Stringx last = WithoutTail(name.View());
    if (last.IsEmpty()) return Fail(NoArgument);
    return Add({.IsFolder = true, .Name = last, .Folder = CleanFolder(folder)});
}

// By name, so that the same files always make the same archive.
static std::vector<DiskEntry> FolderContent(const Path& folder) {
    auto content = Disk_List(folder.View()).value_or(std::vector<DiskEntry>());
    std::sort(content.begin(), content.end(), [](const auto& a, const auto& b) { return a.Name < b.Name; });
    return content;
}

bool Archive::AddFolder(const Path& folder, const Stringx& base) {
    if (!Ready(Mode::Writing)) return false;
    struct Below {
        Path Folder;
        Stringx Place; // in the archive
    };
    const Path top = WithoutTail(folder.View());
    if (top.IsEmpty()) return Fail(NoArgument);
    std::deque<Below> waiting{{top, CleanFolder(base) + "\\" + top.FileName().View()}};
    if (FolderContent(top).empty()) return AddFolderEntry(top, base);
    for (; !waiting.empty(); waiting.pop_front()) {
        const Below at = waiting.front();
        for (const DiskEntry& item : FolderContent(at.Folder)) {
            const Path path = at.Folder + "\\" + item.Name;
            if (!item.IsFolder) {
                if (!AddPath(path, at.Place)) return false;
            } else if (FolderContent(path).empty()) {
                if (!AddFolderEntry(item.Name, at.Place)) return false;
            } else {
                waiting.push_back({path, at.Place + "\\" + item.Name});
            }
        }
    }
    return true;
}

bool Archive::Commit(const std::stop_token& stop) {
    if (State == Mode::Idle) return Fail(NotOpen);
    const bool isWriting = State == Mode::Writing;
    bool isDone = !isWriting || WriteAll(stop);
    Drop();
    if (isWriting) {
        isDone = isDone && (File_Move(Unfinished(File), File) || Fail(NotFinished));
        if (!isDone) File_Delete(Unfinished(File));
        Written = std::move(All);
    }
    All.clear();
    State = Mode::Idle;
    return isDone;
}

bool Archive::WriteAll(const std::stop_token& stop) {
    if (!BeginTable()) return false;
    for (const Entry& entry : All) {
        if (stop.stop_requested()) return Fail(Stopped);
        if (!BeginEntry(entry) || (entry.Size > 0 && !WriteFile(entry, stop)) || !EndEntry()) return false;
    }
    return stop.stop_requested() ? Fail(Stopped) : Finish();
}

// A source keeps the place that the table gives it, even when it fails on the way.
bool Archive::WriteFile(const Entry& entry, const std::stop_token& stop) {
    _CFile source;
    uint64_t size = 0;
    Code fault = NoFault;
    if (!source.Open(entry.Source, ReadOnly | ShareAll)) {
        fault = SourceNotOpened;
    } else if (!source.GetSize(size) || size != entry.Size) {
        fault = SourceChanged;
    }
    Buffer piece(std::min<uint64_t>(entry.Size, PieceSize));
    for (uint64_t left = entry.Size; left > 0; left -= piece.size()) {
        if (stop.stop_requested()) return Fail(Stopped);
        piece.resize(std::min<uint64_t>(left, PieceSize));
        if (fault == NoFault && !source.ReadExact(piece)) fault = SourceNotRead;
        if (fault != NoFault) {
            Fail(fault);
            if (!Tolerant) return false;
            Failed = true;
            std::fill(piece.begin(), piece.end(), 0xFF);
        }
        if (!Put(piece)) return Fail(DataNotWritten);
    }
    return true;
}

// Hands the data of an entry over in pieces.
template<class F> bool Archive::ReadEntry(size_t n, F take) {
    if (!Enter(n)) return false;
    Buffer piece;
    for (uint64_t left = All[n].Size; left > 0; left -= piece.size()) {
        piece.resize(std::min<uint64_t>(left, PieceSize));
        if (!Get(piece)) return Fail(Damaged);
        if (!take(Bytes(piece))) return false;
    }
    return Leave(n) || Fail(Damaged);
}

static bool MakeFolders(const Path& folder) {
    const std::string_view path = folder.View();
    for (size_t end = path.find('\\', 1);; end = path.find('\\', end + 1)) {
        const std::string_view part = path.substr(0, end);
        const auto found = part.empty() ? std::nullopt : Disk_Look(part);
        if (!part.empty() && !(found && found->IsFolder) && TheDisk().MakeFolder(part) != 0) return false;
        if (end == std::string_view::npos) return true;
    }
}

bool Archive::ExtractTo(const Path& folder, size_t n, const std::stop_token& stop) {
    const Entry& entry = All[n];
    const Path place = entry.Name.IsEmpty() ? folder : folder + "\\" + entry.Name.View();
    if (!MakeFolders(entry.IsFolder ? place : folder)) return Fail(FolderNotMade);
    if (entry.IsFolder) return true;
    _CFile file;
    if (!file.Open(place, ::Create | Truncate | WriteOnly)) return Fail(TargetNotOpened);
    const bool isWhole = ReadEntry(n, [&](Bytes piece) {
        if (stop.stop_requested()) return Fail(Stopped);
        return file.Write(piece) || Fail(TargetNotWritten);
    });
    const bool isClosed = file.Close() || Fail(TargetNotWritten);
    if (!isWhole || !isClosed) File_Delete(place);
    return isWhole && isClosed;
}

static Path Below(const Path& target, const Stringx& folder) {
    const Path top = WithoutTail(target.View());
    return folder.IsEmpty() ? top : top + "\\" + folder.View();
}

bool Archive::Extract(const Path& target, const std::stop_token& stop) {
    if (!Ready(Mode::Reading)) return false;
    for (size_t n = 0; n < All.size(); n++) {
        if (stop.stop_requested()) return Fail(Stopped);
        if (!ExtractTo(Below(target, All[n].Folder), n, stop)) return false;
    }
    return true;
}

bool Archive::ExtractEntry(size_t n, const Path& target, bool withFolders) {
    if (!Ready(Mode::Reading)) return false;
    if (n >= All.size()) return Fail(NoSuchEntry);
    return ExtractTo(Below(target, withFolders ? All[n].Folder : Stringx("")), n, {});
}

bool Archive::TestData() {
    if (!Ready(Mode::Reading)) return false;
    for (size_t n = 0; n < All.size(); n++) {
        if (!All[n].IsFolder && !ReadEntry(n, [](Bytes) { return true; })) return false;
    }
    return true;
}

bool Archive::Verify(const std::stop_token& stop) {
    if (!Ready(Mode::Reading)) return false;
    if (Written.size() != All.size()) return Fail(Differs);
    for (size_t n = 0; n < All.size(); n++) {
        if (All[n].IsFolder) continue;
        _CFile source;
        if (!source.Open(Written[n].Source, ReadOnly | ShareAll)) return Fail(SourceNotOpened);
        Buffer expected;
        const bool isSame = ReadEntry(n, [&](Bytes piece) {
            if (stop.stop_requested()) return Fail(Stopped);
            expected.resize(piece.size());
            return (source.ReadExact(expected) && std::equal(piece.begin(), piece.end(), expected.begin())) ||
                   Fail(Differs);
        });
        if (!isSame) return false;
    }
    return true;
}

bool Archive::TestFile(const Path& path) {
    if (!Disk_Look(path.View())) return Fail(CannotOpen);
    if (!Open(path)) return false;
    const bool isWhole = TestData();
    Close();
    return isWhole;
}
