// Foreign currencies.
#pragma once

#include "data/table/Table.h"

struct [[gnu::packed]] CurrencyRecord {
    char Name[20];
    uint32_t Rate; // thousandths: units of this currency for one of the own
    uint8_t Unnamed24;
    uint16_t Crc;
};
static_assert(sizeof(CurrencyRecord) == 27 && alignof(CurrencyRecord) == 1);

int32_t Currency_Convert(int32_t amount, uint16_t currency);     // into it; without a rate the amount stays
int32_t Currency_ConvertBack(int32_t amount, uint16_t currency); // from it

Stringx Currency_Text(); // the letters of the shop's own currency
