#include "gui/screen/KeyEntry.h"

#include "TestRoot.h"
#include "core/file/File.h"
#include "gui/screen/TextMemory.h"

#include <gtest/gtest.h>

namespace {

constexpr const char *Back = "\x08", *Clear = "\x12", *Enter = "\r", *TwoZeros = "\x1F";

KeyEntry Typed(KeyMode mode, std::string_view keys, const KeyRules& rules = {}) {
    KeyEntry entry(mode, rules);
    for (const char key : keys) entry.Press(static_cast<uint8_t>(key));
    return entry;
}

TEST(KeyEntry, NumbersAndAmounts) {
    const struct {
        KeyMode Mode;
        std::string Keys;
        const char* Shown;
        int32_t Value;
    } cases[] = {
        {KeyMode::Amount, "123", "1,23", 123},
        {KeyMode::Amount, "12,5", "12,50", 1250},
        {KeyMode::Amount, "12,505", "12,50", 1250}, // no third decimal
        {KeyMode::Amount, "1,5,5", "1,55", 155},    // no second comma
        {KeyMode::Amount, std::string("5") + TwoZeros, "5,00", 500},
        {KeyMode::Amount, std::string("12,5") + Back, "12,00", 1200},
        {KeyMode::Signed, "15-", "-15", -15},
        {KeyMode::Signed, "15--", "15", 15},
        {KeyMode::Signed, "-15", "-15", -15},
        {KeyMode::SignedAmount, "-5", "-0,05", -5},
        {KeyMode::SignedAmount, "-", "-0,00", 0},
        {KeyMode::Number, "4000000000", "400000000", 400000000}, // what leaves 32 bits is refused
        {KeyMode::Number, "1a2,3", "123", 123},
        {KeyMode::Number, std::string("12") + Clear + "7", "7", 7},
        {KeyMode::Hundredths, "12", "12,00", 1200},
        {KeyMode::Hundredths, "12,5", "12,50", 1250},
        {KeyMode::Hundredths, "12,50", "12,50", 1250},
        {KeyMode::Number, "", "0", 0}, // what Enter would give
        {KeyMode::Thousandths, "3", "3,000", 3000},
        {KeyMode::Thousandths, "3,25", "3,250", 3250},
    };
    for (const auto& [mode, keys, shown, value] : cases) {
        const KeyEntry entry = Typed(mode, keys);
        EXPECT_EQ(entry.Shown(), shown) << keys;
        EXPECT_EQ(entry.Value(), value) << keys;
    }
}

TEST(KeyEntry, DatesAndTimesAreChecked) {
    const struct {
        KeyMode Mode;
        std::string Keys;
        const char* Text;
    } cases[] = {
        {KeyMode::Date, "311224", "31/12/24"},
        {KeyMode::Date, "3102", "31/"},        // 31 February: the month is typed again
        {KeyMode::Date, "39", "3"},            // no such day
        {KeyMode::Date, "290223", "29/02/2"},  // no leap year
        {KeyMode::Date, "290224", "29/02/24"}, //
        {KeyMode::Date, std::string("311") + Back, "31/"},
        {KeyMode::Date, std::string("31") + Back, "3"},
        {KeyMode::DayMonth, "3004", "30/04"},
        {KeyMode::Time, "24", "2"},
        {KeyMode::Time, "196", "19:"},
        {KeyMode::Time, "1959", "19:59"},
    };
    for (const auto& [mode, keys, text] : cases) EXPECT_EQ(Typed(mode, keys).Text(), text) << keys;
    EXPECT_EQ(Typed(KeyMode::Date, "311224").Value(), 311224);

    KeyEntry half = Typed(KeyMode::Time, "19");
    EXPECT_EQ(half.Press('\r'), KeyEntry::GoesOn) << "half a time is none";
    half.Press('3');
    half.Press('0');
    EXPECT_EQ(half.Press('\r'), KeyEntry::Accepted);
}

TEST(KeyEntry, Texts) {
    EXPECT_EQ(Typed(KeyMode::Text, "Jean-Luc, 2.").Text(), "Jean-Luc, 2.");
    EXPECT_EQ(Typed(KeyMode::Text, "abcdef", {.Most = 4}).Text(), "abcd");
    EXPECT_EQ(Typed(KeyMode::Text, "a1b2", {.LowestLetter = '0', .HighestLetter = '9'}).Text(), "12");
    EXPECT_EQ(Typed(KeyMode::Hidden, "secret").Shown(), "******");
    EXPECT_EQ(Typed(KeyMode::Hidden, "a-b.c,d").Text(), "a-b.c,d");
    EXPECT_EQ(Typed(KeyMode::Number, "", {.Default = 70000}).Shown(), "70000");
    KeyEntry letter(KeyMode::OneLetter);
    EXPECT_EQ(letter.Press('x'), KeyEntry::Accepted);
    EXPECT_EQ(letter.Press(27), KeyEntry::Cancelled);
}

TEST(KeyEntry, WhatIsOutOfRangeIsTypedAgain) {
    const KeyRules rules{.Default = 3, .Least = 2, .Greatest = 8};
    KeyEntry entry = Typed(KeyMode::Number, "9", rules);
    EXPECT_EQ(entry.Press('\r'), KeyEntry::GoesOn);
    EXPECT_TRUE(entry.IsEmpty());
    EXPECT_EQ(entry.Press('\r'), KeyEntry::Accepted);
    EXPECT_EQ(entry.Value(), 3);
}

TEST(TextMemory, OffersWhatWasTypedLast) {
    const TestRoot root;
    const Path file = "\\Flash Disk\\Tips\\Texts.txt"; // in a folder that the first text makes
    {
        TextMemory memory(file);
        for (int i = 0; i < 150; i++) memory.Add(Stringx("Text |i", {i}));
        memory.Add("Text 60");
        memory.Add("Table calme");
    }
    TextMemory memory(file);
    EXPECT_TRUE(memory.Completions("Text 1").size() == 5 && memory.Completions("Text 1")[0] == "Text 100");
    EXPECT_TRUE(memory.Completions("Text 51").empty()) << "only the newest hundred are kept";
    EXPECT_EQ(memory.Completions("Text 6").size(), 5u);
    EXPECT_EQ(memory.Completions("Ta").size(), 1u);
    EXPECT_TRUE(memory.Completions("").empty());
    memory.Remove("Table calme");
    EXPECT_TRUE(memory.Completions("Ta").empty());
}

} // namespace
