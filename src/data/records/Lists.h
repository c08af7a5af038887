// Lists of items, condiments or cooking instructions to choose from. Their entries are record numbers in a slot chain;
// 0 is the entry "Nothing", and a number may stand there twice.
#pragma once

#include "data/table/Table.h"

enum class ListKind : uint16_t { None, Items, Condiments, Cooks };

struct [[gnu::packed]] ListRecord {
    char Name[21];
    uint16_t ListChain; // 0: empty
    ListKind Kind;
    uint8_t Unnamed25[37];
    uint16_t Crc;
};
static_assert(sizeof(ListRecord) == 64 && alignof(ListRecord) == 1);

class CListCursor : public TableCursor<ListRecord> {
public:
    using TableCursor::TableCursor;

    uint16_t Create(ListKind, const Stringx& name); // 0: the table is full
    std::vector<uint16_t> Entries() const;
    bool SetEntries(std::span<const uint16_t>); // and writes the list; false: no room, nothing changed
    bool AddEntry(uint16_t value);              // the same for one more
    bool Delete();                              // with its entries
};

uint16_t List_FreeNumber();               // 0: there is none
void Record_FreeOwned(const ListRecord&); // its entries, once the list is gone
