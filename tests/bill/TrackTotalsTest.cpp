/*
 * Feeds small bills, built row by row, through Track_Recompute and checks the totals it writes
 * back into the same TrackRecord: what is to be paid, a second total, payments, change, excess and
 * discounts on the whole bill. Each test sets up a BillShop before the bill, since the rows name
 * its items and records. Recomputing may move rows, so later checks go by the new positions.
 * Amounts are in cents and percentages in hundredths of a percent, so 1000 is 10 %.
 */
#include "bill/TrackTotals.h"

#include "bill/Bills.h"
#include "bill/TrackPayments.h"
#include "bill/VatTotals.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// The flag moves the row's amount from RunningTotal to SecondTotal, along with the discount that
// follows it: 300 less 50 gives 250 there.
TrackRow WithSecondTotal(TrackRow row) {
    row.SecondTotal = 1;
    return row;
}

// Rows that share a LinkGroup are taken as one menu, so the percentage is of 2100 + 600 = 2700,
// and 33 % off leaves 1809.
TrackRow OfMenu(TrackRow row) {
    row.LinkGroup = row.Parts = 1;
    return row;
}

} // namespace

TEST(TrackTotals, EachRowCountsAsItsTypeSays) {
    const BillShop shop;
    // A percentage is rounded to the nearest cent: 10.5 % of 333 is 34.965, so 35 goes off and 298
    // stays. Modifiers each start from the item's own price, so 10 % on and 10 % off 1500 cancel
    // out; chained they would give 1485. What goes off stops at what is left: 95 % of 1500 is
    // 1425, but after the modifier only 1350 remains, and the 900 of the item before is not
    // touched.
    const struct {
        const char* What;
        std::vector<TrackRow> Rows;
        int32_t Total, SecondTotal;
    } cases[] = {
        {"percent of the item", {Row(RowType::Item, 1, 1000), Row(RowType::PercentDiscount, 1, 0, 1000)}, 900, 0},
        {"half a cent goes up", {Row(RowType::Item, 1, 333), Row(RowType::PercentDiscount, 1, 0, 1050)}, 298, 0},
        {"percent of the subtotal",
         {Item(1), Item(2), Row(RowType::Subtotal, 0), Row(RowType::PercentSurcharge, 1, 0, 1000)},
         330,
         0},
        {"condiments raise what percentages are of",
         {Item(1), Row(RowType::Addition, 1, 100), Row(RowType::PercentDiscount, 1, 0, 1000)},
         180,
         0},
        {"modifier of three pieces", {Item(5, 3), Row(RowType::PercentOff, BillShop::TenOff)}, 1350, 0},
        {"modifiers all take the item's price",
         {Item(5, 3), Row(RowType::PercentOn, BillShop::TenOn), Row(RowType::PercentOff, BillShop::TenOff)},
         1500,
         0},
        {"all that a modifier has left of a price, but no more",
         {Item(9), Item(5, 3), Row(RowType::PercentOff, BillShop::TenOff), Row(RowType::PercentDiscount, 1, 0, 9500)},
         900,
         0},
        {"a modifier of what a discount has left",
         {Item(1), Row(RowType::PercentDiscount, 1, 0, 9500), Row(RowType::PercentOff, BillShop::TenOff)},
         0,
         0},
        {"modifier of a dear item",
         {Row(RowType::Item, 1, 500000), Row(RowType::PercentOn, BillShop::TenOn)},
         550000,
         0},
        {"modifier without an item", {Row(RowType::PercentOff, BillShop::TenOff, 5)}, 0, 0},
        {"unknown modifier keeps the price agreed", {Item(1), Row(RowType::PercentOff, 77, 20)}, 80, 0},
        {"offered with its discount",
         {WithSecondTotal(Item(3)), Row(RowType::FixedDiscount, 1, 50), Item(1)},
         100,
         250},
        {"percent of a menu with the supplement that its price includes",
         {OfMenu(Row(RowType::ComboMenu, BillShop::Combo, 2100)), OfMenu(Row(RowType::PercentDiscount, 1, 0, 3300)),
          OfMenu(Row(RowType::Item, 1, 600))},
         1809,
         0},
        {"quantity 0", {Item(1), Row(RowType::Item, 2, 200, 0), Row(RowType::Covers, 1, 100, 0)}, 100, 0},
        {"promotions", {Item(3), Row(RowType::Promotion, 4, 120)}, 300, 0},
        {"fixed text", {WithSecondTotal(Item(3)), Row(RowType::FixedText, 4, 120)}, 120, 300},
    };
    for (const auto& c : cases) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, c.Rows);
        Track_Recompute(bill);
        EXPECT_EQ(bill.RunningTotal, c.Total) << c.What;
        EXPECT_EQ(bill.SecondTotal, c.SecondTotal) << c.What;
        // The second pass starts from rows that already hold the results of the first. Not a byte
        // may differ, or repeated calls would let the totals drift.
        const TrackRecord once = bill;
        Track_Recompute(bill);
        EXPECT_EQ(std::memcmp(&once, &bill, sizeof(bill)), 0) << c.What << ": again";
    }
}

