/*
 * Draws pages on the picture layer, saves them as bitmaps and keeps the folder and the preload
 * list in step with the stored pages. A page is built up in order: first the ground, then the
 * keys, then the file, all on the same layer, so one page must be saved before the next is begun.
 */
#include "sale/keypages/PagePictures.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "data/records/Groups.h"
#include "data/store/ImportFile.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/draw/ImageCache.h"
#include "gui/keys/KeyPainter.h"

#include <algorithm>
#include <map>

Path PagePicture(uint16_t page) { return KeyPage_PictureFile(page); }

bool PagePicture_DrawGround(const KeypadLayoutRecord& page, const Path& picture) {
    return App.DrawImage(PictureLayer, CImage(picture), page.OffsetX, page.OffsetY,
                         {0, 0, page.PictureWidth - 1, page.PictureHeight - 1});
}

void PagePicture_Save(const KeypadLayoutRecord& page) {
    const Path file = PagePicture(page.PageNo);
    // The area starts at the layer's origin and has the size of the page's picture, not that of
    // the display.
    App.SaveAreaToFile(PictureLayer, {0, 0, page.PictureWidth - 1, page.PictureHeight - 1}, file, PictureFormat::Bmp24);
    // Without this, a copy already in the cache would still show the old page.
    BitmapCache_Reload(file);
}

void PagePicture_Make(const KeypadLayoutRecord& page, KeyPainter& painter) {
    // The ground comes from the picture number, while the result is saved under the page's own
    // number. Without a ground nothing is saved.
    if (!PagePicture_DrawGround(page, PagePicture(page.PictureNo))) return;
    painter.DrawKeys(PictureLayer, page, {.Live = false, .Photos = SysMode_FeatureEnabled(Feature::ItemPhotos)});
    PagePicture_Save(page);
}

void PagePictures_DropStale() {
    const auto pages = Keypad_Summaries();
    for (const FolderEntry& file : Folder_Entries(DataFolder(DataFolders::Menu) + "\\*_Layer.bmp", Files)) {
        const int32_t number = file.Name.ToLong(); // its last three digits
        // File names carry three digits, so the picture 234 is kept as long as page 234 or 1234
        // exists.
        const bool isPage = std::ranges::any_of(pages, [&](const auto& page) { return page.Number % 1000 == number; });
        if (number >= FirstGeneratedPage && !isPage) File_Delete(file.Full());
    }
}

// Rooms and waiters come first, then the first page of each group.
static std::optional<uint32_t> PreloadOrder(const KeypadSummary& page) {
    enum : uint32_t { Rooms = 10, Fixed = 20, FirstPage = 99, LaterPage = 100 };
    const auto order = [&](uint32_t kind, uint32_t sequence, uint32_t group) {
        // The kind weighs most, then sequence, group and menu: a first page with sequence 0, group
        // 5 and menu 1 gives 0x63000501. Groups whose low bytes are equal share a value, which the
        // multimap allows.
        return kind << 24 | sequence << 16 | (group & 0xFF) << 8 | page.Menu;
    };
    switch (page.Kind) {
    case PageKind::None: return {};
    case PageKind::Rooms:
    case PageKind::Waiters: return page.IsGenerated ? std::optional(order(Rooms, 0, 0)) : std::nullopt;
    case PageKind::Sales: {
        if (!page.IsGenerated) return {};
        if (Setup().DynamicKeyPages) return 0; // they all stand on the same ground
        CGroupCursor group;
        const bool isFirst = group.Read(page.Group) && group.Record.FirstPages[page.Menu] == page.Number;
        return order(isFirst ? FirstPage : LaterPage, page.Sequence, page.Group);
    }
    default: return order(Fixed, 0, 0);
    }
}

void PreloadList_Write() {
    std::multimap<uint32_t, uint16_t> pages;
    for (const KeypadSummary& page : Keypad_Summaries()) {
        const auto order = PreloadOrder(page);
        // Order 0 stands for the common ground of pages drawn when shown. It is listed once, by
        // the number of the base page, and sorts before everything else.
        if (order && (*order != 0 || !pages.contains(0))) pages.emplace(*order, *order ? page.Number : page.Base);
    }
    std::string list;
    for (const auto& [order, page] : pages) list += Stringx("|3#_Layer.bmp 0 0\n", {page}).View();
    File_Replace(DataFolder(DataFolders::Menu) + "\\PreloadList.lst",
                 {reinterpret_cast<const uint8_t*>(list.data()), list.size()});
}
