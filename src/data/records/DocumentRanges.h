// Which till prints a document, by kind and number of the table.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] DocRangeRecord {
    char Label[20];
    uint16_t Document;
    uint8_t Track;               // track kind, plus 1; 0: all
    uint16_t RangeMin, RangeMax; // of the table; highest 0: no limit
    uint8_t Terminal;
    uint16_t Crc;
};
static_assert(sizeof(DocRangeRecord) == 30 && alignof(DocRangeRecord) == 1);

using CDocRangeCursor = TableCursor<DocRangeRecord>;
