// Cooking instructions.
#pragma once

#include "data/table/Table.h"

// Packed without padding: 30 bytes of text, 2 unnamed and 2 of Crc make 34.
struct [[gnu::packed]] CookRecord {
    char Text[30];
    uint8_t Unnamed30[2];
    uint16_t Crc;
};
static_assert(sizeof(CookRecord) == 34 && alignof(CookRecord) == 1);

using CCookCursor = TableCursor<CookRecord>;
