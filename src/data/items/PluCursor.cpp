/*
 * Reads and changes an item's record in memory, and prepares it for other tills or for a copy.
 * What the links mean depends on the type of the record, so the methods that use them look at it
 * first. Apart from the reset of all places at the end, nothing here writes to the table; that is
 * left to the caller.
 */
#include "data/items/PluCursor.h"

#include "data/records/Lists.h"

uint16_t CPluCursor::GetLink(int link) const {
    const bool isNumber = Record.Type == PluType::Item || Record.Type == PluType::Department;
    return isNumber ? Record.Links[link] : uint16_t{0};
}

// A plain item links to lists by number, so the list has to be read for its first slot. For other
// types the link itself is the answer.
uint16_t CPluCursor::GetListItem(int link) const {
    if (Record.Type != PluType::Item) return Record.Links[link];
    CListCursor list;
    return list.Read(Record.Links[link]) ? list.Record.ListChain : uint16_t{0};
}

// Removes every occurrence and keeps each byte with its link: 7, 4, 7, 9 without 7 becomes 4, 9,
// then zeros.
void CPluCursor::RemoveLink(uint16_t list) {
    if (Record.Type != PluType::Item) return;
    int kept = 0;
    for (int i = 0; i < ItemLinks; i++) {
        if (Record.Links[i] == list) continue;
        Record.Links[kept] = Record.Links[i];
        Record.LinkBytes[kept++] = Record.LinkBytes[i];
    }
    for (; kept < ItemLinks; kept++) Record.Links[kept] = Record.LinkBytes[kept] = 0;
}

uint8_t CPluCursor::GetLevelCourse() const {
    return Record.LevelCourse == NoLevelCourse ? NoCourse : static_cast<uint8_t>(Record.LevelCourse);
}

// The printer must be 0 to 31, the bits of the mask.
void CPluCursor::SetPrinterBit(int printer, bool on) {
    const uint32_t bit = 1u << printer;
    Record.PrinterMask = on ? Record.PrinterMask | bit : Record.PrinterMask & ~bit;
}

void CPluCursor::SetDescription(const Stringx& text) {
    Name.Format("|19a", {text});
    Name.CopyTo(Record.Description, '\0');
}

// Links are left out because chains belong to one record: if two named the same one, freeing it
// for one would take it from the other. Number stays that of this cursor.
void CPluCursor::CopyAsNew(const CPluCursor& source) {
    Record = source.Record;
    Name = source.Name;
    std::fill(std::begin(Record.Links), std::end(Record.Links), Any<uint16_t>{});
    std::fill(std::begin(Record.LinkBytes), std::end(Record.LinkBytes), 0);
    ClearLocalBlocks();
}

// Colours and the flags Separate and Fixed go, too, not only the places.
bool CPluCursor::ClearLocalBlocks() {
    const PluRecord before = Record;
    std::fill(std::begin(Record.KeyIndex), std::end(Record.KeyIndex), 0);
    std::fill(std::begin(Record.KeyPlacement), std::end(Record.KeyPlacement), KeySpot{});
    return !std::ranges::equal(BytesOf(before), BytesOf(Record));
}

bool CPluCursor::PackForSync(uint16_t n, ItemSyncBlock& block, bool keepLinks) {
    // A cursor that already stands on n isn't read again, so changes not yet written are packed as
    // well.
    if (Number != n && !Read(n)) return false;
    block = {n, TableType::Items, 'O', 0, Record};
    const auto isNumbered = [](const PluRecord& record) {
        return record.Type == PluType::Department && record.DeptNumber != 0;
    };
    if (!keepLinks) std::fill(std::begin(block.Item.Links), std::end(block.Item.Links), Any<uint16_t>{});
    if (isNumbered(Record)) {
        // Even with keepLinks, since Links[0] names a slot in this till's own store.
        block.Item.Links[0] = 0; // each till has a list of its own
    } else if (CPluCursor department; department.Read(Record.DeptIndex) && isNumbered(department.Record)) {
        block.DeptNumber = department.Record.DeptNumber;
    }
    return true;
}

void Items_ResetLocalBlocks(uint16_t group) {
    const StoreBatch batch;
    // Only items that had a place are written.
    for (auto& item : Table<CPluCursor>())
        if ((group == 0 || item.Record.GroupIndex == group) && item.ClearLocalBlocks()) item.Write();
}
