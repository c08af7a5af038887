// Text files, line by line. Carriage returns stay in the line, the line feed doesn't.
#pragma once

#include "core/file/File.h"

bool File_ReadLine255(_CFile&, Stringx& line); // false: at the end, or 255 bytes without a line feed

std::vector<Stringx> File_ReadLines(const Path&); // without carriage returns; no file: no lines
