/*
 * Composes the keypad pages of the groups for one menu. Compose puts a group's keys in order,
 * spreads them over copies of its template, lets Close number each page and Link join them into a
 * chain. A key of a department makes Fill compose that department's chain first, because the key
 * needs the number of its first page; those pages therefore stand in Pages before the group's own.
 * Items open no further pages, so the nesting ends there.
 */
#include "sale/keypages/GroupPages.h"

#include "sale/keypages/KeyGrid.h"

#include <algorithm>
#include <optional>

namespace {

struct PlacedKey {
    size_t Slot; // counted over all pages
    const GroupKeyEntry* Key;
};

bool IsOn(const GroupKeyEntry& key, uint8_t menu) { return key.Menus >> menu & 1; }

// Slots must be ascending for the binary search. With slots 3, 5 and 8, key 5 on page 1 gets slot
// 1 * 3 + 1 = 4. A key that is not in the list takes the next higher one, and behind the last it
// runs on to the next page.
std::vector<PlacedKey> FixedKeys(const GroupPageEntry& group, uint8_t menu, std::span<const uint8_t> slots) {
    std::vector<PlacedKey> fixed;
    for (const GroupKeyEntry& key : group.Keys) {
        const GroupKeyEntry::OnMenu& on = key.On[menu];
        if (!IsOn(key, menu) || !on.IsFixed) continue;
        const auto slot = static_cast<size_t>(std::ranges::lower_bound(slots, on.Key) - slots.begin());
        fixed.push_back({on.Page * slots.size() + slot, &key});
    }
    std::ranges::stable_sort(fixed, {}, &PlacedKey::Slot);
    return fixed;
}

bool IsGroupKey(const KeypadKey& key) { return key.Kind == Command::GroupPage && !key.Reserved; }

void SetGroup(KeypadKey& key, uint16_t group) {
    key.On = 1;
    key.Kind = Command::GroupPage;
    key.Value = group;
}

} // namespace

// Merges the keys without a place, in their sorted order, between the fixed ones. The pointers
// returned lead into group.Keys, so the group must stay unchanged while they are used.
std::vector<const GroupKeyEntry*> GroupPages_Order(const GroupPageEntry& group, uint8_t menu,
                                                   std::span<const uint8_t> slots) {
    std::vector<PlacedKey> placed = FixedKeys(group, menu, slots);
    size_t at = 0, slot = 0;
    for (const GroupKeyEntry& key : group.Keys) {
        if (!IsOn(key, menu) || key.On[menu].IsFixed) continue;
        // Passes the fixed keys up to the wanted slot. With one of department 5 at slot 1 and slot
        // 1 wanted, a key of department 7 goes on to slot 2, while one of department 3 takes slot
        // 1 and pushes the fixed one to 2.
        for (; at < placed.size() && placed[at].Slot <= slot; at++) {
            // A second key fixed at a slot already passed uses up no further slot.
            if (placed[at].Slot < slot) continue;
            if (key.Department < placed[at].Key->Department) break;
            slot++;
        }
        // Those that stand there move on.
        for (size_t i = at; i < placed.size() && placed[i].Slot == slot + (i - at); i++) placed[i].Slot++;
        placed.insert(placed.begin() + static_cast<std::ptrdiff_t>(at++), {slot++, &key});
    }
    // Gaps close here, since the order alone is handed on: a key fixed at slot 30 behind five
    // others comes out sixth.
    std::vector<const GroupKeyEntry*> keys;
    for (const PlacedKey& one : placed) keys.push_back(one.Key);
    return keys;
}

GroupPages::GroupPages(uint8_t menu, std::span<const GroupPageEntry> all, PageNumbers& numbers)
    : Menu(menu), Numbers(numbers) {
    // FillGroupBar finds neighbours by their position in this list, so it keeps the order of the
    // entries and leaves out groups without a key on this menu.
    for (const GroupPageEntry& group : all)
        if (group.IsOn(menu)) Groups.push_back(group.Number);
}

