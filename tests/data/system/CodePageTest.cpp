/*
 * Writes the same bytes under several countries and checks the letters that leave the till, and
 * also how UTF-8 comes in.
 */
#include "data/system/CodePage.h"

#include "core/Hooks.h"
#include "core/Stringx.h"
#include "data/system/SetupRecord.h"

#include <gtest/gtest.h>

TEST(CodePage, NamesLeaveTheTillWithTheLettersOfTheCountry) {
    const SetupRecord before = ::Setup();
    UnicodeOfLetter.Call = Shop_UnicodeOf;
    // Byte 0xCA is letter 202 in France, 922 in Greece and 1050 in Russia, where 0x80 is not the
    // euro either.
    const std::tuple<Region, const char*, const char*> cases[] = {
        {Region::France, "&#202;a&#8364;", "\xC3\x8A"},
        {Region::GreekRetail, "&#922;a&#8364;", "\xCE\x9A"},
        {Region::GreekRestaurant, "&#922;a&#8364;", "\xCE\x9A"},
        {Region::Russia, "&#1050;a&#1026;", "\xD0\x9A"},
    };
    for (const auto& [country, xml, utf8] : cases) {
        SetupRecord settings = before;
        settings.Country = country;
        Setup_Use(settings);
        // Split in two because the a would otherwise be read as a further hex digit.
        EXPECT_EQ(Stringx("|@", {"\xCA"
                                 "a\x80"}),
                  xml);
        EXPECT_EQ(Stringx("|X", {"\xCA"}), utf8);
    }
    UnicodeOfLetter.Call = nullptr;
    Setup_Use(before);
}

TEST(CodePage, AFractionThatTheTillHasNoLetterForIsSpelledOut) {
    EXPECT_EQ(Shop_OwnLetters("Caf\xC3\xA9 \xE2\x85\x93"), "Caf\xE9  1/3 ") << "it takes more room than it had";
}
