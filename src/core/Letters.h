// The plain letters and digits, whatever the language.
#pragma once

constexpr char AsCapital(char letter) { return letter >= 'a' && letter <= 'z' ? letter - 32 : letter; }
constexpr char AsSmallLetter(char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter; }
constexpr bool IsDecimalDigit(char letter) { return letter >= '0' && letter <= '9'; }
