/*
 * Checks number fields of fixed width, short amounts, hex pairs, capitals and bit values against
 * worked results.
 */
#include "core/FieldText.h"

#include "core/Bits.h"

#include <gtest/gtest.h>

TEST(FieldText, NumbersEndBeforeOneBlankOrAreCut) {
    // -42 takes 3 of the 6 places and one blank ends the field, so 2 blanks lead. 1234567 keeps
    // its first six digits.
    const struct {
        int32_t Number;
        std::string Field;
        size_t Blanks;
    } cases[] = {{-42, "  -42 ", 2}, {12345, "12345 ", 0}, {123456, "123456", 0}, {1234567, "123456", 0}};
    for (const auto& c : cases) {
        std::string field(6, '?');
        EXPECT_EQ(Text_RightAlignNumber(field, c.Number), c.Blanks);
        EXPECT_EQ(field, c.Field);
    }
}

TEST(FieldText, ShortAmountsHexAndCapitals) {
    EXPECT_EQ(Amount_FormatShort(507), "  5,07");
    EXPECT_EQ(Amount_FormatShort(23456), "234,56");
    // Whole units start over at 256, so 257,50 prints as 1,50.
    EXPECT_EQ(Amount_FormatShort(25750), "  1,50");
    EXPECT_EQ(Hex_ParseByte('7', 'F'), 127);
    EXPECT_EQ(Hex_ParseByte('a', 'f'), 175);
    // Capitals stop at the NUL, so the x behind it stays small.
    char field[] = "caf\xE9 1\0x";
    Text_MakeUpper(field);
    EXPECT_EQ(std::string(field, 8), std::string("CAF\xE9 1\0x", 8));
    EXPECT_EQ(Bits_ToValues(0x80000013), (std::vector<uint32_t>{1, 2, 16, 0x80000000}));
}
