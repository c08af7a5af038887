// Did a file come through a copy or an archive unchanged?
#pragma once

#include "core/file/FileSystem.h"

#include <optional>

inline bool File_CompareContents(const Path& a, const Path& b) { return File_Compare(a, b); }

// No CRC-32 of the whole file: it starts at 0 and is inverted after every 10,240 bytes. Nothing: it can't be read.
std::optional<uint32_t> File_BlockCrc32(const Path&);

// A list of files with their checksums, to be compared with a list that was made elsewhere.
struct [[gnu::packed]] CrcListRecord {
    char Name[300];
    uint64_t Size;
    uint32_t FileCrc;
    uint32_t Crc; // of this record, with 0 in its place
};
static_assert(sizeof(CrcListRecord) == 316 && alignof(CrcListRecord) == 1);

bool CrcList_WriteForFile(const Path& folder, const Stringx& file, const Path& list); // never replaces a list

// Every file of list A stands in list B with the same checksum. Names that begin like an excluded one don't count.
// The report, when wanted, names each file that differs or is missing.
bool CrcList_Compare(const Path& listA, const Path& listB, const Path& report = "",
                     std::span<const Stringx> excluded = {});
