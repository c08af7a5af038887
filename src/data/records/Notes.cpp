/*
 * Searches and claims under one lock, so the row stays free between.
 */
#include "data/records/Notes.h"

uint16_t CNoteCursor::FindFree() {
    const Held held(TableLock<NoteRecord>());
    return TableCursor::FindFree(held) && Write(held) ? Number : 0;
}
