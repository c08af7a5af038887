#include "core/file/TextFile.h"

#include "core/file/File.h"

std::optional<std::string> File_ReadText(const Path& path) {
    const auto bytes = File_Read(path);
    if (!bytes) return {};
    return std::string(bytes->begin(), bytes->end());
}
