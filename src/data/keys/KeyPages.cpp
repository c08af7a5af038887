/*
 * Turns a request for a key page into the number of a stored page. Special codes are resolved by
 * searching the summaries of the stored pages or by the pages shown last, and other codes are
 * taken as page numbers. KeyPage_NoteShown has to be told of the pages shown, or the requests that
 * lead back find nothing. In the results 0 means that there is no page.
 */
#include "data/keys/KeyPages.h"

#include "data/items/PluRecord.h"
#include "data/records/Groups.h"
#include "data/records/Menus.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

#include <algorithm>

namespace {

struct {
    // Sales and Room keep their value while pages of other kinds are shown, which lets BeforeSplit
    // and CurrentRoom find the way back.
    uint16_t Any = 0, Sales = 0, Room = 0;
} LastShown;

// The summaries are ordered by number, so of several matching pages the lowest number wins.
template<class P> uint16_t FindPage(P wanted) {
    const auto pages = Keypad_Summaries();
    const auto page = std::ranges::find_if(pages, wanted);
    return page == pages.end() ? 0 : page->Number;
}

uint16_t FirstOf(PageKind kind) {
    return FindPage([kind](const KeypadSummary& page) { return page.Kind == kind; });
}

// A page shown before, unless another one has its number since.
uint16_t StillThere(uint16_t number, PageKind kind) {
    return FindPage([=](const KeypadSummary& page) { return page.Number == number && page.Kind == kind; });
}

// Needs generated pages, since templates keep the track kind plus 1 in Menu and would match the
// wrong kind.
uint16_t RoomPage(int trackKind, int place) {
    return FindPage([=](const KeypadSummary& page) {
        return page.Kind == PageKind::Rooms && page.IsGenerated && page.Menu == trackKind && page.Group == place;
    });
}

uint8_t ActiveMenu() {
    constexpr uint8_t none = 255;
    const uint8_t menu = SystemData_Get().ActiveMenu;
    return menu == none ? 0 : menu;
}

uint16_t LogInPage() {
    const uint16_t ofWaiters = FindPage([menu = ActiveMenu()](const KeypadSummary& page) {
        // Takes the first page of a chain whose bit for the menu is set: WaiterMenus 5 serves the
        // menus 0 and 2. Without one the log-in page is used.
        return page.Kind == PageKind::Waiters && page.IsGenerated && page.Sequence == 0 && page.WaiterMenus >> menu & 1;
    });
    return ofWaiters ? ofWaiters : FirstOf(PageKind::LogIn);
}

} // namespace

uint16_t KeyPage_OfMenu(uint8_t menu) {
    // The menu is an index into FirstPages below, so it must be checked first.
    if (menu >= MenuSets) return 0;
    CMenuCursor sets;
    // Menus count from 0, their records from 1.
    sets.Read(menu + 1);
    CGroupCursor first;
    if (first.Read(sets.Record.FirstGroup) && first.Record.FirstPages[menu]) return first.Record.FirstPages[menu];
    // The first group of the menu has no page for it, so the first group in the table that has one
    // serves.
    for (const auto& group : Table<GroupRecord>())
        if (group.Record.FirstPages[menu]) return group.Record.FirstPages[menu];
    return FirstOf(PageKind::Sales); // nothing is composed yet: it has the fixed keys at least
}

uint16_t KeyPage_Number(uint32_t request) {
    // The low half is the code, the high half carries details for Room: 0x0302FFED asks for track
    // kind 2, place 3.
    const auto code = static_cast<uint16_t>(request);
    switch (code) {
    case KeyPage::Last: return LastShown.Any;
    case KeyPage::Room: return RoomPage(request >> 16 & 0xFF, request >> 24);
    case KeyPage::Payment: return FirstOf(PageKind::Payment);
    case KeyPage::Items: return FirstOf(PageKind::Items);
    case KeyPage::Modifiers: return FirstOf(PageKind::Modifiers);
    case KeyPage::Combo: return FirstOf(PageKind::Combo);
    case KeyPage::TableSplit: return FirstOf(PageKind::TableOrder);
    case KeyPage::BeforeSplit: return StillThere(LastShown.Sales, PageKind::Sales);
    case KeyPage::LogIn: return LogInPage();
    case KeyPage::CurrentRoom: {
        const uint16_t room = StillThere(LastShown.Room, PageKind::Rooms);
        return room ? room : RoomPage(0, 0);
    }
    case KeyPage::StoredTable:
    case KeyPage::FirstChoice:
    case KeyPage::Default: return KeyPage_OfMenu(ActiveMenu());
    }
    // FirstChoice plus 3 means track kind 2, as plus 0 is the sales page of the menu. The codes
    // above this range were handled in the switch.
    if (code > KeyPage::FirstChoice && code <= KeyPage::FirstChoice + TrackKinds)
        return RoomPage(code - KeyPage::FirstChoice - 1, 0);
    // Tests the range alone; whether a layout is stored under the number shows when it is read.
    return code <= Setup().Tables.Pairs[KeypadPair].Capacity ? code : 0;
}

void KeyPage_NoteShown(const KeypadLayoutRecord& page) {
    LastShown.Any = page.PageNo;
    if (page.Kind == PageKind::Sales) LastShown.Sales = page.PageNo;
    if (page.Kind == PageKind::Rooms) LastShown.Room = page.PageNo;
}
