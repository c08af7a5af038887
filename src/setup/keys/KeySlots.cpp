/*
 * Reads the successive sales pages of one place into a flat list of item slots and writes the
 * places back into the items' records. Pages come from storage or, up to the one shown, are made
 * up from the group's template. Changes to the list stay in memory until Settle. Whatever alters
 * items here also marks the group's pages as stale, because they are derived from those records.
 */
#include "setup/keys/KeySlots.h"
#include "data/items/PluCursor.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "sale/keypages/KeyGrid.h"

namespace {

std::optional<KeypadLayoutRecord> StoredPage(const PagePlace& place) {
    const auto pages = Keypad_Summaries();
    // Only generated pages count, and menu, group, owner and sequence must all match. The
    // summaries serve to find the number; the full page is read after that.
    const auto found = std::ranges::find_if(pages, [&](const KeypadSummary& page) {
        return page.Kind == PageKind::Sales && page.IsGenerated && page.Menu == place.Menu &&
               page.Group == place.Group && page.Owner == place.Department && page.Sequence == place.Sequence;
    });
    KeypadLayoutRecord page;
    if (found == pages.end() || !Keypad_Read(page, found->Number)) return {};
    return page;
}

// On the group's template
std::optional<KeypadLayoutRecord> EmptyPage(const PagePlace& place) {
    CGroupCursor group;
    KeypadLayoutRecord page;
    // The menu is checked first because it indexes the arrays of the group and the department
    // below.
    if (place.Menu >= MenuSets || !group.Read(place.Group)) return {};
    // Grids count from 0 and layouts from 1: grid 4 is layout 5.
    const auto base = static_cast<uint16_t>(group.Record.Grids[place.Menu] + 1);
    if (!Keypad_Read(page, base) || page.Kind != PageKind::Sales) return {};

    CPluCursor department;
    // The pages of a department follow its own key styles, all others those of the group.
    const bool isSubPage = department.Read(place.Department);
    KeyGrid_Apply(page, (isSubPage ? department.Record.DeptKeyStyles : group.Record.KeyStyles)[place.Menu]);
    for (KeypadKey& key : page.Keys)
        if (key.Kind == Command::GroupPage && !key.Reserved) key.On = 0;
    page.Menu = place.Menu;
    page.GroupNo = place.Group;
    page.DeptNo = place.Department;
    page.PageSeq = place.Sequence;
    page.PictureNo = base;
    return page;
}

} // namespace

std::optional<KeypadLayoutRecord> ItemPage_At(const PagePlace& place) {
    const auto stored = StoredPage(place);
    return stored ? stored : EmptyPage(place);
}

bool IsItemSlot(const KeypadKey& key) { return key.Kind == Command::Item && !key.Reserved; }

ItemSlots::ItemSlots(const PagePlace& shown) : Place(shown) {
    PagePlace place = shown;
    for (place.Sequence = 0;; place.Sequence++) {
        // Up to the shown page a gap is filled with an empty page; beyond it the first gap ends
        // the run. With page 2 shown and only page 0 stored, pages 1 and 2 are empty ones and the
        // loop stops at 3.
        const auto page = place.Sequence <= shown.Sequence ? ItemPage_At(place) : StoredPage(place);
        if (!page) return;
        for (uint8_t i = 0; const KeypadKey& key : page->Own()) {
            if (IsItemSlot(key)) Slots.push_back({place.Sequence, i, {key.LowValue(), key.Style}});
            // Counts every key of the page, not just the item slots, so that Key is the position
            // on the page.
            i++;
        }
    }
}

// Gives Slots.size() if nothing matches. At uses the result directly, so its caller must name an
// existing item slot.
size_t ItemSlots::IndexOf(uint8_t page, uint8_t key) const {
    const auto isIt = [&](const ItemSlot& slot) { return slot.Page == page && slot.Key == key; };
    return static_cast<size_t>(std::ranges::find_if(Slots, isIt) - Slots.begin());
}

// Swaps neighbours step by step, so the order of the rest is kept: moving 1 to 3 turns A B C D
// into A C D B. Only the contents travel; each slot keeps its page and key.
void ItemSlots::Move(size_t from, size_t to) {
    for (; from < to; from++) Swap(from, from + 1);
    for (; from > to; from--) Swap(from, from - 1);
}

// All of them, not only those that moved: an item without a place of its own would push the others aside.
bool ItemSlots::Settle() const {
    GroupPages_MarkStale(Place.Group);
    const MasterBatch changes;
    StoreBatch writes;
    for (const ItemSlot& slot : Slots) {
        CPluCursor item;
        // Slots whose item cannot be read, such as empty ones, are passed over.
        if (!item.Read(slot.Holds.Item)) continue;
        const PluRecord before = item.Record;
        KeySpot& spot = item.Record.KeyPlacement[Place.Menu];
        // The masks keep the values within what is stored: pages 0 to 63 and colours 0 to 15.
        spot.Page = slot.Page & 63;
        spot.Colour = slot.Holds.Colour & 15;
        spot.Separate = Place.Department == 0;
        spot.Fixed = 1;
        item.Record.KeyIndex[Place.Menu] = slot.Key;
        // Items whose bytes are unchanged are not written, though all are gone through.
        if (!std::ranges::equal(BytesOf(before), BytesOf(item.Record)) && item.Write())
            Master::Changed(TableTraits<PluRecord>, item.Number, sizeof(PluRecord));
    }
    return writes.Commit();
}

void GroupPages_MarkStale(uint16_t number) {
    Master::Mark({.MasterData = true, .KeyPages = SalesPages});
    // The favourites are marked along with whichever group is given. A group that is already
    // marked has 0 in RenderedMenus and is not written again.
    for (const uint16_t n : {number, FavouritesGroup}) {
        CGroupCursor group;
        if (group.Read(n) && std::exchange(group.Record.RenderedMenus, 0)) group.Write();
    }
}

bool Item_StoreWithKeys(uint16_t n, const PluRecord& next) {
    // An item that changes its group leaves a key behind on the old group's pages, so those are
    // marked as well as the new ones.
    if (CPluCursor stored; stored.Read(n) && stored.Record.GroupIndex != next.GroupIndex)
        GroupPages_MarkStale(stored.Record.GroupIndex);
    GroupPages_MarkStale(next.GroupIndex);
    return MasterEdit<PluRecord>::Store(n, next);
}
