#include "core/archive/FolderArchive.h"

#include <algorithm>

namespace {

struct [[gnu::packed]] FolderArchiveHeader {
    static constexpr uint32_t RightMagic = 0x7AB3A4E0;
    uint32_t Magic = RightMagic;
    uint8_t FormatByte = 0x10;
    uint32_t EntryCount = 0;
};
static_assert(sizeof(FolderArchiveHeader) == 9 && alignof(FolderArchiveHeader) == 1);

struct [[gnu::packed]] FolderArchiveEntry {
    uint8_t Kind; // 0 a file, else a folder
    uint64_t Size;
    char Name[261], Folder[261];
};
static_assert(sizeof(FolderArchiveEntry) == 531 && alignof(FolderArchiveEntry) == 1);

// No shop has so many files. A small file can name billions, which would take all memory.
constexpr uint32_t MostEntries = 250'000;

// A field that was never ended stops at its own end.
template<size_t K> Stringx FieldText(const char (&field)[K]) {
    const std::string_view all(field, K);
    Stringx text = all.substr(0, std::min(all.find('\0'), K - 1));
    text.ReplaceChar('/', '\\');
    return text;
}

} // namespace

bool FolderArchive::Create(const Path& path) { return Out.Open(path, Level); }

bool FolderArchive::BeginTable() {
    if (Entries().size() > MostEntries) return Fail(TableNotWritten);
    FolderArchiveHeader header;
    header.EntryCount = static_cast<uint32_t>(Entries().size());
    Buffer table(BytesOf(header).begin(), BytesOf(header).end());
    for (const Entry& entry : Entries()) {
        FolderArchiveEntry record{.Kind = entry.IsFolder, .Size = entry.Size, .Name = {}, .Folder = {}};
        std::ranges::copy(entry.Name.View(), record.Name);
        std::ranges::copy(entry.Folder.View(), record.Folder);
        table.insert(table.end(), BytesOf(record).begin(), BytesOf(record).end());
    }
    return Out.Write(table) || Fail(TableNotWritten);
}

bool FolderArchive::ReadTable(const Path& path, std::vector<Entry>& entries) {
    Name = path;
    FolderArchiveHeader header;
    if (!In.Open(path)) return Fail(CannotOpen);
    if (!In.Read(RoomOf(header))) return Fail(NoHeader);
    if (header.Magic != FolderArchiveHeader::RightMagic) return Fail(NotAnArchive);
    if (header.EntryCount > MostEntries) return Fail(BadTable);
    Place = End = 0;
    for (uint32_t i = 0; i < header.EntryCount; i++) {
        FolderArchiveEntry record;
        if (!In.Read(RoomOf(record))) return Fail(BadTable);
        const bool isFolder = record.Kind != 0;
        entries.push_back({.IsFolder = isFolder,
                           .Size = isFolder ? 0 : record.Size,
                           .Name = FieldText(record.Name),
                           .Folder = FieldText(record.Folder)});
        End += entries.back().Size;
    }
    return End > 0 || In.IsWhole() || Fail(Damaged);
}

bool FolderArchive::Rewind() {
    Buffer table(sizeof(FolderArchiveHeader) + sizeof(FolderArchiveEntry) * Entries().size());
    Place = 0;
    return In.Open(Name) && In.Read(table);
}

// The stream can only be read forward.
bool FolderArchive::Enter(size_t n) {
    uint64_t start = 0;
    for (size_t i = 0; i < n; i++) start += Entries()[i].Size;
    if (start < Place && !Rewind()) return Fail(EntryNotOpened);
    for (Buffer passed(1 << 16); Place < start;) {
        if (!Get(Room(passed).first(std::min<uint64_t>(passed.size(), start - Place)))) return Fail(Damaged);
    }
    return true;
}

bool FolderArchive::Get(Room room) {
    Place += room.size();
    return In.Read(room);
}

// The only checksum stands behind the last byte of all.
bool FolderArchive::Leave(size_t) { return Place < End || End == 0 || In.IsWhole(); }

void FolderArchive::Drop() {
    Out.Drop();
    In.Close();
}
