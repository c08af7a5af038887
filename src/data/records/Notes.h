// Notes of items: up to three lines for paper and screen.
#pragma once

#include "data/table/Table.h"

enum class NoteLine : uint8_t { None, Document, LongDescription, Title };

struct [[gnu::packed]] NoteRecord {
    NoteLine LineTypes[3];
    char Lines[3][41];
    uint16_t Crc;
};
static_assert(sizeof(NoteRecord) == 128 && alignof(NoteRecord) == 1);

class CNoteCursor : public TableCursor<NoteRecord> {
public:
    using TableCursor::TableCursor;

    uint16_t FindFree(); // also claims it with an empty record; 0: the table is full
};
