/*
 * Looks up colours by number in a fixed table.
 */
#include "core/Colours.h"

#include <iterator>

static constexpr Colour Palette[] = {
    0xFFFFFFFF, 0xFFFFFF, 0x000000, 0xFB7A14, 0xFF841D, 0xFECE00, 0xFFFF00, 0x0E910D, 0xDBFED9,
    0x01CFFF,   0x2C05BA, 0xAB00FF, 0xF700FF, 0xFF4342, 0xFF0000, 0x646464, 0xC0C0C0,
};

Colour Color_FromIndex(int index) {
    // 255 lies outside the table and must be caught before the range test, which would give 0.
    if (index == 255) return 0x829960;
    return index >= 0 && index < static_cast<int>(std::size(Palette)) ? Palette[index] : 0;
}

int Color_IndexForState(int state) { return state == 6 ? 2 : 1; }