// Returns the number of the group's first page, or 0 when there is no usable template or no page
// could be made.
uint16_t GroupPages::Compose(const GroupPageEntry& group) {
    const auto ground = Ground(group, group.Record.KeyStyles[Menu]);
    if (!ground) return 0;
    const std::vector<uint8_t> slots = KeyGrid_ItemKeys(*ground);
    const auto keys = GroupPages_Order(group, Menu, slots);
    // With no slots the loop below would step by 0 and not end.
    if (slots.empty()) return 0;
    Chain chain;
    // With 20 slots, 45 keys make three pages, the last holding 5.
    for (size_t first = 0; first < keys.size(); first += slots.size()) {
        KeypadLayoutRecord page = *ground;
        for (size_t i = 0; i < slots.size() && first + i < keys.size(); i++)
            Fill(page, slots[i], group, *keys[first + i]);
        Close(chain, page);
    }
    return Link(chain);
}

// A copy of the group's template. Nothing: there is none for sales pages.
std::optional<KeypadLayoutRecord> GroupPages::Ground(const GroupPageEntry& group, uint8_t style) const {
    KeypadLayoutRecord page;
    // Grids counts from 0 and the templates from 1, so grid 0 reads keypad 1.
    const auto number = static_cast<uint16_t>(group.Record.Grids[Menu] + 1);
    // A page composed here carries InUse and is thus refused as a template.
    if (!Keypad_Read(page, number) || page.Kind != PageKind::Sales || page.InUse) return {};
    KeyGrid_Apply(page, style);
    page.InUse = 1;
    page.Menu = Menu;
    page.GroupNo = group.Number;
    page.PictureNo = number;
    FillGroupBar(page, group.Number);
    return page;
}

// The part of all groups that this one stands in, and keys to the parts before and behind it.
void GroupPages::FillGroupBar(KeypadLayoutRecord& page, uint16_t group) const {
    std::vector<KeypadKey*> bar;
    for (size_t i = 0; i < page.Own().size(); i++)
        if (IsGroupKey(page.Keys[i])) bar.push_back(&page.Keys[i]);
    // The number of bar keys is a divisor below.
    if (bar.empty()) return;
    const auto place = static_cast<size_t>(std::ranges::find(Groups, group) - Groups.begin());
    // With 5 bar keys and 12 groups, the group at place 7 shows places 5 to 9; the back key leads
    // to place 0 and the next key to place 10.
    const size_t first = place / bar.size() * bar.size(), next = first + bar.size();
    for (size_t i = 0; i < bar.size(); i++) {
        if (first + i < Groups.size()) {
            SetGroup(*bar[i], Groups[first + i]);
        } else if (!bar[i]->Hidden) {
            bar[i]->On = 0;
            bar[i]->Value = 0;
        }
    }
    if (first > 0 && page.Key(page.BarBackKey)) SetGroup(page.Keys[page.BarBackKey], Groups[first - bar.size()]);
    if (next < Groups.size() && page.Key(page.BarNextKey)) SetGroup(page.Keys[page.BarNextKey], Groups[next]);
}

void GroupPages::Fill(KeypadLayoutRecord& page, uint8_t at, const GroupPageEntry& group, const GroupKeyEntry& entry) {
    constexpr uint8_t marked = 2;
    KeypadKey& key = page.Keys[at];
    if (entry.IsDepartment()) {
        const uint16_t first = ComposeDepartment(group, entry);
        // When no page came of it, the key stays as the template has it.
        if (first == 0) return;
        key.Kind = Command::LinkPage;
        // The page is in the lower 16 bits and the department above them: page 12 of department 3
        // gives 196620.
        key.Value = static_cast<uint32_t>(first | entry.Department << 16);
        page.HasSubPages = 1;
    } else {
        key.Value = entry.Item;
        key.Style = entry.On[Menu].Colour;
    }
    key.On = 1;
    if (!entry.IsCounted) return;
    key.Type = marked;
    key.TemplateOnly = entry.IsLocked;
    page.HasMarkedKeys = 1;
}

