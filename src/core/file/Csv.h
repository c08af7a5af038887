// Lines of fields, each followed by ";". A text cannot break its line: ";" and line breaks in it become blanks.
#pragma once

#include "core/Stringx.h"

class CsvLine {
public:
    CsvLine& Add(const char* form, Arg); // one field
    Stringx Text = "";
};

std::vector<Stringx> Csv_Fields(const Stringx& line);
