// The till's own texts have one byte a letter. Which letters, the country tells.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class UiLanguage : uint8_t;

const char* Shop_CodePage(); // as converters name it
bool Shop_WritesWestern();
UiLanguage Shop_LettersOnScreen();          // the language that has them
uint16_t Shop_UnicodeOf(char letter);       // 0: a western one, or none
std::string Shop_PlainLetters(std::string); // western ones without their accents

inline constexpr std::string_view Utf8Mark = "\xEF\xBB\xBF"; // in front of what a spreadsheet saves
std::string Shop_OwnLetters(std::string);                    // of UTF-8; else they are the till's own already
