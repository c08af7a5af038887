/*
 * Turns the items on the till's keys into records for terminals, sorted by group, with one common
 * pool of list entries. HxuList_BuildItems passes the keys to ItemCollector, which drops what
 * isn't offered, converts the rest and replaces their links by the index of the first entry in the
 * pool. The items are chained only when all have been collected, and each chain follows the order
 * of the keys.
 */
#include "handheld/download/ItemList.h"

#include "core/store/SlotMap.h"
#include "data/items/DeptCursor.h"
#include "data/keys/KeyItemLists.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/system/FeatureLimits.h"

#include <map>

namespace {

constexpr uint8_t CourseEnd = 3; // as the flags of a slot of a menu
constexpr size_t MostListEntries = 32767;

bool IsLevelOrDepartment(const PluRecord& item) {
    return item.Type == PluType::Department || item.Type == PluType::OptionalLevel;
}
bool IsDepartmentPage(const PluRecord& item) { return item.Type == PluType::Department && item.DeptNumber != 0; }

// Lists that are records of their own may be shared; the other chains belong to their item.
bool LinksListRecord(const PluRecord& item, int list) {
    return item.Type == PluType::Item || (IsDepartmentPage(item) && list > 0);
}

bool IsOffered(const PluRecord& item) {
    // A disabled level, or a disabled department without a DeptNumber, still passes; a disabled
    // item or department page does not.
    if (item.TimerMode || (item.Disabled && (!IsLevelOrDepartment(item) || IsDepartmentPage(item)))) return false;
    if (item.Type == PluType::ComboMenu && !SysMode_FeatureEnabled(Feature::ComboMenus)) return false;
    return !item.Weight || SysMode_FeatureEnabled(Feature::WeighedItems);
}

// A terminal has no scale.
bool IsWeighed(const PluRecord& item) { return item.Weight || (item.Type == PluType::Item && item.Balance); }

TerminalItem TerminalItemOf(const CPluCursor& cursor) {
    const PluRecord& item = cursor.Record;
    TerminalItem sent{};
    static_cast<ListHead&>(sent) = {ListId::Items, cursor.Number, 1};
    // A name of 19 characters fills the field without a terminator; the zero byte behind it comes
    // from the empty record.
    PutName(sent.Name, cursor.Name);
    sent.Type = item.Type;
    sent.TaxIndexes = item.TaxIndexes;
    sent.TaxFree = item.TaxFree;
    sent.Weight = IsWeighed(item);
    sent.ShareOnBill = item.ShareOnBill;
    sent.EndOfMeal = item.EndOfMeal;
    sent.Priority = item.Priority;
    sent.KeySize = item.KeySize;
    sent.OpenPrice = item.OpenPrice;
    sent.NoZeroPrice = item.NoZeroPrice;
    sent.Dispencer = item.Dispencer;
    // Two values in one field: 0 unless Stock is 2, then 1, or 2 with StockLock set.
    sent.Stock = item.Stock == 2 ? 1 + item.StockLock : 0;
    std::ranges::copy(item.Prices, sent.Prices);
    std::copy_n(item.LinkBytes, TerminalLists, sent.ListKinds);
    sent.Department = item.DeptIndex;
    sent.Favorite = item.Favorite;
    if (CDeptCursor department; item.Type == PluType::Item && department.Read(item.DeptIndex)) {
        sent.Course = department.Record.PresetRound;
        sent.KeyColour = department.Record.DeptKeyColours[0];
    }
    // Of the disabled ones only levels and departments without a number get past IsOffered, and
    // these carry a course of their own.
    if (item.Disabled) sent.Course = item.LevelCourse;
    if (item.Type == PluType::Menu) {
        // Course ends stand in the chain among the parts and don't count: five slots with one
        // course end make 4.
        for (const Slot& slot : SlotChain_Read(item.Links[0])) sent.PartCount += slot.Flags != CourseEnd;
    }
    return sent;
}

// Makes the weight the first question by moving the lists back one place: {12, 40, 7} becomes
// {0xFFFF, 12, 40}, and the third falls out. 0xFFFF can't be mistaken for an entry, as their
// indexes end at 32767.
void AskWeightFirst(TerminalItem& item) {
    constexpr uint8_t weightKind = 5;
    std::shift_right(std::begin(item.Lists), std::end(item.Lists), 1);
    std::shift_right(std::begin(item.ListKinds), std::end(item.ListKinds), 1);
    item.Lists[0] = 0xFFFF;
    item.ListKinds[0] = weightKind;
}

class ItemCollector {
public:
    void Add(uint16_t number, bool isExtra) {
        CPluCursor item;
        if (!item.Read(number) || !IsOffered(item.Record)) return;
        const PluRecord& record = item.Record;
        // Levels and departments without a group go to the favourites; other items without one are
        // not sent.
        const uint16_t group =
            record.GroupIndex == 0 && IsLevelOrDepartment(record) ? FavouritesGroup : record.GroupIndex;
        if (group == 0 || group > TerminalGroups) return;
        TerminalItem sent = TerminalItemOf(item);
        sent.Group = static_cast<uint8_t>(group);
        for (int list = 0; list < TerminalLists; ++list) {
            sent.Lists[list] = Reference(item, list);
            // A page left without keys would open nothing, so the department is dropped.
            if (list == 0 && IsDepartmentPage(record) && record.Links[0] && !sent.Lists[0]) return;
        }
        if (record.Type == PluType::Item && IsWeighed(record)) AskWeightFirst(sent);
        // Hidden items are sent too, but in a chain of their own: the group record takes its first
        // item and its count from the shown ones.
        const bool isHidden = isExtra || record.NotOnHandhelds || record.Disabled;
        (isHidden ? Items.Hidden : Items.Shown)[group - 1].push_back(sent);
    }

