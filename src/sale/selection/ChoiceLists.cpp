/*
 * Collects what can be chosen for an item, as lists of numbers with their names. The entries come
 * from chains of slots, from the linked condiments of a group, or from a whole table. Choice_Name
 * supplies the names for the chains, and an empty name keeps an entry out. Item_Steps and
 * Item_HasCondiments build the lists themselves to see whether they are empty, so they agree with
 * what would be shown.
 */
#include "sale/selection/ChoiceLists.h"

#include "core/store/SlotMap.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Groups.h"
#include "data/system/Dictionary.h"

namespace {

constexpr uint8_t OwnCondiments = 4; // kind of an item's first two links

template<class R> Stringx NameOf(uint16_t number) {
    TableCursor<R> record;
    if (!record.Read(number)) return "";
    record.Name.Trim();
    return record.Name;
}

ChoiceList OfChain(ListKind kind, uint16_t head, bool withNothing) {
    ChoiceList list{kind};
    for (const Slot& slot : SlotChain_Read(head)) {
        // Slot 0 becomes an entry "Nothing" with number 0 if the caller wants one. Otherwise its
        // name is empty, and it is skipped just like a slot whose record is gone.
        const Stringx name = slot.Value ? Choice_Name(kind, slot.Value) : withNothing ? Word("Nothing") : "";
        if (!name.IsEmpty()) list.Entries.push_back({slot.Value, name});
    }
    return list;
}

ChoiceList OfGroup(uint16_t number) {
    ChoiceList list{ListKind::Condiments};
    CGroupCursor group;
    CCondimentCursor condiment;
    const size_t most = Table_Capacity<CondimentRecord>(); // a damaged chain may run in a circle
    uint16_t next = group.Read(number) ? group.Record.FirstCondiment : 0;
    // The tests run from left to right: 0 ends the chain before anything is read, and a successful
    // read is what makes Record.Next valid for the next round.
    for (; next && list.Entries.size() < most && condiment.Read(next); next = condiment.Record.Next)
        list.Entries.push_back({next, Text(condiment.Record.Name)});
    return list;
}

} // namespace

Stringx Choice_Name(ListKind kind, uint16_t number) {
    switch (kind) {
    case ListKind::Items: return NameOf<PluRecord>(number);
    case ListKind::Condiments: return NameOf<CondimentRecord>(number);
    case ListKind::Cooks: return NameOf<CookRecord>(number);
    default: return "";
    }
}

ChoiceList ChoiceList_Condiments(const CPluCursor& item, bool leftOut) {
    const auto& kinds = item.Record.LinkBytes;
    // One of the two links is enough. From then on the item's own list counts even when it is
    // empty, without falling back on department or group.
    if (kinds[0] == OwnCondiments || kinds[1] == OwnCondiments)
        return OfChain(ListKind::Condiments, item.GetListItem(leftOut ? 1 : 0), false);
    CPluCursor department;
    // From here on leftOut makes no difference: both questions get the same list.
    if (CListCursor list; department.Read(item.Record.DeptIndex) && list.Read(department.GetLink(1)))
        return OfChain(ListKind::Condiments, list.Record.ListChain, false);
    return OfGroup(item.Record.GroupIndex);
}

ChoiceList ChoiceList_Instructions() {
    ChoiceList list{ListKind::Cooks};
    for (const auto& cook : Table<CookRecord>()) list.Entries.push_back({cook.Number, Text(cook.Record.Text)});
    return list;
}

ChoiceList ChoiceList_Step(const CPluCursor& item, int step) {
    const ListKind kind = Item_StepKind(item, step);
    return kind == ListKind::None ? ChoiceList{} : OfChain(kind, item.GetListItem(step), true);
}

std::vector<ChoiceEntry> ChoiceList_Modifiers(ModifierType type) {
    std::vector<ChoiceEntry> entries;
    for (const auto& modifier : Table<ModifierRecord>()) {
        const Stringx name = Text(modifier.Record.Name);
        if (modifier.Record.Type == type && !name.IsEmpty()) entries.push_back({modifier.Number, name});
    }
    return entries;
}

ListKind Item_StepKind(const CPluCursor& item, int step) {
    // A step past the last link reads as 0 instead of reaching beyond the array. Steps must not be
    // negative.
    const auto kind = static_cast<ListKind>(step < ItemLinks ? item.Record.LinkBytes[step] : 0);
    // A link byte can hold a kind above Cooks, which is no list to step through.
    return kind <= ListKind::Cooks ? kind : ListKind::None;
}

// Counts up to the first empty list, so a filled list behind a gap is left out: filled, empty,
// filled gives 1.
int Item_Steps(const CPluCursor& item) {
    int steps = 0;
    while (!ChoiceList_Step(item, steps).Entries.empty()) ++steps;
    return steps;
}

bool Item_HasCondiments(const CPluCursor& item) {
    return !ChoiceList_Condiments(item, false).Entries.empty() || !ChoiceList_Condiments(item, true).Entries.empty();
}
