#include "core/file/FileCompare.h"

#include "core/file/File.h"

#include <algorithm>

constexpr size_t BlockSize = 10240;

std::optional<uint32_t> File_BlockCrc32(const Path& path) {
    _CFile file;
    uint64_t size = 0;
    if (!file.Open(path, ReadOnly | ShareAll) || !file.GetSize(size)) return {};
    uint32_t crc = 0;
    Buffer block;
    for (uint64_t left = size; left > 0; left -= block.size()) {
        block.resize(std::min<uint64_t>(left, BlockSize));
        if (!file.ReadExact(block)) return {};
        crc = ~Crc32_Update(block, crc);
    }
    return crc;
}

static uint32_t RecordCrc(CrcListRecord record) {
    record.Crc = 0;
    return ~Crc32_Update(BytesOf(record), 0);
}

bool CrcList_WriteForFile(const Path& folder, const Stringx& file, const Path& list) {
    if (Disk_Look(list.View())) return false;
    const bool isJoined = folder.IsEmpty() || folder.View().ends_with('\\');
    const Path path = isJoined ? folder + file.View() : folder + "\\" + file.View();
    const int64_t size = File_GetSize(path);
    const auto crc = File_BlockCrc32(path);
    CrcListRecord record{};
    if (size < 0 || !crc || file.Length() >= sizeof record.Name) return false;
    std::ranges::copy(file.View(), record.Name);
    record.Size = static_cast<uint64_t>(size);
    record.FileCrc = *crc;
    record.Crc = RecordCrc(record);
    return File_Replace(list, BytesOf(record));
}

struct ListedFile {
    Stringx Name;
    uint32_t Crc;
};

static std::optional<std::vector<ListedFile>> ReadList(const Path& path, std::span<const Stringx> excluded) {
    const auto bytes = File_Read(path);
    if (!bytes) return {};
    std::vector<ListedFile> files;
    for (size_t at = 0; at + sizeof(CrcListRecord) <= bytes->size(); at += sizeof(CrcListRecord)) {
        CrcListRecord record;
        std::copy_n(bytes->begin() + static_cast<ptrdiff_t>(at), sizeof record, RoomOf(record).begin());
        const std::string_view field(record.Name, sizeof record.Name);
        const Stringx name = field.substr(0, field.find('\0'));
        const bool isExcluded = std::any_of(excluded.begin(), excluded.end(), [&](const Stringx& prefix) {
            return name.Left(prefix.Length()).IsSame(prefix.View());
        });
        if (!isExcluded) files.push_back({name, record.FileCrc});
    }
    return files;
}

bool CrcList_Compare(const Path& listA, const Path& listB, const Path& report, std::span<const Stringx> excluded) {
    const auto a = ReadList(listA, excluded), b = ReadList(listB, excluded);
    if (!a || !b || a->empty() != b->empty()) return false;
    std::string text;
    for (const ListedFile& file : *a) {
        const auto twin = std::find_if(b->begin(), b->end(),
                                       [&](const ListedFile& other) { return file.Name.IsSame(other.Name.View()); });
        const std::string name(file.Name.View());
        if (twin == b->end()) {
            text += "ERROR FILE NOT FOUND: " + name + "\r\n ";
        } else if (twin->Crc != file.Crc) {
            text += "CRC ERROR on File: " + name + "\r\n ";
        }
    }
    if (!report.IsEmpty()) File_Replace(report, TextBytes(text));
    return text.empty();
}
