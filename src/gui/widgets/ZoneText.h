// Texts that stand where a screen's layout has a zone for them, in the colours of another zone.
#pragma once

#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/TextField.h"

// How a colour lies in a pair of coordinates. Screens differ.
enum class Packing {
    HighLow, // 0x00RR, 0xGGBB
    LowHigh,
    HighByte, // 0xRRGG, 0x00BB
    ByteHigh,
};
Colour Zone_Colour(uint16_t first, uint16_t second, Packing);

// place: its corner, its size in the lower corner, face and height in code and argument; style: ink and ground.
CTextField ZoneText(size_t place, size_t style, Packing);
