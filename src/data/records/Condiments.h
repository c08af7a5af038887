// Condiments. Those of a group form a chain that starts in the group's record.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] CondimentRecord {
    char Name[17]; // may fill the field
    uint8_t Unnamed17;
    int32_t Price;
    uint16_t Group; // 0 none
    uint16_t Previous, Next;
    uint8_t Unnamed28[12];
    uint16_t Crc;
};
static_assert(sizeof(CondimentRecord) == 42 && alignof(CondimentRecord) == 1);

using CCondimentCursor = TableCursor<CondimentRecord>;

// Makes the condiments of a group the table's second order; gives their number.
uint16_t Condiments_SortByKey(uint16_t group);
