// A field of a record as the text of a column, and back. What a profile places beyond the record is left alone.
#pragma once

#include "net/exchange/Profile.h"

int64_t CsvField_Number(const CsvField&, Bytes record);
Stringx CsvField_Text(const CsvField&, Bytes record); // without what would end a column or a line

bool CsvField_Accepts(const CsvField&, const Stringx& text); // its checks, and its width
void CsvField_Put(const CsvField&, const Stringx& text, Room record);
void CsvField_Mark(const CsvField&, Room mask); // sets its bits
