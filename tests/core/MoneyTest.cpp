/*
 * Checks the rules for dividing, splitting and rounding amounts, above all that the parts of a
 * split add up to its total.
 */
#include "core/Money.h"

#include <gtest/gtest.h>

#include <numeric>

TEST(Money, AHalfGoesUpWhateverTheSign) {
    // 34.5 goes to 35 and -34.5 to -35, away from zero; a divisor of 0 gives 0.
    const struct {
        int64_t Amount, Divisor;
        int32_t Result;
    } cases[] = {
        {349650, 10000, 35},   {349499, 10000, 35}, {345000, 10000, 35}, {344999, 10000, 34},
        {-345000, 10000, -35}, {5, 0, 0},           {7, 1, 7},           {int64_t{1} << 62, int64_t{1} << 60, 4},
    };
    for (const auto& c : cases) EXPECT_EQ(Amount_DivRound(c.Amount, c.Divisor), c.Result) << c.Amount;
}

TEST(Money, PartsAddUpToTheTotal) {
    EXPECT_EQ(SplitAmount(1000, 3), (std::vector<int32_t>{333, 333, 334}));
    // Each part is -67, and the last takes what is left: -200 + 134 = -66.
    EXPECT_EQ(SplitAmount(-200, 3), (std::vector<int32_t>{-67, -67, -66}));
    EXPECT_EQ(SplitAmount(2, 4), (std::vector<int32_t>{0, 0, 0, 2}));
    // The third argument is a step: 266.67 goes to 300, and the last part gets the remaining 200.
    EXPECT_EQ(SplitAmount(800, 3, 100), (std::vector<int32_t>{300, 300, 200}));
    EXPECT_EQ(SplitAmount(253, 2, 50), (std::vector<int32_t>{150, 103}));
    const std::vector<int32_t> shares{600, 0, 399, 1};
    for (size_t restAt = 0; restAt < shares.size(); ++restAt) {
        for (int64_t total : {1LL, 999LL, -1501LL, 1234567890LL}) {
            const auto parts = Spread(total, shares, restAt);
            EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), int64_t{0}), total);
        }
    }
    EXPECT_EQ(Spread(5, std::vector<int32_t>{0, 0}, 1), (std::vector<int32_t>{0, 5})); // nothing to go by
}

TEST(Money, CashIsRoundedToItsStep) {
    // Step is a code and not an amount: 1 leaves the rest of a division by 10, while 0 and 15
    // leave none. The rest keeps the sign of the amount.
    const struct {
        int32_t Amount;
        uint8_t Step;
        int32_t Rest;
    } cases[] = {{1234, 0, 0}, {1234, 1, 4}, {1234, 5, 34}, {1234, 8, 234}, {-1234, 1, -4}, {1234, 15, 0}};
    for (const auto& c : cases) EXPECT_EQ(Amount_RoundingRemainder(c.Amount, c.Step), c.Rest) << int(c.Step);
}
