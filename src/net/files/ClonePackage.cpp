#include "net/files/ClonePackage.h"

#include "core/archive/FolderArchive.h"
#include "core/file/File.h"
#include "core/file/Staged.h"
#include "core/store/PageStore.h"
#include "data/cards/LoadedCards.h"
#include "data/store/NewStore.h"
#include "data/store/RecordReader.h"
#include "data/store/StoreImage.h"
#include "data/system/Dictionary.h"
#include "gui/screen/Messages.h"

namespace {

constexpr const char *ImageName = "ImportData.fls", *MenuFolder = "Menu", *GroundFolder = "Menu\\DOZIVUZ";
constexpr uint32_t CommonTables = 1 << ItemPair | 1 << GroupPair | 1 << WaiterPair | 1 << ModifierPair |
                                  1 << CondimentPair | 1 << CookPair | 1 << CustomerPair | 1 << CardPair;

bool AddPictures(Archive& package, std::span<const uint16_t> pages, uint8_t options) {
    if (options & CloneItemPictures && !package.AddFolder(DataFolder(DataFolders::Items))) return false;
    if (!(options & (CloneRooms | CloneKeyPages))) return true;
    const auto add = [&](const Path& file, const char* folder) {
        return File_GetSize(file) < 0 || package.AddPath(file, folder);
    };
    if (!package.AddFolderEntry(MenuFolder)) return false;
    for (const uint16_t page : pages) {
        const Path picture = KeyPage_PictureFile(page);
        const Path ground("|s\\DOZIVUZ\\|s", {picture.FolderPart(), picture.FileName()}); // of keys that are drawn live
        if (!add(picture, MenuFolder) || !add(ground, GroundFolder)) return false;
    }
    if (!(options & CloneRooms)) return true;
    const auto floors = Folder_Entries(DataFolder(DataFolders::Menu) + "\\*RoomBkg.bmp", Files);
    return std::ranges::all_of(floors, [&](const FolderEntry& floor) { return add(floor.Full(), MenuFolder); });
}

} // namespace

bool ClonePackage_Write(const Path& path, uint32_t tables, uint8_t options) {
    const Path image = DataFolder(DataFolders::Export) + "\\" + ImageName;
    const auto pages = ImportData_Write(
        image,
        {.Tables = tables, .RoomPages = (options & CloneRooms) != 0, .OtherPages = (options & CloneKeyPages) != 0});
    FolderArchive package(FolderArchive::Quick);
    const bool written = pages && package.Open(path, true) && package.AddPath(image) &&
                         AddPictures(package, *pages, options) && package.Commit();
    File_Delete(image);
    return written;
}

Path ClonePackage_Built() { return {"|s\\|s_0.qgz", {DataFolder(DataFolders::Export), CloneTitle}}; }
Path ClonePackage_Received() { return {"|s\\|s.qgz", {DataFolder(DataFolders::Import), CloneTitle}}; }

bool ClonePackage_Build(uint8_t options) { return ClonePackage_Write(ClonePackage_Built(), CommonTables, options); }

bool Clone_BuildPosToPosPackage(const Path& path) {
    return ClonePackage_Write(path, ~0u, CloneRooms | CloneItemPictures | CloneKeyPages);
}

bool Clone_ExtractPackage() {
    static constexpr DataFolders folders[] = {DataFolders::Menu, DataFolders::Items};
    static constexpr const char* files[] = {ImageName};
    auto staged = Staged::Unpack(ClonePackage_Received(), {folders, files, DataFolder(DataFolders::Import), true});
    File_Delete(ClonePackage_Received());
    return staged && File_GetSize(staged->Unpacked(ImageName)) > 0 && Import_KeepsMoney(staged->Unpacked(ImageName)) &&
           staged->Install();
}

bool Import_KeepsMoney(const Path& image) {
    const auto loaded = LoadedCards();
    const auto bytes = File_Read(image);
    if (loaded.empty() || !bytes) return true;
    RecordReader file(*bytes);
    ImportHeader header{};
    file.Take(header);
    file.Take((FixedPageCount - SettingsPage) * PageData);
    for (int pair = 0; pair < CardPair; pair++)
        file.Take(header.Counts[pair] * (sizeof(uint16_t) + Table_RecordLength(pair)));
    bool isKept = true;
    file.Each(header.Counts[CardPair], sizeof(CardRecord), [&](uint16_t n, Room record) {
        const auto own = loaded.find(n);
        isKept &= own == loaded.end() || Text(own->second.Code) == Text(Record_From<CardRecord>(record).Code);
        return true;
    });
    if (!isKept) Tell(Says::Failure, {Dict_Text({Diz_Msg, "Cards with money would get other codes"})});
    return isKept;
}
