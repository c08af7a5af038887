// The fixed fonts 0 to 24 and the code page of all text, chosen by the language of the till.
#pragma once

#include "core/Stringx.h"

enum LanguageType : uint8_t { LanguageGreek = 2, LanguageRussian = 8 }; // others write Latin letters

bool Fonts_CreateAll(const Path& folder, uint8_t languageType); // false: a character map is missing, nothing changed
void Fonts_SetCodePage(uint8_t languageType);
int Fonts_CodePage();
