/*
 * Carries changes to several files through a log, so that they take effect together. A StatStep
 * collects old and new bytes in memory; Commit writes the new ones to the log, then to the files,
 * and puts the old ones back when a file fails. Opening the log repeats what it still holds.
 * TheLog remembers which files were written but not flushed; they must be on the disk before the
 * log is restarted or closed, because until then the log is what a power cut is mended from.
 */
#include "reports/stats/StatLog.h"

#include "core/file/DataFolders.h"
#include "platform/Paths.h"

#include <algorithm>
#include <set>

namespace {

// Room for the longest bill on a server with all its groups of tills
constexpr size_t LogLength = 1024 * 1024;

// Before the writes to a file stands its name, with the length that it must have in place of a position.
constexpr uint32_t NameMark = 0x80000000;

struct {
    std::optional<WriteLog> Log;
    std::string Place; // of the log, empty: not open
    std::set<std::string> Unflushed;
} TheLog;

bool MakeLong(const OpenedFile& file, uint32_t least) { return file.Size() >= least || file.Cut(least); }

std::string PlaceNow() { return Path_OnHost((DataFolder(DataFolders::Reports) + "\\Statistics.log").View()); }

bool FlushFiles() {
    std::set<std::string> folders;
    for (const std::string& name : TheLog.Unflushed) {
        const OpenedFile file(name, ShareAll);
        if (file && !file.Flush()) return false; // one that is gone needs none
        folders.emplace(Path_Folder(name));
    }
    for (const std::string& folder : folders) TheDisk().FlushFolder(folder);
    TheLog.Unflushed.clear();
    return true;
}

// Writes belong to the name before them. The system file, 25 records of 32 bytes, is announced
// with At 0x80000320. The writes carry final bytes and no differences, so repeating those that had
// already reached the file does no harm.
bool Repeat(const std::vector<StoreWrite>& writes) {
    std::optional<OpenedFile> file;
    for (const StoreWrite& write : writes) {
        if (write.At & NameMark) {
            const std::string name(write.Data.begin(), write.Data.end());
            file.emplace(name, Create | ShareAll);
            // The disk of the training data may not be there today.
            if (*file && !MakeLong(*file, write.At & ~NameMark)) return false;
            if (*file) TheLog.Unflushed.insert(name);
        } else if (file && *file && !file->Write(write.Data, write.At)) {
            return false;
        }
    }
    return true;
}

bool MakeRoomFor(const std::vector<StoreWrite>& writes) {
    if (TheLog.Log->HasRoomFor(writes)) return true;
    if (!FlushFiles()) return false;
    TheLog.Log->Restart();
    return TheLog.Log->HasRoomFor(writes);
}

} // namespace

StatStep::File::File(const Path& name, uint32_t least)
    : Name(name), Least(least), Opened(name.View(), Create | ShareAll), LengthBefore(Opened.Size()) {}

void StatStep::File::Read(Room room, uint32_t at) const {
    // With 100 bytes in the file, at 80 and room for 32, 20 must arrive; the rest stays zero.
    const auto there = static_cast<size_t>(std::clamp<int64_t>(LengthBefore - at, 0, std::ssize(room)));
    if (Opened.Read(room, at) >= there) return;
    IsUnread = true;
    File_NoteUnread(Name);
}

// The old bytes come from the file and not from New, so a read after a write in the same step
// still gives the former value.
void StatStep::File::Write(uint32_t at, Bytes bytes) {
    Buffer old(bytes.size());
    Read(old, at);
    Old.push_back({at, std::move(old)});
    New.push_back({at, Buffer(bytes.begin(), bytes.end())});
}

bool StatStep::File::Put(const std::vector<StoreWrite>& writes) const {
    return std::ranges::all_of(writes, [this](const StoreWrite& write) { return Opened.Write(write.Data, write.At); });
}

// Old bytes from behind the former end are zeros; the cut takes them off again.
void StatStep::File::Restore() const {
    Put(Old);
    Opened.Cut(LengthBefore);
}

// A list keeps its elements in place, so the references in StatCounter hold while more files are
// added. The least of the first call for a name counts.
StatStep::File& StatStep::In(const Path& name, uint32_t least) {
    const auto known = std::ranges::find(Files, name, &File::Name);
    return known != Files.end() ? *known : Files.emplace_back(name, least);
}

StatCounter StatCounter_In(StatStep& step, const Path& folder, const StatPlace& place) {
    constexpr auto size = static_cast<uint32_t>(sizeof(StatRecord));
    return {step.In(Stat_File(folder, place.Kind, place.Waiter), Stat_FileRecords(place.Kind) * size),
            (place.Record() - 1) * size};
}

bool StatStep::Commit(const Held& held) {
    if (!StatLog_Open(held)) return false;
    std::vector<StoreWrite> writes;
    for (const File& file : Files) {
        if (file.New.empty()) continue;
        if (!file.Opened || file.IsUnread || !MakeLong(file.Opened, file.Least)) return false;
        const std::string_view name = file.Name.View();
        writes.push_back({NameMark | file.Least, Buffer(name.begin(), name.end())});
        writes.insert(writes.end(), file.New.begin(), file.New.end());
    }
    if (writes.empty()) return true;
    if (!MakeRoomFor(writes) || !TheLog.Log->Add(writes)) return false;

    // Noted before the first write, so that files written in part or restored are flushed too.
    for (const File& file : Files) TheLog.Unflushed.emplace(file.Name.View());
    if (std::ranges::all_of(Files, [](const File& file) { return file.Put(file.New); })) return true;

    for (const File& file : Files) file.Restore();
    // The log still holds the failed step; opening it again would repeat it over the restored
    // files.
    StatLog_Empty(held);
    return false;
}

bool StatLog_Open(const Held&, bool again) {
    const std::string place = PlaceNow();
    if (TheLog.Place == place && !again) return true;
    // Stays empty until the repeat has succeeded, so after a failure the next call starts over.
    TheLog.Place.clear();
    TheLog.Unflushed.clear();
    TheLog.Log.emplace(LogLength);
    const auto interrupted = TheLog.Log->Open(DataFolder(DataFolders::Reports) + "\\Statistics.log");
    if (!interrupted || !Repeat(*interrupted) || !FlushFiles()) return false;
    TheLog.Place = place;
    return true;
}

bool StatLog_Empty(const Held& held) {
    if (!StatLog_Open(held) || !FlushFiles()) return false;
    TheLog.Place.clear();
    return TheLog.Log->Close();
}
