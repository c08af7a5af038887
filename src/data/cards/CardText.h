// Cards as lines of files.
#pragma once

#include "data/records/Cards.h"

Stringx Card_CsvLine(const CCardCursor&);
Stringx Card_Xml(const CCardCursor&); // with its balance
