// What happens to single pixels, 0x00RRGGBB.
#pragma once

#include "core/Types.h"

#include <algorithm>

constexpr int Red(Colour c) { return c >> 16 & 0xFF; }
constexpr int Green(Colour c) { return c >> 8 & 0xFF; }
constexpr int Blue(Colour c) { return c & 0xFF; }
constexpr Colour Rgb(int red, int green, int blue) { return static_cast<Colour>(red << 16 | green << 8 | blue); }
constexpr Colour Grey(int level) { return Rgb(level, level, level); }

constexpr int Luminance(Colour c) { return (299 * Red(c) + 587 * Green(c) + 114 * Blue(c)) / 1000; }

constexpr int Shifted(int channel, int amount) { return std::clamp(channel + amount, 0, 255); }

constexpr Colour Brightened(Colour c, int amount) {
    return Rgb(Shifted(Red(c), amount), Shifted(Green(c), amount), Shifted(Blue(c), amount));
}

constexpr Colour Doubled(Colour c, int times) { // below 0: halved
    const auto level = [times](int channel) {
        return times < 0 ? channel >> std::min(-times, 8) : std::min(((channel + 1) << std::min(times, 8)) - 1, 255);
    };
    return Rgb(level(Red(c)), level(Green(c)), level(Blue(c)));
}

// cover: how much of the pixel the ink takes, 0 to 255. Red and blue are mixed in one go.
constexpr Colour Mixed(Colour below, Colour ink, int cover) {
    const uint32_t share = static_cast<uint32_t>(cover + (cover >> 7)), rest = 256 - share;
    const uint32_t redBlue = ((below & 0xFF00FF) * rest + (ink & 0xFF00FF) * share) >> 8;
    const uint32_t green = ((below & 0x00FF00) * rest + (ink & 0x00FF00) * share) >> 8;
    return (redBlue & 0xFF00FF) | (green & 0x00FF00);
}
