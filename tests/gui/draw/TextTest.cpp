/*
 * Checks how text is broken into lines, placed in a box, measured and mapped to characters.
 * LayoutText turns a text into placed lines; Font then draws them, and InkOf finds the pixels that
 * were hit. Limits come from measured widths rather than fixed numbers, so the cases don't depend
 * on how wide the letters are. The code page is shared by all fonts and must be put back after a
 * test changes it.
 */
#include "gui/draw/CharMap.h"
#include "gui/draw/FontSet.h"
#include "gui/draw/LayoutText.h"

#include <gtest/gtest.h>

namespace {

// The right edge of a box belongs to it, so a box of the given width ends at width - 1.
std::vector<std::string> LinesOf(std::string_view text, int width, Breaks breaks) {
    std::vector<std::string> lines;
    for (const PlacedLine& line : LayoutText(text, {13}, {0, 0, width - 1, 999}, breaks)) lines.push_back(line.Text);
    return lines;
}

int WidthOf(std::string_view text) { return Font(13).Width(text); }

TEST(LayoutText, BreaksLines) {
    using Lines = std::vector<std::string>;
    // Words drops the blank it breaks at but keeps a hyphen on the upper line. A word wider than
    // the line is cut, with at least one character to a line, so a width of 1 still comes to an
    // end. FirstBlank breaks there once and only if the text is too wide; without a blank the rest
    // is lost. Underscore breaks even where there is room.
    const struct {
        const char* Text;
        int Width;
        Breaks How;
        Lines Expected;
    } cases[] = {
        {"Verre Sancerre", WidthOf("Sancerre"), Breaks::Words, {"Verre", "Sancerre"}},
        {"demi-sec", WidthOf("demi-s"), Breaks::Words, {"demi-", "sec"}},
        {"Limonade", WidthOf("Limon"), Breaks::Words, {"Limon", "ade"}},
        {"one\ntwo", 500, Breaks::Words, {"one", "two"}},
        {"abc", 1, Breaks::Words, {"a", "b", "c"}},
        {"Pichet blanc 25 cl", WidthOf("blanc 25 cl"), Breaks::FirstBlank, {"Pichet", "blanc 25 cl"}},
        {"Pichet blanc", 500, Breaks::FirstBlank, {"Pichet blanc"}},
        {"Limonade", WidthOf("Limo"), Breaks::FirstBlank, {"Limo"}},
        {"No paper_in the printer", 500, Breaks::Underscore, {"No paper", "in the printer"}},
        {"", 500, Breaks::Words, {}},
    };
    for (const auto& [text, width, how, expected] : cases) EXPECT_EQ(LinesOf(text, width, how), expected) << text;
}

struct Ink {
    // The box starts inside out, so that the first pixel found sets all four edges through min and
    // max.
    Rect Box{9999, 9999, -1, -1};
    bool Any = false;
};

// Any pixel that isn't 0 counts as ink, so the surface must be new and the ink not black.
Ink InkOf(const Surface& surface) {
    Ink ink;
    for (int y = 0; y < surface.Height(); y++)
        for (int x = 0; x < surface.Width(); x++)
            if (surface.At({x, y})) {
                ink.Box = {std::min(ink.Box.X0, x), std::min(ink.Box.Y0, y), std::max(ink.Box.X1, x),
                           std::max(ink.Box.Y1, y)};
                ink.Any = true;
            }
    return ink;
}

// In all languages and alignments the ink stands inside the box and at the side asked for.
TEST(Font, KeepsTextInsideItsBox) {
    // There are 20 pixels around the box on each side, where stray ink can still be found.
    const Rect box{20, 20, 219, 59};
    // Letters above 0x7F depend on the code page. The blanks after Total must not push its ink
    // away from the right edge.
    const char* const texts[] = {"\xC9t\xE9 12,50 \x80", "\xC1\xE3\xED\xFE", "j", "Total     "};
    for (const uint8_t language : {0, 2, 8}) {
        Fonts_SetCodePage(language);
        for (const char* text : texts)
            for (const char h : {'L', 'C', 'R'})
                for (const char v : {'T', 'C', 'B'}) {
                    Surface surface(240, 80);
                    const TextStyle style{0, 0xFFFFFF, NoColour, h, v};
                    const auto lines = LayoutText(text, style, box, Breaks::Never);
                    ASSERT_EQ(lines.size(), 1u);
                    Font(style.Font).Draw(surface, lines[0].Text, lines[0].At, style.Ink, box);
                    const Ink ink = InkOf(surface);
                    ASSERT_TRUE(ink.Any);
                    // Two opposite corners are enough, as the box is a rectangle.
                    EXPECT_TRUE(box.Holds({ink.Box.X0, ink.Box.Y0}) && box.Holds({ink.Box.X1, ink.Box.Y1}));
                    if (h == 'L') {
                        EXPECT_LE(ink.Box.X0, box.X0 + 3);
                    }
                    if (h == 'R') {
                        EXPECT_GE(ink.Box.X1, box.X1 - 3);
                    }
                    if (h == 'C') {
                        // The gaps to the left and right may differ by 4 pixels at most.
                        EXPECT_NEAR(ink.Box.X0 - box.X0, box.X1 - ink.Box.X1, 4);
                    }
                    if (v == 'T') {
                        // The middle of the box lies between rows 39 and 40.
                        EXPECT_LT(ink.Box.Y0, 40);
                    }
                    if (v == 'B') {
                        EXPECT_GT(ink.Box.Y1, 45);
                    }
                }
    }
    Fonts_SetCodePage(0);
}

// Width and Fit have to agree to the pixel: the measured width takes the whole text, one pixel
// less doesn't. Otherwise a text could be broken in a box made to its own measure.
TEST(Font, HasRoomForExactlyWhatItMeasures) {
    for (int fixed = 0; fixed < FontSpec::FixedCount; fixed++) {
        const Font font(fixed);
        const std::string_view text = "Total 12,50";
        EXPECT_EQ(font.Fit(text, font.Width(text)), text.size()) << fixed;
        EXPECT_LT(font.Fit(text, font.Width(text) - 1), text.size()) << fixed;
    }
}

TEST(CharMap, ReadsCodePages) {
    CharTable table = CharMap(0);
    EXPECT_EQ(table[0x80], u'\u20AC');
    // Words after the two numbers, empty lines, tabs and leading zeros are all accepted. Entries
    // that aren't named keep their value.
    EXPECT_TRUE(CharMap_Read("0x41 0x391 capital alpha\r\n\r\n0xC1\t0x0391", table));
    EXPECT_EQ(table[0x41], 0x391);
    EXPECT_EQ(table[0xC1], 0x391);
    // 0x100 doesn't fit into a table for single bytes. Reading stops there, so 0x43 keeps its C.
    EXPECT_FALSE(CharMap_Read("0x42 0x392\n0x100 0x41\n0x43 0x393", table)); // what stands before the bad line counts
    EXPECT_EQ(table[0x42], 0x392);
    EXPECT_EQ(table[0x43], u'C');
    EXPECT_FALSE(CharMap_Read("junk", table));
}

} // namespace
