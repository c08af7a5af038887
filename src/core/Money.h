// Amounts are whole numbers of the currency's smallest unit. Here is every way to divide them without losing any.
#pragma once

#include "core/Types.h"

int64_t Amount_DivRound(int64_t amount, int64_t divisor); // a half goes up, away from 0; divisor 0 gives 0

// Parts of total in the proportion of the shares. They add up to total: the part at restAt takes what rounding leaves.
std::vector<int32_t> Spread(int64_t total, std::span<const int32_t> shares, size_t restAt);
std::vector<int32_t> SplitAmount(int32_t amount,
                                 int parts); // equal ones, the last takes the rest; none has another sign

// What is above a multiple of the cash step: step 0 none, 1 to 8: 5, 10, 20, 50, 100, 200, 500, 1000.
int32_t Amount_RoundingRemainder(int32_t amount, uint8_t step);
