// Small files and packages for tests, by the terminal's paths.
#pragma once

#include "core/archive/FolderArchive.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"

#include <gtest/gtest.h>

inline void PutFile(const Path& path, std::string_view text = "") {
    ASSERT_TRUE(Folder_CreatePath(path.FolderPart()));
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

inline std::string FileText(const Path& path) {
    const auto bytes = File_Read(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "(missing)";
}

// Each file is its place in the package and its content.
template<class Kind = FolderArchive>
void PutPackage(const Path& path, const std::vector<std::pair<Path, std::string>>& files) {
    const Path scratch = "\\Flash Disk\\Packing";
    Kind package;
    ASSERT_TRUE(Folder_CreatePath(path.FolderPart()) && package.Open(path, true));
    for (const auto& [place, content] : files) {
        PutFile(scratch + "\\" + place.View(), content);
        ASSERT_TRUE(package.AddPath(scratch + "\\" + place.View(), place.Count("\\") ? place.FolderPart() : Path("")));
    }
    ASSERT_TRUE(package.Commit());
    Folder_Delete(scratch);
}
