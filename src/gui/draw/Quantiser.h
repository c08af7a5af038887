// Pictures with few colours.
#pragma once

#include "core/Types.h"

#include <unordered_map>

constexpr size_t MostColours = 256;

// The colours of the picture, most frequent first; when there are too many, the frequent one and the middles of
// evenly filled ranges.
std::vector<Colour> Palette_Build(std::span<const uint32_t> pixels);

class PaletteMatcher {
public:
    explicit PaletteMatcher(std::span<const Colour> palette) : Palette(palette) {}
    uint8_t Nearest(Colour);

private:
    std::span<const Colour> Palette;
    std::unordered_map<Colour, uint8_t> Known;
};
