// What character a byte of a text stands for: one table a code page. Until a file is loaded all are the program's
// own page, 1252.
#pragma once

#include "core/Stringx.h"

#include <array>

using CharTable = std::array<char16_t, 256>;
constexpr int CharMapCount = 6;

const CharTable& CharMap(int table);

// Lines "0x80 0x20AC"; whatever follows on the line is ignored. False: no such file, or a line that is none.
bool CharMap_Load(const Path&, int table);
bool CharMap_Read(std::string_view text, CharTable&);