// Items with a place of their own stand at exactly that key, unless another one is there already.
void GroupPages::FillSubPage(KeypadLayoutRecord& page, const GroupPageEntry& group, Waiting& items, size_t number) {
    std::vector<uint8_t> keys = KeyGrid_ItemKeys(page);
    // Takes the key off the free ones and answers whether the item was placed; erase_if then drops
    // it from the waiting items.
    const auto put = [&](const GroupKeyEntry* item, auto key) {
        if (key == keys.end()) return false;
        Fill(page, *key, group, *item);
        keys.erase(key);
        return true;
    };
    std::erase_if(items, [&](const GroupKeyEntry* item) {
        const GroupKeyEntry::OnMenu& on = item->On[Menu];
        return on.IsFixed && on.Page == number && put(item, std::ranges::find(keys, on.Key));
    });
    // Fills the remaining keys with items that have no place, or whose place was taken or lies on
    // an earlier page. Those fixed on a later page go on waiting.
    std::erase_if(items, [&](const GroupKeyEntry* item) {
        const GroupKeyEntry::OnMenu& on = item->On[Menu];
        return (!on.IsFixed || on.Page <= number) && put(item, keys.begin());
    });
}

uint16_t GroupPages::ComposeDepartment(const GroupPageEntry& group, const GroupKeyEntry& department) {
    Waiting items;
    for (const GroupKeyEntry& item : department.Items)
        if (IsOn(item, Menu) && !item.On[Menu].IsSeparate) items.push_back(&item);
    auto ground = Ground(group, department.On[Menu].SubPageStyle);
    // A page without item keys would leave the items waiting for ever in the loop below.
    if (!ground || KeyGrid_ItemKeys(*ground).empty()) return 0;
    ground->DeptNo = department.Department;

    const auto wish = [this](const GroupKeyEntry* item) {
        return item->On[Menu].IsFixed ? size_t(item->On[Menu].Page) : 0;
    };
    Chain chain;
    for (size_t number = 0; !items.empty(); number++) {
        // Jumps to the lowest page still asked for: if after page 0 only items for page 4 are
        // left, number goes from 1 to 4. The item found can then be placed, so each round shortens
        // the list.
        number = std::max(number, wish(*std::ranges::min_element(items, {}, wish))); // no page stays empty
        KeypadLayoutRecord page = *ground;
        FillSubPage(page, group, items, number);
        Close(chain, page);
    }
    return Link(chain);
}

// The page comes by value, so its number and name do not get into the caller's copy.
void GroupPages::Close(Chain& chain, KeypadLayoutRecord page) {
    // Counted by pages kept, so skipped page numbers leave no gap in the sequence.
    page.PageSeq = static_cast<uint8_t>(chain.size());
    page.PageNo = Numbers.Take({Menu, page.GroupNo, page.DeptNo, page.PageSeq});
    // Number 0 means that none was to be had: the page is dropped, and the flag stays set for the
    // pages that follow.
    LacksRoom |= page.PageNo == 0;
    if (page.PageNo == 0) return;
    Stringx("V|3#T|3#", {page.PageNo, page.PictureNo}).CopyTo(page.Name, '\0');
    chain.push_back(page);
}

// Runs after the whole chain is numbered, as a page needs the number of the one behind it. Of
// pages 7, 8 and 9, page 8 gets parent 7 and next 9; the ends get 0.
uint16_t GroupPages::Link(Chain& chain) {
    for (size_t i = 0; i < chain.size(); i++) {
        KeypadLayoutRecord& page = chain[i];
        page.ParentPage = i > 0 ? chain[i - 1].PageNo : 0;
        page.NextPage = i + 1 < chain.size() ? chain[i + 1].PageNo : 0;
        KeyGrid_SetLink(page, page.BackKeyIndex, page.ParentPage);
        KeyGrid_SetLink(page, page.NextKeyIndex, page.NextPage);
    }
    Pages.insert(Pages.end(), chain.begin(), chain.end());
    return chain.empty() ? 0 : chain.front().PageNo;
}
