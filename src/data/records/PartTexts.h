// What stands in place of the items where a bill is paid in parts: the shop's own words, else the usual ones.
#pragma once

#include "data/records/Texts.h"

TextRowsRecord PartTexts_Of(uint16_t number, uint8_t store = MainStore);
