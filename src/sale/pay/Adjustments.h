// Discounts and surcharges that follow from what is typed and paid.
#pragma once

#include <cstdint>

struct Sale;

int32_t Track_AddCashRounding(Sale&); // to a multiple of 5; gives what was added

enum class Repriced : uint8_t { NoneMarked, Done, NotAllowed, TooMuch };
Repriced Track_RepriceMarkedDiscounts(Sale&);
