// The till's own texts have one byte a letter. Which letters, the country tells.
#pragma once

#include <cstdint>

const char* Shop_CodePage(); // as converters name it
bool Shop_WritesWestern();
uint16_t Shop_UnicodeOf(char letter); // 0: a western one, or none
