// Cards as lines of files.
#pragma once

#include "data/records/Cards.h"

Stringx Card_FormatCsvLine(const CCardCursor&);
Stringx Card_FormatXml(const CCardCursor&); // with its balance
