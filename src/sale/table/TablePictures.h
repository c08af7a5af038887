// The looks of tables on a map. Each set of pictures is one shape of table in all its states.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

Path TableSets_Folder();
Path TableSet_Picture(uint8_t set, const Stringx& state);
void Table_DrawGroupNumbers(Rect box, uint16_t own, uint16_t head); // and the one under which the bill is found
