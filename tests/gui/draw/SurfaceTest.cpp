/*
 * Checks the drawing operations of Surface on small surfaces whose results can be worked out by
 * hand. Most tests run a table of cases: each makes a surface, applies one operation and compares
 * single pixels or counts the coloured ones. Rectangles include both their ends, and untouched
 * pixels are expected to be 0.
 */
#include "gui/draw/Surface.h"
#include "gui/draw/PixelOps.h"

#include <gtest/gtest.h>

namespace {

// Each pixel tells where it came from.
Surface Numbered(int width, int height) {
    // The 1 is added so that no pixel is 0, which stands for untouched. The pixel at x = 2, y = 1
    // holds 103. Widths up to 100 keep the numbers distinct.
    Surface surface(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) surface.Set({x, y}, static_cast<Colour>(y * 100 + x + 1));
    return surface;
}

// A negative end means the last column or row and is replaced before the ends are put in order: 30
// to -1 becomes 30 to 99, not -1 to 30. A negative start becomes 0.
TEST(Surface, TakesRectanglesAsTheWholeTillGivesThem) {
    const Surface surface(100, 50);
    const struct {
        Rect Given, Meant;
    } cases[] = {
        {{10, 5, 20, 9}, {10, 5, 20, 9}},     {{20, 9, 10, 5}, {10, 5, 20, 9}}, {{0, 0, -1, -1}, {0, 0, 99, 49}},
        {{30, 10, -1, 12}, {30, 10, 99, 12}}, {{-5, -5, 5, 5}, {0, 0, 5, 5}},   {{90, 40, 500, 500}, {90, 40, 99, 49}},
        {{-9, 0, -5, 9}, {0, 0, 99, 9}}, // left of the surface: the whole strip
    };
    for (const auto& [given, meant] : cases) EXPECT_EQ(surface.Clamp(given), meant);
}

// The part cut off at the target's edge must be skipped in the source as well. With 4 x 4 pixels
// placed at -2, -1, columns 2 to 3 and rows 1 to 3 remain: 6 pixels, the first of them 103.
TEST(Surface, CopiesOnlyWhatFitsOnTheOther) {
    const Surface from = Numbered(8, 8);
    const struct {
        Rect Area;
        Point At;
        Point First;  // of the target that is written
        Colour Value; // found there
        int Count;
    } cases[] = {
        {{1, 1, 3, 2}, {0, 0}, {0, 0}, 102, 6},   {{0, 0, -1, -1}, {6, 7}, {6, 7}, 1, 2 * 1},
        {{0, 0, 3, 3}, {-2, -1}, {0, 0}, 103, 6}, {{0, 0, 3, 3}, {8, 0}, {0, 0}, 0, 0},
        {{0, 0, 3, 3}, {-4, 0}, {0, 0}, 0, 0},
    };
    for (const auto& [area, at, first, value, count] : cases) {
        Surface to(8, 8);
        from.Blit(to, area, at);
        EXPECT_EQ(to.At(first), value);
        EXPECT_EQ(std::ranges::count_if(to.Pixels(), [](uint32_t p) { return p != 0; }), count);
    }
}

// Source and target overlap. Moving down by 2, a plain copy from the top would overwrite rows 4
// and 5 before reading them; moving up, sideways or back needs another order. The expected numbers
// are those from before the copy.
TEST(Surface, CopiesWithinItselfWithoutReadingWhatItWrote) {
    for (const Point by : {Point{1, 2}, Point{-1, -2}, Point{1, 0}, Point{-1, 0}}) {
        Surface surface = Numbered(8, 8);
        surface.Blit(surface, {2, 2, 5, 5}, {2 + by.X, 2 + by.Y});
        for (int y = 2; y <= 5; y++)
            for (int x = 2; x <= 5; x++)
                EXPECT_EQ(surface.At({x + by.X, y + by.Y}), static_cast<Colour>(y * 100 + x + 1));
    }
}

// A line has one pixel for each step along its longer side and includes both ends, so 0, 0 to 10,
// 3 gives 11 pixels. Drawn backwards it must have as many, without gaps.
TEST(Surface, DrawsLinesUpToTheirLastPoint) {
    const Point ends[] = {{10, 0}, {0, 10}, {10, 10}, {10, 3}, {3, 10}, {5, 5}};
    for (const Point end : ends)
        for (const bool back : {false, true}) {
            Surface surface(11, 11);
            const Point start{0, 0};
            surface.Line(back ? end : start, back ? start : end, 7);
            EXPECT_EQ(surface.At(start), 7u);
            EXPECT_EQ(surface.At(end), 7u);
            EXPECT_EQ(std::ranges::count(surface.Pixels(), 7u), std::max(end.X, end.Y) + 1);
        }
}

// The pixel becomes grey, from its luminance or from its blue channel alone, and the amount is
// added afterwards. Blue 0xA0 is 160: less 100 it gives 60, or 0x3C, and plus 100 it stops at 255.
TEST(Surface, ShadesByLightOrByBlue) {
    const struct {
        bool BlueOnly;
        int Amount;
        Colour Result;
    } cases[] = {{false, 0, Grey(Luminance(0x2050A0))},
                 {true, 0, 0xA0A0A0},
                 {true, -100, 0x3C3C3C},
                 {true, -300, 0},
                 {true, 100, 0xFFFFFF},
                 {false, 300, 0xFFFFFF}};
    for (const auto& [blueOnly, amount, result] : cases) {
        Surface surface(3, 1);
        surface.Fill(WholeArea, 0x2050A0);
        // Just the middle pixel is shaded; its neighbour must keep its colour.
        surface.Shade({1, 0, 1, 0}, blueOnly, amount);
        EXPECT_EQ(surface.At({0, 0}), 0x2050A0u);
        EXPECT_EQ(surface.At({1, 0}), result);
    }
}

// By sum, each channel is held within 0 to 255: 0x20 less 48 gives 0, and 0xF8 plus 16 gives 0xFF.
// By doubling, 2 turns 0x20 into 0x41, twice the value plus one, and -4 leaves a quarter, 0x08. An
// amount of 0 changes nothing.
TEST(Surface, BrightensBySumOrByDoubling) {
    const struct {
        bool ByDoubling;
        int Amount;
        Colour Result;
    } cases[] = {
        {false, 16, 0x3060FF}, {false, -48, 0x0020C8}, {true, 2, 0x41A1FF}, {true, -4, 0x08143E}, {true, 0, 0x2050F8}};
    for (const auto& [byDoubling, amount, result] : cases) {
        Surface surface(1, 1);
        surface.Fill(WholeArea, 0x2050F8);
        surface.Brighten(WholeArea, byDoubling, amount);
        EXPECT_EQ(surface.At({0, 0}), result) << amount;
    }
}

TEST(Surface, MakesPicturesSmallerByTheirMeanAndLargerByRepeating) {
    Surface from(4, 2);
    from.Fill({0, 0, 1, 1}, 0x646464);
    from.Fill({2, 0, 3, 0}, 0xFF0000);
    Surface half(2, 1), twice(8, 4);
    from.Stretch(half, WholeArea, {0, 0, 1, 0});
    EXPECT_EQ(half.At({0, 0}), 0x646464u);
    // Two red and two black pixels: 4 * 255 / 8 is 127.5, rounded down to 0x7F.
    EXPECT_EQ(half.At({1, 0}), 0x7F0000u);
    from.Stretch(twice, WholeArea, {0, 0, 7, 3});
    // Each source pixel covers 2 x 2 in the target, so 3, 3 comes from 1, 1, and 4, 1 from 2, 0.
    EXPECT_EQ(twice.At({3, 3}), 0x646464u);
    EXPECT_EQ(twice.At({4, 1}), 0xFF0000u);
    EXPECT_EQ(twice.At({4, 2}), 0u);
}

TEST(Surface, Mirrors) {
    const Surface from = Numbered(3, 2);
    // The corners of the source are 1 and 3 above 101 and 103, so the one that lands at 0, 0 tells
    // the direction.
    const std::pair<Mirror, Colour> corners[] = {
        {Mirror::LeftRight, 3}, {Mirror::UpsideDown, 101}, {Mirror::HalfTurn, 103}};
    for (const auto& [mirror, corner] : corners) {
        Surface to(3, 2);
        from.Flip(to, WholeArea, {0, 0}, mirror);
        EXPECT_EQ(to.At({0, 0}), corner);
    }
}

} // namespace
