// The cursor of what is sold. Departments and levels of combo menus are found here, too; see DeptCursor.h.
#pragma once

#include "data/items/PluRecord.h"
#include "data/table/Table.h"

// An item as it travels to the other tills.
struct [[gnu::packed]] ItemSyncBlock {
    uint16_t Number;
    TableType Table;
    uint16_t Operation;  // 'O': store
    uint16_t DeptNumber; // records of departments need not have the same number everywhere
    PluRecord Item;
};
static_assert(sizeof(ItemSyncBlock) == 178 && alignof(ItemSyncBlock) == 1);

class CPluCursor : public TableCursor<PluRecord> {
public:
    static constexpr uint8_t NoCourse = 15; // as an answer of GetLevelCourse

    using TableCursor::TableCursor;

    uint16_t GetLink(int link) const;     // the number of a list; 0 when the links are something else
    uint16_t GetListItem(int link) const; // the first slot of what is linked
    void RemoveLink(uint16_t list);       // the links behind it move up

    uint8_t GetLevelCourse() const;
    void SetPrinterBit(int printer, bool on);
    void SetDescription(const Stringx&);
    void CopyAsNew(const CPluCursor& source); // without what belongs to the source alone

    bool Erase();      // with what it owns; only here, unlike MasterEdit
    bool ClearLinks(); // writes the item without them, then frees what they owned
    bool AppendLinkItem(int link, uint8_t flags, uint16_t value); // true: a new chain, so the item must be written

    bool ClearLocalBlocks(); // its places on the generated key pages; false: it had none
    bool PackForSync(uint16_t n, ItemSyncBlock&, bool keepLinks);
};

void Items_ResetLocalBlocks(uint16_t group); // 0: of all items
