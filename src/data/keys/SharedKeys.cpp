/*
 * Keeps the shared keys of each page family in a file and copies them between file and pages. The
 * file is a layout record without keys of its own, so the shared ones begin at index 0 there,
 * while in a page they follow its own keys. Saving changes the file alone; SharedKeys_Take brings
 * the keys into a page in memory, and SharedKeys_Import also stores the pages.
 */
#include "data/keys/SharedKeys.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"

namespace {

Path Folder() { return DataFolder(DataFolders::Layer) + "\\ZQ\\Bin\\KEYPAD_01"; }
Path FamilyFile(uint16_t family) { return Path("|t\\ZQPad_|3#.bin", {Folder(), family}); }

// Both spans end at 235 keys at most: with 230 own and 10 shared keys, 5 are left here.
std::span<const KeypadKey> SharedKeys(const KeypadLayoutRecord& page) { return page.All().subspan(page.Own().size()); }

} // namespace

bool SharedKeys_Save(const KeypadLayoutRecord& page) {
    KeypadLayoutRecord area{};
    Stringx("ZQPad_|3#", {page.PictureNo}).CopyTo(area.Name, '\0');
    area.SharedKeyCount = static_cast<uint8_t>(SharedKeys(page).size());
    std::ranges::copy(SharedKeys(page), area.Keys);
    return Folder_CreatePath(Folder()) && Record_Save(FamilyFile(page.PictureNo), area);
}

bool SharedKeys_CopyToAll(uint16_t family) {
    KeypadLayoutRecord area;
    if (!Record_Load(FamilyFile(family), area)) return false;
    bool all = true;
    // Goes through the files that exist, so no family gets an area that had none. A failed file
    // doesn't stop the others.
    for (const FolderEntry& file : Folder_Entries(Folder() + "\\ZQPad_*.bin", Files))
        all &= Record_Save(file.Full(), area);
    return all;
}

bool SharedKeys_Take(KeypadLayoutRecord& page) {
    KeypadLayoutRecord area;
    if (page.SharedKeyCount == 0 || !Record_Load(FamilyFile(page.PictureNo), area)) return false;
    const KeypadLayoutRecord before = page;
    const size_t own = page.Own().size();
    // The own keys go first; shared ones that don't fit behind them are cut off.
    const size_t count = std::min<size_t>(area.SharedKeyCount, KeypadLayoutRecord::MostKeys - own);
    // Clears the old shared keys, which would otherwise remain behind a shorter new set.
    std::fill(page.Keys + own, std::end(page.Keys), KeypadKey{});
    std::copy_n(area.Keys, count, page.Keys + own);
    page.SharedKeyCount = static_cast<uint8_t>(count);
    return !std::ranges::equal(BytesOf(before), BytesOf(page));
}

void SharedKeys_Import() {
    for (const KeypadSummary& summary : Keypad_Summaries()) {
        KeypadLayoutRecord page;
        // The order counts: the page must be read before it takes the keys, and it is written only
        // if that changed it.
        if (!summary.IsGenerated && Keypad_Read(page, summary.Number) && SharedKeys_Take(page))
            Keypad_Write(page, summary.Number);
    }
}
