#include "gui/draw/Quantiser.h"

#include "gui/draw/PixelOps.h"

#include <array>

namespace {

using Histogram = std::array<std::array<uint32_t, 256>, 3>; // red, green, blue
constexpr std::array<int (*)(Colour), 3> Channels = {[](Colour c) { return Red(c); }, [](Colour c) { return Green(c); },
                                                     [](Colour c) { return Blue(c); }};

std::vector<Colour> ByFrequency(std::span<const uint32_t> pixels) {
    std::unordered_map<Colour, uint32_t> counts;
    for (const uint32_t pixel : pixels) counts[pixel]++;
    std::vector<std::pair<uint32_t, Colour>> ranking;
    for (const auto& [colour, count] : counts) ranking.push_back({count, colour});
    std::ranges::sort(ranking, std::greater());
    std::vector<Colour> colours;
    for (const auto& [count, colour] : ranking) colours.push_back(colour);
    return colours;
}

struct Range {
    int Min = 0, Max = 255;
    int Extent() const { return Max - Min; }
    void Shrink(const std::array<uint32_t, 256>& counts) {
        while (Min < 255 && !counts[Min]) Min++;
        while (Max > 0 && !counts[Max]) Max--;
        if (Min > Max) std::swap(Min, Max);
    }
    // The value up to which half of the pixels lie.
    int Middle(const std::array<uint32_t, 256>& counts) const {
        const uint64_t half = std::accumulate(&counts[Min], &counts[Max] + 1, uint64_t(0)) / 2;
        int value = Min;
        for (uint64_t sum = counts[value]; value < Max && sum < half;) sum += counts[++value];
        return value;
    }
};
using ColourBox = std::array<Range, 3>;

// Halves the longest range of all boxes; false: there is none left.
bool SplitLargest(std::vector<ColourBox>& boxes, const Histogram& counts) {
    size_t box = 0, channel = 0;
    for (size_t b = 0; b < boxes.size(); b++)
        for (size_t c = 0; c < 3; c++)
            if (boxes[b][c].Extent() > boxes[box][channel].Extent()) box = b, channel = c;
    const Range range = boxes[box][channel];
    if (range.Extent() == 0) return false;
    const int last = std::min(range.Middle(counts[channel]), range.Max - 1);
    boxes.push_back(boxes[box]);
    boxes[box][channel].Max = last;
    boxes.back()[channel].Min = last + 1;
    boxes[box][channel].Shrink(counts[channel]);
    boxes.back()[channel].Shrink(counts[channel]);
    return true;
}

int Distance(Colour a, Colour b) {
    const int red = Red(a) - Red(b), green = Green(a) - Green(b), blue = Blue(a) - Blue(b);
    return red * red + green * green + blue * blue;
}

} // namespace

std::vector<Colour> Palette_Build(std::span<const uint32_t> pixels) {
    std::vector<Colour> palette = ByFrequency(pixels);
    if (palette.size() <= MostColours) return palette;
    Histogram counts{};
    for (const uint32_t pixel : pixels)
        for (size_t c = 0; c < 3; c++) counts[c][Channels[c](pixel)]++;
    std::vector<ColourBox> boxes(1);
    for (size_t c = 0; c < 3; c++) boxes[0][c].Shrink(counts[c]);
    while (boxes.size() < MostColours - 1 && SplitLargest(boxes, counts)) {
    }
    palette.resize(1);
    for (const ColourBox& box : boxes) {
        const auto middle = [&box](int c) { return (box[c].Min + box[c].Max) / 2; };
        const Colour colour = Rgb(middle(0), middle(1), middle(2));
        if (std::ranges::find(palette, colour) == palette.end()) palette.push_back(colour);
    }
    return palette;
}

uint8_t PaletteMatcher::Nearest(Colour colour) {
    const auto [place, isNew] = Known.try_emplace(colour);
    if (isNew) {
        const auto nearest = std::ranges::min_element(Palette, {}, [colour](Colour c) { return Distance(c, colour); });
        place->second = nearest == Palette.end() ? 0 : static_cast<uint8_t>(nearest - Palette.begin());
    }
    return place->second;
}
