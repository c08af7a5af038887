// Where the lines of a long check stand: a file of the icon folder.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] LogWindowLayout {
    uint16_t X = 0, Y = 0;
    uint16_t LineX = 0, LineY = 0; // of the first line, from the window's corner
    uint8_t VisibleRows = 20;
    uint8_t Unused9 = 0;
    uint16_t RowHeight = 22; // 0: 22
    Colour Ground = 0xFFFFFF, Ink = 0;
    uint8_t Font = 13;
    uint16_t Width = 200;
};
static_assert(sizeof(LogWindowLayout) == 23 && alignof(LogWindowLayout) == 1);
