// Files that are nothing but records, one behind the other.
#pragma once

#include "core/file/File.h"

#include <vector>

template<class R> std::vector<R> File_ReadList(const Path& file) { // none where there is no file
    const auto bytes = File_Read(file);
    std::vector<R> list(bytes ? bytes->size() / sizeof(R) : 0);
    if (bytes) std::copy_n(bytes->begin(), list.size() * sizeof(R), reinterpret_cast<uint8_t*>(list.data()));
    return list;
}
