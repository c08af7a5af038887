/*
 * Works off the marks in the system data that say which generated pages are out of date. A run
 * swaps the marks for a sign that work is under way, makes rooms, waiter keys and sales pages in
 * that order, and clears the sign only if nothing was added meanwhile. Sales pages are composed
 * and stored for all menus in one batch; their pictures follow after the commit, unless pages are
 * drawn when shown. Menus that ran out of pages are remembered until the user is told.
 */
#include "sale/keypages/KeyLayerBuilder.h"

#include "core/board/Lamps.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/items/ItemChanges.h"
#include "data/keys/KeyItemLists.h"
#include "data/keys/SharedKeys.h"
#include "data/records/Menus.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/keys/KeyPainter.h"
#include "gui/screen/Modal.h"
#include "sale/keypages/GroupPages.h"
#include "sale/keypages/PagePictures.h"
#include "sale/keypages/RoomPages.h"
#include "sale/keypages/WaiterPages.h"
#include "sale/screen/KeyMessages.h"

#include <map>
#include <set>

namespace {

std::vector<uint8_t> TooLarge; // menus for which the till has too few pages

struct MenuPages {
    std::vector<KeypadLayoutRecord> Pages;
    std::map<uint16_t, uint16_t> First; // of each group
};

// A menu that can't be read or is switched off gives an empty result. The caller then sets its
// first pages to 0, and its old pages end up among the leftovers.
MenuPages ComposeMenu(uint8_t menu, std::span<const GroupPageEntry> groups, PageNumbers& numbers) {
    MenuPages made;
    CMenuCursor set;
    if (!set.Read(menu + 1) || !set.Record.Enabled) return made;
    GroupPages composer(menu, groups, numbers);
    for (const GroupPageEntry& group : groups)
        if (group.IsOn(menu)) made.First[group.Number] = composer.Compose(group);
    if (composer.LacksRoom) TooLarge.push_back(menu);
    made.Pages = std::move(composer.All());
    return made;
}

// Goes through all groups, not just those in the map, so that a group which has left the menu
// loses its old first page. Records that already hold the right number aren't written.
void SetFirstPages(uint8_t menu, const std::map<uint16_t, uint16_t>& first) {
    for (auto& group : Table<CGroupCursor>()) {
        const auto page = first.find(group.Number);
        const uint16_t number = page == first.end() ? 0 : page->second;
        if (group.Record.FirstPages[menu] == number) continue;
        group.Record.FirstPages[menu] = number;
        group.Write();
    }
}

// A page may change though none of its own items has: another group has come into its bar, or its number has moved.
void StoreIfChanged(KeypadLayoutRecord& page) {
    // The checksum has to be set before the comparison, because the whole record is compared byte
    // by byte.
    page.Crc = Record_Crc(page);
    KeypadLayoutRecord stored;
    if (Keypad_Read(stored, page.PageNo) && std::ranges::equal(BytesOf(stored), BytesOf(page))) return;
    Group_OutdatePages(page.GroupNo, static_cast<uint8_t>(1 << page.Menu));
    Keypad_Write(page, page.PageNo);
}

// Of groups whose pictures are still those of before
void MakePictures(uint8_t menu, std::vector<KeypadLayoutRecord>& pages, bool all) {
    KeyPainter painter;
    std::set<uint16_t> drawn;
    for (const KeypadLayoutRecord& page : pages) {
        CGroupCursor group;
        // The shift binds tighter than the mask: for menu 2, a value of 5 gives 5 >> 2 & 1 = 1,
        // and the group is skipped. A page whose group can't be read is drawn.
        if (!all && group.Read(page.GroupNo) && group.Record.RenderedMenus >> menu & 1) continue;
        PagePicture_Make(page, painter);
        drawn.insert(page.GroupNo);
        BackgroundTurn();
    }
    // The groups are marked only after the last page is drawn. Marked earlier, a group with
    // several pages would be skipped after its first one, and an interrupted run would leave pages
    // undrawn.
    for (const uint16_t number : drawn) {
        CGroupCursor group;
        if (!group.Read(number)) continue;
        group.Record.RenderedMenus |= 1 << menu;
        group.Write();
    }
}

// False: they are not on the disk.
bool MakeSalesPages(bool anew) {
    std::array<MenuPages, MenuSets> menus;
    {
        // Page records, first page numbers and cleared pages belong together, so they go into one
        // batch. Its scope ends before the pictures are made.
        StoreBatch batch;
        const std::vector<GroupPageEntry> groups = GroupEntries_Build();
        // Shared by all menus, so that two of them can't get the same number. A run from scratch
        // doesn't hold on to the old numbers.
        PageNumbers numbers(!anew);
        TooLarge.clear();
        for (uint8_t menu = 0; menu < MenuSets; menu++) {
            menus[menu] = ComposeMenu(menu, groups, numbers);
            std::ranges::for_each(menus[menu].Pages, StoreIfChanged);
            SetFirstPages(menu, menus[menu].First);
        }
        // Known only when every menu has taken its numbers; before that, an old page might still
        // be claimed.
        for (const uint16_t old : numbers.Leftovers()) Keypad_Clear(old);
        if (!batch.Commit()) return false;
    }
    KeyItemLists_Build();
    if (Setup().DynamicKeyPages) return true; // they are drawn when they are shown
    for (uint8_t menu = 0; menu < MenuSets; menu++) MakePictures(menu, menus[menu].Pages, anew);
    return true;
}

struct BusyLight {
    BusyLight() { Backlight_StartBlink(300); }
    ~BusyLight() {
        Backlight_StopBlink();
        BusyIndicator_Stop();
    }
};

bool Rebuild(uint8_t marks) {
    const BusyLight light;
    SharedKeys_Import();
    bool anew = marks == AllPages;
    // Rooms come before the sales pages because they may take the number of one. In that case the
    // sales pages are made too, numbered from scratch, even if they weren't marked.
    if (marks & RoomPages && !RoomPages_Make()) {
        marks |= SalesPages;
        anew = true;
    }
    if (marks & WaiterKeys) WaiterPages_Make();
    const bool done = !(marks & SalesPages) || MakeSalesPages(anew);
    PagePictures_DropStale();
    PreloadList_Write();
    return done;
}

// Stands in place of the marks while their pages are made. Whoever finds it, after a power cut or beside a mark that
// another till has set meanwhile, makes all pages.
constexpr uint8_t UnderWay = 0x80;

uint8_t TakeMarks() {
    if (SystemData_GetStatusBits() == 0) return 0;
    uint8_t marks = 0;
    // Reading the marks and replacing them is one change, so a mark set in between can't be lost.
    // If the change fails, no work is started.
    const bool isNoted = SystemData_Change([&](SystemDataRecord& data) {
        marks = data.StatusBits & UnderWay ? uint8_t{AllPages} : data.StatusBits;
        data.StatusBits = UnderWay;
    });
    return isNoted ? marks : 0;
}

bool NoteDone() {
    return SystemData_Change([](SystemDataRecord& data) {
        // With another mark beside it, such as 0x81, the value stays, and the next round makes all
        // pages.
        if (data.StatusBits == UnderWay) data.StatusBits = 0;
    });
}

} // namespace

void KeyLayers_TellMissing() {
    // The exchange empties the list, so each menu is told once.
    for (const uint8_t menu : std::exchange(TooLarge, {})) {
        CMenuCursor set;
        set.Read(menu + 1);
        Tell(KeySays::NoMemory, {Stringx("|t |t", {Word("Menu'"), set.Name})});
    }
}

void KeyLayers_RunPending(uint8_t alsoMake) {
    if (alsoMake) SystemData_SetStatusBits(alsoMake);
    // Goes on until no marks are left, including those that came in during a rebuild. After a
    // failure it stops with the sign still set, which makes the next run do all pages.
    while (const uint8_t marks = TakeMarks())
        if (!Rebuild(marks) || !NoteDone()) return;
}
