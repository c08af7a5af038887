// Amounts are whole numbers of the currency's smallest unit. Here is every way to divide them without losing any.
#pragma once

#include "core/Types.h"

int64_t Amount_DivRound(int64_t amount, int64_t divisor); // a half goes up, away from 0; divisor 0 gives 0
int64_t Amount_Percent(int64_t amount, int64_t hundredths);
int64_t Amount_WithoutVat(int64_t gross, int64_t rate); // in hundredths, too

// Parts of total in the proportion of the shares. They add up to total: the part at restAt takes what rounding leaves.
std::vector<int32_t> Spread(int64_t total, std::span<const int32_t> shares, size_t restAt);
// Equal ones, in whole steps; the last takes the rest, and none has another sign.
std::vector<int32_t> SplitAmount(int32_t amount, int parts, int32_t step = 1);

int32_t Amount_RoundingStep(uint8_t unit); // unit 0: a cent, 1 to 8: 5, 10, 20, 50, 100, 200, 500, 1000
int32_t Amount_RoundingRemainder(int32_t amount, uint8_t unit); // what is above a multiple of that step