    TerminalItems Items;

private:
    // Gives the index of the first entry for one link, or 0 for no list. A list record enters the
    // pool once, and later items that link it get the same index; other chains are put in anew for
    // each item.
    uint16_t Reference(const CPluCursor& item, int list) {
        const uint16_t link = item.Record.Links[list];
        if (link == 0) return 0;
        if (list == 0 && IsDepartmentPage(item.Record)) return Emit(KeysOfPage(item.Number));
        if (!LinksListRecord(item.Record, list)) return Emit(EntriesOf(item, list));
        const auto [known, isNew] = HxuListMap.try_emplace(link);
        if (isNew) known->second = Emit(EntriesOf(item, list));
        return known->second;
    }

    static std::vector<ListEntry> KeysOfPage(uint16_t department) {
        std::vector<ListEntry> keys;
        for (const KeyItemEntry& key : KeyItems.Extra) {
            if (key.Group == department) keys.push_back({key.Record, 0});
        }
        return keys;
    }

    uint16_t Emit(const std::vector<ListEntry>& list) {
        // Indexes count from 1, because 0 means none. With 4 entries in the pool, a list of 3 gets
        // 5, 6 and 7: 5 has Previous 0, 7 has Next 0, and 5 is returned. A list that would pass
        // the limit is left out whole, since the links have only 15 bits.
        const size_t first = Items.Entries.size() + 1, last = first + list.size() - 1;
        if (list.empty() || last > MostListEntries) return 0;
        for (auto index = static_cast<uint16_t>(first); index <= last; ++index) {
            const ListEntry& entry = list[index - first];
            Items.Entries.push_back({ListId::ItemListEntries, index, entry.Item, index == last ? 0u : index + 1u,
                                     index == first ? 0u : index - 1u, entry.Kind});
        }
        return static_cast<uint16_t>(first);
    }

    std::map<uint16_t, uint16_t> HxuListMap; // the first entry of each list record
};

} // namespace

std::vector<ListEntry> EntriesOf(const CPluCursor& item, int list) {
    constexpr uint8_t freeCondiments = 4;
    std::vector<ListEntry> entries;
    const uint16_t link = item.Record.Links[list];
    if (LinksListRecord(item.Record, list)) {
        const uint8_t kind = item.Record.LinkBytes[list];
        CListCursor record;
        for (const uint16_t value : record.Read(link) ? record.Entries() : std::vector<uint16_t>()) {
            // Kinds 1, 2 and 3 become 0, 1 and 2. 4 would become 3, which in a menu marks the end
            // of a course, so it is sent as 1.
            if (value) entries.push_back({value, static_cast<uint8_t>(kind == freeCondiments ? 1 : (kind - 1) & 3)});
        }
        return entries;
    }
    CPluCursor part;
    for (const Slot& slot : link&& item.Record.Type != PluType::Multiple ? SlotChain_Read(link) : std::vector<Slot>()) {
        // A course end goes on without a look for an item; other slots whose item can't be read
        // are left out.
        if (item.Record.Type == PluType::Menu && slot.Flags == CourseEnd)
            entries.push_back({slot.Value, CourseEnd});
        else if (part.Read(slot.Value))
            entries.push_back({slot.Value, static_cast<uint8_t>(slot.Flags ? slot.Flags - 1 : 0)});
    }
    return entries;
}

TerminalItems HxuList_BuildItems() {
    ItemCollector collector;
    // Held until the end, as KeysOfPage goes through the extra keys once more for a department
    // page.
    const std::shared_lock lock(KeyItems.Guard);
    for (const auto* keys : {&KeyItems.Placed, &KeyItems.Extra}) {
        for (const KeyItemEntry& key : *keys) {
            if (key.Menu == 0) collector.Add(key.Record, keys == &KeyItems.Extra);
        }
    }
    for (auto& items : collector.Items.Shown) ChainRecords(items);
    for (auto& items : collector.Items.Hidden) ChainRecords(items);
    return collector.Items;
}