TEST(TrackTotals, WhatIsPaidTooMuchGoesBackInMoneyWhenNoSlipMayBeGiven) {
    const BillShop shop;
    TrackRow gift = Row(RowType::Payment, BillShop::Gift, 50);
    TrackRecord bill = Bill({Row(RowType::Payment, BillShop::Voucher, 500), Item(3), gift});
    Track_Recompute(bill);
    // 500 + 50 is paid for 300, which leaves 250 to give back. The gift of 50 is put on hold and
    // counted as excluded.
    EXPECT_EQ(bill.PaidTotal, 550);
    EXPECT_EQ(bill.Change, 250);
    EXPECT_EQ(bill.ExcludedPayments, -50);
    EXPECT_TRUE(Is(bill.Row[0], RowType::Item)) << "payments stand last";
    EXPECT_TRUE(bill.Row[2].OnHold);

    // Once it is cash, the same row must lose its hold, so the flag has to be worked out anew and
    // not kept from the earlier pass.
    bill.Row[2].Item = BillShop::Cash;
    Track_Recompute(bill);
    EXPECT_EQ(bill.Change, 250);
    EXPECT_FALSE(bill.Row[2].OnHold);
}

TEST(TrackTotals, TheLastVoucherLeavesAnExcess) {
    const BillShop shop;
    TrackRow cash = Row(RowType::Payment, BillShop::Cash, 100), voucher = Row(RowType::Payment, BillShop::Voucher, 500);
    cash.Sequence = 1;
    voucher.Sequence = 2;
    TrackRecord bill = Bill({Item(3), cash, voucher});
    Track_Recompute(bill);
    // 100 + 500 paid against 300 leaves 300 over, all of it within the voucher, which comes last
    // by its Sequence.
    EXPECT_EQ(bill.VoucherExcess, 300);
}

TEST(TrackTotals, WhatIsSoldAfterATipTakesItsMoney) {
    const BillShop shop;
    TrackRecord bill = Bill({Item(3), Row(RowType::Payment, BillShop::Cash, 500)});
    Track_Recompute(bill);
    // The change of 200 is kept as a tip. The bill is not reset between the prices: at 450 only
    // 500 - 450 = 50 is left of it, and at 600 nothing, rather than a negative amount.
    bill.VoucherExcess = bill.Change;
    for (const auto& [price, tip] : {std::pair{300, 200}, {450, 50}, {600, 0}}) {
        bill.Row[0].Amount = price;
        Track_Recompute(bill);
        EXPECT_EQ(bill.VoucherExcess, tip);
    }
}

TEST(TrackTotals, DiscountsOnTheWholeBillComeLastAndFollowTheirRecord) {
    const BillShop shop;
    // The amount of 1 entered here does not last: recomputing replaces it with what record 7 gives
    // on 900 + 100, which is 50.
    TrackRow byRecord = Row(RowType::Promotion, BillItem::RecordDiscount, 1, 7);
    TrackRecord bill = Bill({Item(9), byRecord, Row(RowType::Payment, BillShop::Cash, 10), Item(1)});
    Track_Recompute(bill);
    EXPECT_EQ(bill.RunningTotal, 950);
    EXPECT_TRUE(Is(bill.Row[2], RowType::Promotion));
    EXPECT_EQ(bill.Row[2].Amount, 50u);
    EXPECT_TRUE(Is(bill.Row[3], RowType::Payment));
}

TEST(TrackTotals, AnAmountOffEachBillIsNeverMoreThanItCosts) {
    BillShop shop;
    shop.Put<DiscountChargeRecord>(8, "3.00 off", [](DiscountChargeRecord& discount) {
        discount.IsDiscount = discount.IsAmount = 1;
        discount.Value = 300;
    });
    // 300 off a bill of 200 stops at 0, and off 900 it leaves 600.
    for (const auto& [item, total] : {std::pair(uint16_t{2}, 0), {9, 600}}) {
        TrackRecord bill = Bill({Item(item), Row(RowType::Promotion, BillItem::RecordDiscount, 0, 8)});
        Track_Recompute(bill);
        EXPECT_EQ(bill.RunningTotal, total);
    }
}

TEST(TrackTotals, RoundingReachesEveryTotalBesideAPercentageForService) {
    BillShop shop;
    shop.Put<DiscountChargeRecord>(8, "Service", [](DiscountChargeRecord& service) { service.Value = 1000; });
    for (int price = 1800; price < 1900; price++) {
        TrackRecord bill =
            Bill({Row(RowType::Item, 1, price), Row(RowType::Promotion, BillItem::RecordSurcharge, 0, 8)});
        Track_Recompute(bill);
        // Goes down to a multiple of 5, so the difference is 0 to -4. At a price of 1803 the
        // service is 180, the total 1983 and the payable amount 1980. The total has to land
        // exactly there, although a percentage stands on the same bill.
        const int32_t payable = bill.RunningTotal / 5 * 5;
        Track_RoundBy(bill, payable - bill.RunningTotal, {.Discount = Truncation, .Surcharge = 0});
        EXPECT_EQ(bill.RunningTotal, payable) << price;
    }
}

TEST(TrackTotals, ASeatPaysItsOwnRows) {
    const BillShop shop;
    TrackRecord bill = Bill({Item(1), Item(2), Item(3)});
    bill.Row[1].Seat = 2;
    // With the filter on seat 2, only the row of 200 counts, out of 600 on the bill.
    bill.SeatFilter = 2;
    bill.SplitCounter = 1;
    Track_Recompute(bill);
    EXPECT_EQ(bill.RunningTotal, 200);
}
