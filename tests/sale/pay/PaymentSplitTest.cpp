/*
 * Checks the arithmetic of dividing a bill, given as gross amounts by VAT code, without any shop
 * or screen. Parts are added with a typed amount or as equal shares, and Balance then makes them
 * agree with the bill, so amounts are read after it. A part can get a discount or a single VAT
 * code of its own. CloseCurrent pays one part after the other, and Rest tells what is still open.
 */
#include "sale/pay/PaymentSplit.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace {

// In hundredths of a percent: 22 %, 10 % and 4 %, then codes that bear nothing.
constexpr VatRates Rates{2200, 1000, 400, 0, 0, 0, 0, 0};

int32_t Sum(const VatAmounts& amounts) { return std::accumulate(amounts.begin(), amounts.end(), 0); }

std::vector<int32_t> Totals(const PaymentSplit& split) {
    std::vector<int32_t> totals;
    for (const SplitPart& part : split.Parts) totals.push_back(part.Total);
    return totals;
}

} // namespace

// After the typed 10.00 the other 90.00 makes three times 30.00, and asking for zero more parts
// changes nothing. The typed part takes from both codes as the bill does, 60 to 40. Dividing by
// two afterwards drops the typed part as well, hence 50.00 each.
TEST(PaymentSplit, GuestsPayTypedAmountsAndShareTheRest) {
    PaymentSplit split({6000, 4000}, Rates);
    split.AddPart(1000);
    split.AddEqualParts(3);
    split.AddEqualParts(0);
    split.Balance();
    EXPECT_EQ(Totals(split), (std::vector<int32_t>{1000, 3000, 3000, 3000}));
    EXPECT_EQ(split.Parts[0].Gross, (VatAmounts{600, 400}));
    split.AddEqualParts(2);
    split.Balance();
    EXPECT_EQ(Totals(split), (std::vector<int32_t>{5000, 5000})) << "a new division";
}

TEST(PaymentSplit, BillAndPartsAgree) {
    PaymentSplit less({6000, 4000}, Rates), more({6000, 4000}, Rates);
    less.AddPart(3000), less.AddPart(2000);
    less.Balance();
    // Parts of 30.00 and 20.00 leave 50.00 of the bill uncovered, and the first part takes it on.
    EXPECT_EQ(Totals(less), (std::vector<int32_t>{8000, 2000}));
    more.AddPart(11000);
    more.Balance();
    // The 10.00 above the bill goes to code 1 at 10 %. Code 2 would be lower, but the bill has
    // nothing under it.
    EXPECT_EQ(more.Parts[0].Gross, (VatAmounts{6000, 5000})) << "what is too much bears the lowest VAT";
    EXPECT_EQ(more.Rest().Total, 11000);
}

TEST(PaymentSplit, ADiscountIsForItsPartAlone) {
    PaymentSplit split({6000, 4000}, Rates);
    split.AddEqualParts(2);
    split.Balance();
    SplitPart& first = split.Parts[0];
    split.SetDiscount(first, 1000);
    EXPECT_EQ(first.Discount, 500);
    // 10 % of 50.00 is 5.00, divided like the part itself. Net and tax are worked out from what
    // remains, 45.00.
    EXPECT_EQ(first.Discounts, (VatAmounts{300, 200}));
    EXPECT_EQ(Sum(first.Net) + Sum(first.Tax), 4500);
    EXPECT_TRUE(split.CloseCurrent());
    EXPECT_EQ(split.Rest().Gross, (VatAmounts{3000, 2000}));
    EXPECT_TRUE(split.CloseCurrent());
    EXPECT_EQ(split.Rest().Total, 0);
    // With no part left to close the call returns false, which is how loops over the parts end.
    EXPECT_FALSE(split.CloseCurrent());
}

TEST(PaymentSplit, ACustomerCanHaveAllOfItUnderOneVatCode) {
    PaymentSplit split({6000, 4000}, Rates);
    split.AddEqualParts(1);
    split.Balance();
    SplitPart& part = split.Parts[0];
    split.SetSingleVat(part, 3);
    EXPECT_EQ(part.Gross, (VatAmounts{0, 0, 0, 10000}));
    EXPECT_EQ(Sum(part.Tax), 0);
    // NoVat takes the single code away again and the first amounts come back exactly, so they must
    // outlast the change.
    split.SetSingleVat(part, NoVat);
    EXPECT_EQ(part.Gross, (VatAmounts{6000, 4000}));
    EXPECT_EQ(part.Net[0] + part.Tax[0], 6000);
}

// 122.00 is 100.00 with 22 % on top. Under code 2 the same 100.00 bears 4 % and becomes 104.00;
// the 5.00 without VAT stays where it is. He owes 109.00 instead of 127.00, and paying that must
// leave no rest of 18.00.
TEST(PaymentSplit, WhereVatComesOnTopACustomerOwesHisOwn) {
    constexpr VatAmounts bill{12200, 0, 0, 500}; // the last bears none
    PaymentSplit split(bill, Rates, 1, true);
    split.AddEqualParts(1);
    split.Balance();
    SplitPart& part = split.Parts[0];
    split.SetSingleVat(part, 2);
    EXPECT_EQ(part.Gross, (VatAmounts{0, 0, 10400, 500}));
    EXPECT_EQ(part.Total, 10900);
    EXPECT_TRUE(split.CloseCurrent());
    EXPECT_EQ(split.Rest().Total, 0) << "he has paid all of it";
}

TEST(PaymentSplit, PartsAreTheBillInEachVatCodeWhateverItHolds) {
    // The seed is fixed, so a failing round comes back in the next run.
    std::mt19937 random(5);
    for (int round = 0; round < 500; ++round) {
        VatAmounts bill{};
        // Roughly one amount in three is zero, so bills with gaps between the codes occur, and so
        // can an empty one.
        for (int i = 0; i < 4; ++i) bill[i] = random() % 3 ? static_cast<int32_t>(random() % 20000) : 0;
        PaymentSplit split(bill, Rates);
        split.AddEqualParts(1 + random() % 12);
        split.Balance();
        VatAmounts sum{};
        for (const SplitPart& part : split.Parts) {
            // Net and tax are rounded for each code, yet they must add up to the part again
            // without a cent lost.
            EXPECT_EQ(Sum(part.Gross), part.Total);
            EXPECT_EQ(Sum(part.Net) + Sum(part.Tax), part.Total);
            for (int i = 0; i < VatCodes; ++i) sum[i] += part.Gross[i];
        }
        EXPECT_EQ(sum, bill);
        while (split.CloseCurrent()) continue;
        EXPECT_EQ(split.Rest().Total, 0);
    }
}
