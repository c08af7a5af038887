// Whole files and records that survive a power cut, and _CFile for those that read or write a file piece by piece.
#pragma once

#include "core/Checksum.h"
#include "core/Stringx.h"
#include "core/Types.h"
#include "platform/Disk.h"

#include <algorithm>
#include <optional>
#include <vector>

std::optional<Buffer> File_Read(const Path&);
// Written beside it, flushed, renamed. False: the old file stands, also because it was there and could not be read.
bool File_Replace(const Path&, Bytes);
void File_NoteUnread(const Path&);    // by whoever reads it in another way
std::vector<Path> File_TakeUnread();  // those that neither the last run could read nor this one can
bool File_Append(const Path&, Bytes); // one flushed write, cut back when it came up short

bool File_Exists(const Path&);
bool File_Delete(const Path&);
bool File_Copy(const Path& source, const Path& target, bool overwrite); // the target is whole or untouched
bool File_Move(const Path& from, const Path& to); // also in the place of another file, which stands until then
int64_t File_GetSize(const Path&);                // -1: there is none

// A record ends with its checksum, a field named Crc.
template<class R> uint16_t Record_Crc(const R& record) { return Crc16(BytesOf(record).first(sizeof(R) - 2)); }

// Right size and right checksum, else the record stays as it is.
template<class R> bool Record_Load(const Path& path, R& record) {
    const auto bytes = File_Read(path);
    if (!bytes || bytes->size() != sizeof(R)) return false;
    R stored;
    std::copy(bytes->begin(), bytes->end(), RoomOf(stored).begin());
    if (stored.Crc != Record_Crc(stored)) return false;
    record = stored;
    return true;
}

template<class R> bool Record_Save(const Path& path, R& record) {
    record.Crc = Record_Crc(record);
    return File_Replace(path, BytesOf(record));
}

enum class FileError : int16_t {
    None = 0,
    NullArgument = -2,
    NothingToWrite = -3,
    NotFound = 402,
    ReadFailed = 404,
    WriteFailed = 405,
    NotClosed = 409,
    Denied = 410, // also: open elsewhere
    OpenFailed = 411,
    NoEnd = 412,
    NotOpen = 413,
    FlushFailed = 414,
    SeekFailed = 416,
    TargetExists = 417
};

// An open file with a place in it. An operation that fails says why in Error().
class _CFile {
public:
    _CFile() = default;
    ~_CFile();
    _CFile(const _CFile&) = delete;
    _CFile& operator=(const _CFile&) = delete;

    bool Open(const Path&, int flags); // OpenFlags
    bool OpenAlways(const Path& path, int flags) { return Open(path, flags | Create); }
    bool Close();
    bool IsOpen() const { return File != -1; }

    bool Write(Bytes);                // tried for some seconds on a full disk
    bool Read(Room, uint32_t& count); // count: what there was
    bool ReadExact(Room);
    bool Seek(int64_t distance, int origin = 0); // from the start 0, the place 1, the end 2
    bool Tell(uint32_t& place);
    bool Flush();
    bool GetSize(uint64_t& size);
    bool CopyTo(const Path& target, bool overwrite); // and goes on there

    FileError Error() const { return Last; }
    int GetHandle() const { return File; }

private:
    bool Fail(FileError error) {
        Last = error;
        return false;
    }
    int File = -1;
    int Flags = 0;
    int64_t Place = 0;
    Path Name;
    FileError Last = FileError::None;
};
