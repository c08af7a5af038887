#include "data/system/CodePage.h"

#include "data/system/SetupRecord.h"

#include <array>
#include <iconv.h>

namespace {

using LetterNumbers = std::array<char16_t, 256>;

LetterNumbers NumbersOf(const char* page) {
    LetterNumbers numbers{};
    const iconv_t converter = iconv_open("UTF-16LE", page);
    if (converter == reinterpret_cast<iconv_t>(-1)) return numbers;
    for (size_t i = 0; i < numbers.size(); i++) {
        char letter = static_cast<char>(i), *from = &letter, *to = reinterpret_cast<char*>(&numbers[i]);
        size_t left = 1, room = sizeof numbers[i];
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

uint16_t Shop_UnicodeOf(char letter) {
    static const LetterNumbers greek = NumbersOf("CP1253"), cyrillic = NumbersOf("CP1251");
    if (Shop_WritesWestern()) return 0;
    return (Setup().Country == Region::Russia ? cyrillic : greek)[static_cast<uint8_t>(letter)];
}
