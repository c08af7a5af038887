/*
 * Checks tax codes, VAT numbers and barcodes by a weighted sum over the leading characters,
 * compared with the last one. Length and characters are tested before they are used as digits or
 * table indexes.
 */
#include "core/CheckDigits.h"

#include "core/Letters.h"

#include <algorithm>

// What a character counts for at an odd place, by its value: digits 0-9 as letters A-J.
static constexpr int OddValues[26] = {1,  0,  5, 7, 9, 13, 15, 17, 19, 21, 2,  4,  18,
                                      20, 11, 3, 6, 8, 12, 14, 16, 10, 22, 25, 24, 23};

bool TaxCode_IsValid(std::string_view text) {
    if (text.size() != 16) return false;
    const auto upper = [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; };
    int sum = 0;
    for (int place = 1; place < 16; place++) {
        const char c = upper(text[place - 1]);
        if (!IsDecimalDigit(c) && (c < 'A' || c > 'Z')) return false;
        const int value = IsDecimalDigit(c) ? c - '0' : c - 'A';
        // Places count from 1, so the first character takes the odd table.
        sum += place % 2 ? OddValues[value] : value;
    }
    return upper(text[15]) == 'A' + sum % 26;
}

bool VatNumber_IsValid(std::string_view text) {
    if (text.size() != 11 || !std::all_of(text.begin(), text.end(), IsDecimalDigit)) return false;
    const auto digit = [&](int place) { return text[place - 1] - '0'; };
    const int office = digit(8) * 100 + digit(9) * 10 + digit(10);
    const bool known =
        (office >= 1 && office <= 100) || office == 120 || office == 121 || office == 888 || office == 999;
    int sum = 0;
    for (int place = 1; place <= 10; place++) {
        const int weighted = place % 2 ? digit(place) : 2 * digit(place);
        // Taking 9 off adds the two digits of a doubled one: 7 gives 14, then 5.
        sum += weighted > 9 ? weighted - 9 : weighted;
    }
    // The outer remainder turns 10 into 0 when the sum ends in 0.
    return known && digit(11) == (10 - sum % 10) % 10;
}

bool Ean13_IsValid(std::string_view text) {
    return text.size() == 13 && std::all_of(text.begin(), text.end(), IsDecimalDigit) &&
           text.back() == Ean13_CheckDigit(text.substr(0, 12));
}

// Expects digits only, which Ean13_IsValid has made sure of. A sum of 89 gives '1'.
char Ean13_CheckDigit(std::string_view digits) {
    int sum = 0;
    for (size_t i = 0; i < digits.size(); i++) sum += (digits[i] - '0') * (i % 2 ? 3 : 1);
    return static_cast<char>('0' + (10 - sum % 10) % 10);
}
