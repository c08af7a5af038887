// The code page of all text, chosen by the language of the till.
#pragma once

#include <cstdint>

enum LanguageType : uint8_t { LanguageGreek = 2, LanguageRussian = 8 }; // the others write Latin letters
enum CodePage { WesternPage = 1, GreekPage = 2, RussianPage = 3 };      // numbers of the character maps

// Loads the character maps; false: one is missing, and the fonts stay as they are.
bool Fonts_CreateAll(uint8_t languageType);
void Fonts_SetCodePage(uint8_t languageType);
CodePage Fonts_CodePage();
