// What character a byte of a text stands for: one table a code page. Table 0 is the program's own (1252).
#pragma once

#include "core/Stringx.h"

using CharTable = std::array<char16_t, 256>;
constexpr int CharMapCount = 6;

const CharTable& CharMap(int table);

// Lines "0x80 0x20AC", whatever follows on the line is ignored. False: no such file, or a line that is none.
bool CharMap_Load(const Path&, int table);
