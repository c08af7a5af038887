#include "data/records/Lists.h"

#include "core/store/SlotMap.h"

uint16_t CListCursor::Create(ListKind kind, const Stringx& name) {
    const Held held(TableLock<ListRecord>());
    if (!FindFree(held)) return 0;
    name.CopyToBuffer(Record.Name, sizeof Record.Name - 1, '\0');
    Record.Kind = kind;
    Name = Text(Record.Name);
    if (Write(held)) return Number;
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
