#include "gui/widgets/ZoneText.h"

#include "gui/draw/DrawText.h"

Colour Zone_Colour(uint16_t first, uint16_t second, Packing packing) {
    switch (packing) {
    case Packing::HighLow: return static_cast<Colour>(first) << 16 | second;
    case Packing::LowHigh: return static_cast<Colour>(second) << 16 | first;
    case Packing::HighByte: return static_cast<Colour>(first) << 8 | second;
    case Packing::ByteHigh: return static_cast<Colour>(second) << 8 | first;
    }
    return 0;
}

CTextField ZoneText(size_t place, size_t style, Packing packing) {
    const TouchZone box = ScreenLayout_Zone(place), look = ScreenLayout_Zone(style);
    CTextField text;
    text.X = static_cast<uint16_t>(Origin.X + box.X0);
    text.Y = static_cast<uint16_t>(Origin.Y + box.Y0);
    text.Width = box.X1;
    text.Height = box.Y1;
    text.Typeface = static_cast<Face>(box.Code);
    if (box.Arg) text.Size = box.Arg;
    text.H = text.V = 'C';
    text.TextColour = Zone_Colour(look.X0, look.Y0, packing);
    text.BackColour = Zone_Colour(look.X1, look.Y1, packing);
    return text;
}
