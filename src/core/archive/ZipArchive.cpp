#include "core/archive/ZipArchive.h"

#include "core/file/File.h"
#include "platform/Paths.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <memory>

#include <minizip/unzip.h>
#include <minizip/zip.h>

// The zip library reads and writes through the till's own files, so that it finds the till's paths.
namespace FileAccess {

struct OpenFile {
    _CFile File;
    int64_t Place = 0;
    bool IsCutShort = false; // the library takes a missing byte for a zero, unless it is told of a fault
};

static OpenFile& Of(void* stream) { return *static_cast<OpenFile*>(stream); }

static void* Open(void*, const void* path, int mode) {
    auto file = std::make_unique<OpenFile>();
    const int flags = mode & ZLIB_FILEFUNC_MODE_CREATE ? Create | Truncate : ReadOnly | ShareAll;
    return file->File.Open(*static_cast<const Path*>(path), flags) ? file.release() : nullptr;
}

static uLong Read(void*, void* stream, void* to, uLong size) {
    uint32_t count = 0;
    if (size > 0) Of(stream).File.Read({static_cast<uint8_t*>(to), size}, count);
    Of(stream).Place += count;
    Of(stream).IsCutShort |= count < size;
    return count;
}

static uLong Write(void*, void* stream, const void* from, uLong size) {
    if (size == 0) return 0;
    if (!Of(stream).File.Write({static_cast<const uint8_t*>(from), size})) return 0;
    Of(stream).Place += static_cast<int64_t>(size);
    return size;
}

static ZPOS64_T Tell(void*, void* stream) { return static_cast<ZPOS64_T>(Of(stream).Place); }

static long Seek(void*, void* stream, ZPOS64_T offset, int origin) {
    OpenFile& file = Of(stream);
    uint64_t size = 0;
    if (origin == ZLIB_FILEFUNC_SEEK_END && !file.File.GetSize(size)) return -1;
    int64_t from = 0;
    if (origin == ZLIB_FILEFUNC_SEEK_CUR) from = file.Place;
    if (origin == ZLIB_FILEFUNC_SEEK_END) from = static_cast<int64_t>(size);
    const int64_t place = from + static_cast<int64_t>(offset);
    if (place < 0 || !file.File.Seek(place)) return -1;
    file.Place = place;
    return 0;
}

static int Close(void*, void* stream) {
    const std::unique_ptr<OpenFile> file(&Of(stream));
    return file->File.Close() ? 0 : -1;
}

static int Error(void*, void* stream) { return Of(stream).IsCutShort; }

static zlib_filefunc64_def Functions() { return {Open, Read, Write, Tell, Seek, Close, Error, nullptr}; }

} // namespace FileAccess

bool ZipArchive::Create(const Path& path) {
    Name = path;
    auto functions = FileAccess::Functions();
    Out = zipOpen2_64(&path, APPEND_STATUS_CREATE, nullptr, &functions);
    return Out != nullptr;
}

// Date in the high half, time in the low one; 0 for what has none.
static uint32_t DosDateTime(const Path& path) {
    std::error_code fault;
    const auto changed = std::filesystem::last_write_time(Path_OnHost(path.View()), fault);
    if (fault) return 0;
    const auto moment = std::chrono::floor<std::chrono::seconds>(std::chrono::file_clock::to_sys(changed));
    const time_t seconds = std::chrono::system_clock::to_time_t(moment);
    tm local{};
    localtime_r(&seconds, &local);
    const int date = std::max(local.tm_year - 80, 0) << 9 | (local.tm_mon + 1) << 5 | local.tm_mday;
    return static_cast<uint32_t>(date << 16 | local.tm_hour << 11 | local.tm_min << 5 | local.tm_sec / 2);
}

bool ZipArchive::BeginEntry(const Entry& entry) {
    constexpr uLong aFile = 0x20, aFolder = 0x10;
    Stringx name = entry.Folder.IsEmpty() ? entry.Name : entry.Folder + "\\" + entry.Name.View();
    if (entry.IsFolder) name += "\\";
    zip_fileinfo info{};
    info.dosDate = entry.IsFolder ? 0 : DosDateTime(entry.Source);
    info.external_fa = entry.IsFolder ? aFolder : aFile;
    const int isLarge = entry.Size >= 0xFFFFFFFF;
    return zipOpenNewFileInZip64(Out, name.CStr(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                 Z_DEFAULT_COMPRESSION, isLarge) == ZIP_OK ||
           Fail(DataNotWritten);
}

bool ZipArchive::Put(Bytes bytes) {
    return zipWriteInFileInZip(Out, bytes.data(), static_cast<unsigned>(bytes.size())) == ZIP_OK;
}

bool ZipArchive::EndEntry() { return zipCloseFileInZip(Out) == ZIP_OK || Fail(NotFinished); }

// The library closes the file without waiting for the disk.
static bool FlushToDisk(const Path& path) {
    _CFile file;
    return file.Open(path, ShareAll) && file.Flush() && file.Close();
}

bool ZipArchive::Finish() {
    const bool isClosed = zipClose(Out, nullptr) == ZIP_OK;
    Out = nullptr;
    return (isClosed && FlushToDisk(Name)) || Fail(NotFinished);
}

static Archive::Entry EntryOf(std::string_view name, uint64_t size) {
    Stringx path = name;
    path.ReplaceChar('/', '\\');
    const std::string_view all = path.View();
    const size_t cut = all.rfind('\\');
    const std::string_view folder = all.substr(0, cut == std::string_view::npos ? 0 : cut);
    return {.IsFolder = all.ends_with('\\'), .Size = size, .Name = all.substr(cut + 1), .Folder = folder};
}

bool ZipArchive::ReadTable(const Path& path, std::vector<Entry>& entries) {
    auto functions = FileAccess::Functions();
    In = unzOpen2_64(&path, &functions);
    unz_global_info64 all{};
    if (!In) return Fail(CannotOpen);
    if (unzGetGlobalInfo64(In, &all) != UNZ_OK) return Fail(NoHeader);
    Current = 0;
    for (uint64_t i = 0; i < all.number_entry; i++) {
        char name[522];
        unz_file_info64 info{};
        const int found = i == 0 ? unzGoToFirstFile(In) : unzGoToNextFile(In);
        if (found != UNZ_OK ||
            unzGetCurrentFileInfo64(In, &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK ||
            info.size_filename >= sizeof name) {
            return Fail(BadTable);
        }
        entries.push_back(EntryOf({name, info.size_filename}, info.uncompressed_size));
    }
    return all.number_entry == 0 || unzGoToFirstFile(In) == UNZ_OK || Fail(BadTable);
}

bool ZipArchive::Enter(size_t n) {
    if (n < Current) {
        if (unzGoToFirstFile(In) != UNZ_OK) return Fail(EntryNotOpened);
        Current = 0;
    }
    for (; Current < n; Current++) {
        if (unzGoToNextFile(In) != UNZ_OK) return Fail(EntryNotOpened);
    }
    return unzOpenCurrentFile(In) == UNZ_OK || Fail(EntryNotOpened);
}

bool ZipArchive::Get(Room room) {
    return unzReadCurrentFile(In, room.data(), static_cast<unsigned>(room.size())) == static_cast<int>(room.size());
}

bool ZipArchive::Leave(size_t) { return unzCloseCurrentFile(In) == UNZ_OK; }

void ZipArchive::Drop() {
    if (Out) zipClose(Out, nullptr);
    if (In) unzClose(In);
    Out = In = nullptr;
}
