// A field of a packed record as data: for tables of fields, where a name cannot stand.
#pragma once

#include "core/Types.h"

struct BitField {
    uint16_t Offset; // of its first byte
    uint8_t Size;    // bytes that it touches, 1 to 4
    uint8_t Shift;   // of its lowest bit in them
    uint32_t Mask;   // of the value, from bit 0

    uint32_t Get(Bytes record) const;            // 0 beyond the record
    bool Set(Room record, uint32_t value) const; // false, and nothing changed: the value has more bits, or the place is
                                                 // beyond the record
};
