#include "print/documents/QrCode.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

constexpr const char* Address = "https://example.org/bill/123456?t=20261226";

TEST(QrCode, DrawsTwoRowsOfModulesInALine) {
    const QrCode code = QrCode_Create(Address);
    ASSERT_EQ(code.Width, 37);
    const auto lines = QrCode_Lines(code);
    ASSERT_EQ(lines.size(), 19u);
    // The finder pattern in the upper left corner: a frame of seven modules around a block of three.
    EXPECT_EQ(lines[0].substr(0, 8), "\xDB\xDF\xDF\xDF\xDF\xDF\xDB ");
    EXPECT_EQ(lines[1].substr(0, 8), "\xDB \xDB\xDB\xDB \xDB ");
    EXPECT_EQ(lines[18].substr(0, 7), "\xDF\xDF\xDF\xDF\xDF\xDF\xDF"); // the last row has none below it
}

TEST(QrCode, RefusesWhatHasNoRoom) {
    EXPECT_FALSE(QrCode_Create(std::string(3000, 'x')));
    EXPECT_FALSE(QrCode_Create(Address, 41));
    EXPECT_GT(QrCode_Create(std::string(200, 'x')).Width, 37);
    EXPECT_TRUE(QrCode_Lines({}).empty());
}

TEST(QrCode, BecomesABlockOfTheReceipt) {
    const std::string expected = "\x1B@"
                                 "\x1B"
                                 "a\x01"
                                 "\x1B!\x20\r\n"
                                 "ABCD-EFGHI-JKLMN-OPQR\r\n"
                                 "\x1Bt\0"
                                 "\x1B"
                                 "3\0"
                                 "\x1B!\x01"
                                 "\xDB\xDB\r\n\r\n"
                                 "\x1B"
                                 "3\x16"
                                 "\x1B"
                                 "d\x01"s;
    EXPECT_EQ(QrBlock_Render({"\xDB\xDB"}, "ABCDEFGHIJKLMNOPQR"), expected);
    EXPECT_EQ(QrBlock_Render({}, "ABCDEFGHIJKLMNOPQR"), "");
}

} // namespace
