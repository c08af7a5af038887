/*
 * Picks the one-byte code page of the shop's texts by its country and converts letters between it
 * and Unicode. Shop_CodePage makes the choice; the plain, Unicode and UTF-8 conversions follow it.
 * Where a conversion can't be done, the caller gets 0 or the text as it came.
 */
#include "data/system/CodePage.h"

#include "data/system/SetupRecord.h"

#include <array>
#include <iconv.h>

namespace {

using LetterNumbers = std::array<char16_t, 256>;

LetterNumbers NumbersOf(const char* page) {
    LetterNumbers numbers{};
    // Naming the byte order keeps iconv from writing a byte order mark, for which the two bytes of
    // room would not be enough.
    const iconv_t converter = iconv_open("UTF-16LE", page);
    if (converter == reinterpret_cast<iconv_t>(-1)) return numbers;
    for (size_t i = 0; i < numbers.size(); i++) {
        char letter = static_cast<char>(i), *from = &letter, *to = reinterpret_cast<char*>(&numbers[i]);
        size_t left = 1, room = sizeof numbers[i];
        // Each byte is converted on its own; one that fails leaves its number at 0.
        iconv(converter, &from, &left, &to, &room); // not every byte is a letter
    }
    iconv_close(converter);
    return numbers;
}

} // namespace

const char* Shop_CodePage() {
    switch (Setup().Country) {
    case Region::GreekRetail:
    case Region::GreekRestaurant: return "CP1253";
    case Region::Russia: return "CP1251";
    default: return "CP1252";
    }
}

bool Shop_WritesWestern() { return Shop_CodePage() == std::string_view("CP1252"); }

// A till that speaks English shows the shop's own names in any letters; French or Italian need Western ones.
UiLanguage Shop_LettersOnScreen() {
    if (Setup().Language != UiLanguage::English || Shop_WritesWestern()) return Setup().Language;
    return Setup().Country == Region::Russia ? UiLanguage::Russian : UiLanguage::Greek;
}

uint16_t Shop_UnicodeOf(char letter) {
    // Both tables are made at the first call, so a later change of country finds its own.
    static const LetterNumbers greek = NumbersOf("CP1253"), cyrillic = NumbersOf("CP1251");
    if (Shop_WritesWestern()) return 0;
    return (Setup().Country == Region::Russia ? cyrillic : greek)[static_cast<uint8_t>(letter)];
}

std::string Shop_PlainLetters(std::string text) {
    constexpr uint8_t firstSign = 0x80, firstAccent = 0xC0;
    constexpr std::string_view plain = "AAAAAAACEEEEIIIIDNOOOOOxOUUUUYPsaaaaaaaceeeeiiiidnooooo/ouuuuypy";
    if (!Shop_WritesWestern()) return text;
    for (char& letter : text) {
        const auto code = static_cast<uint8_t>(letter);
        // The table has one letter for each code from 0xC0 on, so the text keeps its length: 0xE9
        // is entry 41, an "e". Signs from 0x80 to 0xBF become question marks.
        if (code >= firstSign) letter = code < firstAccent ? '?' : plain[code - firstAccent];
    }
    return text;
}

std::string Shop_OwnLetters(std::string text) {
    if (text.starts_with(Utf8Mark)) text.erase(0, Utf8Mark.size());
    const iconv_t converter = iconv_open((std::string(Shop_CodePage()) + "//TRANSLIT").c_str(), "UTF-8");
    if (converter == reinterpret_cast<iconv_t>(-1)) return text;
    std::string own(text.size() * 3, '\0'); // a fraction becomes several letters
    char *from = text.data(), *to = own.data();
    size_t left = text.size(), room = own.size();
    const bool isUtf8 = iconv(converter, &from, &left, &to, &room) != static_cast<size_t>(-1);
    iconv_close(converter);
    own.resize(own.size() - room);
    // If iconv stops at a byte sequence that isn't UTF-8, the half-made result is dropped and the
    // text returned without its mark.
    return isUtf8 ? own : text;
}
