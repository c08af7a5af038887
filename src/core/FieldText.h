// Texts and numbers in fields of a fixed width.
#pragma once

#include "core/Stringx.h"

void Text_MakeUpper(std::span<char> field); // a to z, up to its NUL

// Right-aligned before one last blank; gives the number of blanks in front. What has no room is cut at the right.
size_t Text_RightAlignNumber(std::span<char> field, int32_t number);

Stringx Amount_FormatShort(uint32_t hundredths); // "  5,07"; the units are those of one byte
uint8_t Hex_ParseByte(char high, char low);
