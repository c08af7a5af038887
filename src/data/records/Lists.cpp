#include "data/records/Lists.h"

#include "core/store/SlotMap.h"
#include "data/items/PluCursor.h"

#include <set>

// An item that still links an erased list must not get a new one by chance.
uint16_t List_FreeNumber() {
    std::set<uint16_t> linked;
    for (const CPluCursor& item : Table<CPluCursor>()) {
        for (int link = item.Record.Type == PluType::Department; link < ItemLinks; ++link)
            linked.insert(item.GetLink(link));
    }
    CListCursor list;
    for (uint16_t from = 1; list.FindFree(from); from = list.Number + 1) {
        if (!linked.contains(list.Number)) return list.Number;
    }
    return 0;
}

uint16_t CListCursor::Create(ListKind kind, const Stringx& name) {
    const uint16_t free = List_FreeNumber();
    if (free == 0 || !FindFree(free)) return 0;
    name.CopyToBuffer(Record.Name, sizeof Record.Name - 1, '\0');
    Record.Kind = kind;
    Name = Text(Record.Name);
    if (Write()) return Number;
    Clear();
    return 0;
}

std::vector<uint16_t> CListCursor::Entries() const {
    std::vector<uint16_t> entries;
    for (const Slot& slot : SlotChain_Read(Record.ListChain)) entries.push_back(slot.Value);
    return entries;
}

bool CListCursor::SetEntries(std::span<const uint16_t> entries) {
    std::vector<Slot> slots;
    for (const uint16_t entry : entries) slots.push_back({entry});
    const uint16_t next = SlotChain_Store(slots), before = Record.ListChain;
    if (next == 0 && !slots.empty()) return false;
    Record.ListChain = next;
    if (!Write()) {
        Record.ListChain = before;
        SlotChain_Free(next);
        return false;
    }
    SlotChain_Free(before);
    return true;
}

bool CListCursor::AddEntry(uint16_t value) {
    return Record.ListChain != 0 ? SlotChain_Append(Record.ListChain, {value}) : SetEntries({&value, 1});
}

bool CListCursor::Delete() {
    const ListRecord list = Record;
    if (!TableCursor::Delete()) return false;
    Record_FreeOwned(list);
    return true;
}

void Record_FreeOwned(const ListRecord& list) { SlotChain_Free(list.ListChain); }
