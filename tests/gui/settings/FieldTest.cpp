#include "gui/settings/Field.h"

#include <gtest/gtest.h>

namespace {

struct [[gnu::packed]] Sample {
    char Text[6];
    uint32_t Low : 2, Small : 5, Date : 20, High : 5;
    uint8_t Address[4];
};

TEST(Field, FillsATextAsItsRecordExpects) {
    const struct {
        TextFill Fill;
        const char* Typed;
        std::string_view Stored;
    } cases[] = {{TextFill::BlanksAndEnd, "ab", {"ab   \0", 6}},
                 {TextFill::BlanksAndEnd, "abcdefg", {"abcde\0", 6}},
                 {TextFill::Zeros, "ab", {"ab\0\0\0\0", 6}},
                 {TextFill::Blanks, "abcdefg", "abcdef"}};
    for (const auto& [fill, typed, stored] : cases) {
        Sample record{"xxxxx", 3, 0, 0, 0, {}};
        EXPECT_TRUE(Field::Text("", FIELD(Sample, Text), fill).Take(RoomOf(record), {typed, 0}));
        EXPECT_EQ(std::string_view(record.Text, 6), stored);
        EXPECT_EQ(record.Low, 3u);
    }
}

TEST(Field, RefusesANumberThatWouldSpillIntoItsNeighbours) {
    Sample record{};
    const Field small = Field::Number("", FIELD(Sample, Small));
    EXPECT_TRUE(small.Take(RoomOf(record), {"", 31}));
    EXPECT_FALSE(small.Take(RoomOf(record), {"", 32}));
    EXPECT_EQ(std::tuple(+record.Low, +record.Small, +record.Date), std::tuple(0, 31, 0));
}

TEST(Field, TakesDatesAndAddresses) {
    Sample record{};
    const Field date = Field::Date("", FIELD(Sample, Date)), address = Field::Address("", FIELD(Sample, Address));
    EXPECT_EQ(date.ValueText(BytesOf(record)), "");
    date.Take(RoomOf(record), {"31/12/24", 311224});
    EXPECT_EQ(record.Date, 241231u);
    for (const auto& [typed, shown] :
         {std::pair("10.0.0.1", "10.0.0.1"), {"10.0.1", "0.0.0.0"}, {"1.2.3.300", "0.0.0.0"}}) {
        address.Take(RoomOf(record), {typed, 0});
        EXPECT_EQ(address.ValueText(BytesOf(record)), shown);
    }
}

TEST(Field, NeverShowsASecret) {
    Sample record{"abc", 0, 0, 0, 0, {}};
    const Field secret = Field::Secret("Password", FIELD(Sample, Text));
    EXPECT_EQ(secret.Question(BytesOf(record)).Title, "Password: ***");
    EXPECT_EQ(secret.Question(BytesOf(record)).Mode, KeyMode::Hidden);
}

} // namespace
