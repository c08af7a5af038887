/*
 * Registers picture files with the bitmap cache and starts its loaders. The start, with the
 * board's memory, and a resize, with a size from the settings, both go through LoadWithin: the
 * pools first, then the message icons, the listed key page pictures and the loaders.
 */
#include "shell/Pictures.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/ImageCache.h"
#include "platform/BoardTraits.h"

namespace {

// LoadWithin reads it once, so it has to be set before the loading begins.
bool LoadsAhead = true;

void RegisterAll(const Path& pattern, PictureKey key) {
    for (const FolderEntry& entry : Folder_Entries(pattern, Files)) {
        BitmapCache_Register(entry.Folder + "\\" + entry.Name.View(), 0, key);
    }
}

// "PreloadList.lst" is written with the key pages: a name, when to load it, and how many colours it had.
void RegisterListed(const Path& folder) {
    const auto list = File_Read(folder + "\\PreloadList.lst");
    if (!list) return;
    const Stringx text(BytesText(*list));
    for (const Stringx& line : text.SplitAny("\r\n")) {
        const std::vector<Stringx> words = line.SplitAny(" \t");
        // Only the first word counts: "a.bmp 1 256" registers a.bmp.
        if (!words.empty() && Name_IsPlain(words[0].View())) BitmapCache_Register(folder + "\\" + words[0].View(), 1);
    }
}

void LoadWithin(uint32_t kb) {
    BitmapCache_SetPools(kb);
    RegisterAll(DataFolder(DataFolders::Icons) + "\\Msg\\*.bmp", PictureKey::Corner);
    RegisterListed(DataFolder(DataFolders::Menu));
    if (LoadsAhead) BitmapCache_StartLoaders();
}

} // namespace

void Pictures_LoadAhead(bool on) { LoadsAhead = on; }

void Pictures_StartLoading() { LoadWithin(Board().PictureMemory); }

void App_ResizeImageRepository() {
    constexpr uint32_t small = 20480, usual = 35840;
    // Without DynamicKeyPages the pools stay as they are.
    if (Setup().DynamicKeyPages) LoadWithin(Setup().MemoryRecovery ? small : usual);
}
