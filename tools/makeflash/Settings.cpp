/*
 * Makes the configuration record with the root and data folders of the terminal, and copies the
 * fonts to the disk under their own names.
 */
#include "Makers.h"

#include "core/file/DataFolders.h"

#include <cstring>

static Buffer Config() {
    constexpr const char* root = "\\Flash Disk\\Q7R";
    ConfigRecord config{};
    strcpy(config.Root, root);
    // Entries without a name are skipped and stay empty, so folders keep their index.
    for (size_t i = 0; i < std::size(DataFolderNames); i++)
        if (DataFolderNames[i])
            snprintf(config.Folders[i], sizeof config.Folders[i], "%s\\%s", root, DataFolderNames[i]);
    Buffer bytes;
    Append(bytes, config);
    return bytes;
}

void Make_Settings(const Sources& from, FlashDisk& disk) {
    disk.Add("Cfg/config.cfg", "", Config);
    for (const auto& entry : std::filesystem::directory_iterator(from.Flash / "fonts"))
        disk.Copy("Fonts/" + entry.path().filename().string(), entry.path());
}
