#include "core/FieldText.h"

void Text_MakeUpper(std::span<char> field) {
    for (char& letter : field) {
        if (letter == '\0') break;
        if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
    }
}

size_t Text_RightAlignNumber(std::span<char> field, int32_t number) {
    const std::string digits = std::to_string(number);
    const size_t blanks = digits.size() < field.size() ? field.size() - digits.size() - 1 : 0;
    std::ranges::fill(field, ' ');
    digits.copy(field.data() + blanks, field.size() - blanks);
    return blanks;
}

Stringx Amount_FormatShort(uint32_t hundredths) {
    char text[8];
    snprintf(text, sizeof text, "%3u,%02u", hundredths / 100 % 256, hundredths % 100);
    return text;
}

uint8_t Hex_ParseByte(char high, char low) {
    const auto value = [](char digit) {
        if (digit >= '0' && digit <= '9') return digit - '0';
        return digit - (digit >= 'A' && digit <= 'F' ? 'A' : 'a') + 10;
    };
    return static_cast<uint8_t>(value(high) * 16 + value(low));
}
