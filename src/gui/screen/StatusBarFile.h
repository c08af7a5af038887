// "StatusBar.bin" in the screen folder: what the band shows, from left to right.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] StatusBarFileItem {
    uint8_t Kind; // a StatusKind
    uint16_t Width;
    uint8_t Colour;
    uint16_t Picture; // number of its icon; 0: none
};
static_assert(sizeof(StatusBarFileItem) == 6 && alignof(StatusBarFileItem) == 1);
