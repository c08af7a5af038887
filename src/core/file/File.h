// Whole files and records that survive a power cut.
#pragma once

#include "core/Checksum.h"
#include "core/Stringx.h"
#include "core/Types.h"

#include <algorithm>
#include <optional>

std::optional<Buffer> File_Read(const Path&);
bool File_Replace(const Path&, Bytes); // written beside it, flushed, renamed; false: the old file stands
bool File_Append(const Path&, Bytes);  // one flushed write, cut back when it came up short

bool File_Exists(const Path&);
bool File_Delete(const Path&);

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
