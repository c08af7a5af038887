/*
 * Checks how the rows of a bill are drawn together into one row for each item group, for ordinary
 * printing and for fiscal printers, and how additions are first folded into their items. Each test
 * writes a bill, recomputes it where amounts or totals are needed, consolidates it in place and
 * compares the listing. In the listings the number behind # is then a group rather than an item.
 * Amounts must survive the joining, and rows of different VAT codes must stay apart.
 */
#include "bill/ConsolidateByGroup.h"

#include "bill/Bills.h"
#include "bill/ConsolidateByItem.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"

#include <gtest/gtest.h>

namespace {
// Shared by the tests below: 0.10 off, a subtotal, and 50.00 paid in cash.
const TrackRow Off = Row(RowType::FixedDiscount, 1, 10);
const TrackRow Subtotal = Row(RowType::Subtotal, 0);
const TrackRow Paid = Row(RowType::Payment, BillShop::Cash, 5000);
} // namespace

// The item becomes 1000 + 50 - 20 = 1030, although a discount stands between it and its additions.
// That discount keeps its own row. The first addition has no item before it and drops out, as do
// the text and the course.
TEST(ConsolidateByGroup, AdditionsGoIntoTheirItem) {
    TrackRecord bill =
        Bill({Row(RowType::Addition, 1, 7), Row(RowType::Item, 1, 1000), Off, Row(RowType::Addition, 1, 50),
              Row(RowType::Deduction, 1, 20), Row(RowType::Info, 0), Row(RowType::Course, 2)});
    Track_CompactRows(bill);
    EXPECT_EQ(Listed(bill), "1 x #1 1030, -10");
}

// Half of 1000 is 500, and the surcharge behind it adds 300. Once folded, the item reads 1300;
// half of that would be 650, so the discount has to keep the 500 it had and the total stays 800.
TEST(ConsolidateByGroup, APercentageStaysThatOfThePriceAlone) {
    const BillShop shop;
    TrackRecord bill = Bill({Row(RowType::Item, 1, 1000), Row(RowType::PercentDiscount, 1, 0, 5000),
                             Row(RowType::ItemSurcharge, BillShop::TenOn, 300)});
    Track_Recompute(bill);
    Track_CompactRows(bill);
    Track_ConsolidateByItem(bill, false, false);
    EXPECT_EQ(Listed(bill), "1 x #1 1300, -500");
    EXPECT_EQ(bill.RunningTotal, 800);
}

// Before the subtotal, item 1 gives 100 + 200 less the 10 off: 3 x #9 290. The menu and its part
// become one piece of 900 + 200 = 1100 in the menu's group, not in the part's. The second subtotal
// goes, the payment moves up behind the discounts, and a department keeps its own number 300.
TEST(ConsolidateByGroup, OneRowForEachGroupUpToASubtotal) {
    const BillShop shop; // item n is in group 10 - n
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 900), part = Item(2);
    menu.LinkGroup = part.LinkGroup = 200;
    // Item 2 would bring VAT code 1. With the menu's code 0 the two can share a row.
    part.VatCode = 0;
    TrackRecord bill = Bill({Item(1), Item(3), Item(1, 2), Off, Subtotal, Row(RowType::PercentDiscount, 1, 60, 1000),
                             Off, menu, part, Subtotal, Item(4), Row(RowType::Department, 300, 50), Paid});
    Track_ConsolidateByGroup(bill);
    EXPECT_EQ(Listed(bill),
              "3 x #9 290, 1 x #7 300, subtotal, -60, -10, paid 5000, 1 x #9 1100, 1 x #6 400, 1 x #300 50");
}

// Wine in a menu, or on the page of the coffees: the row must name the tax that is paid for it.
TEST(ConsolidateByGroup, WhatIsTaxedInAnotherWayHasARowOfItsOwn) {
    const BillShop shop;
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 900), wine = Item(2), taxed = Item(1);
    menu.LinkGroup = wine.LinkGroup = 1;
    taxed.VatCode = 3;
    // Both ways of consolidating must keep the sums by VAT code: 100 + 900 + 100 = 1100 for code
    // 0, the wine's 200 for code 1, and 100 for the item moved to code 3.
    for (const auto consolidate : {Track_ConsolidateByGroup, Track_ConsolidateByGroupFiscal}) {
        TrackRecord bill = Bill({Item(1), menu, wine, taxed, Item(1)});
        Track_Recompute(bill);
        // Marks the bill as paid in full without a payment row, which would otherwise turn up
        // among the amounts added below.
        bill.PaidTotal = bill.RunningTotal;
        consolidate(bill);
        std::map<int, int> amounts;
        for (const TrackRow& row : Rows(bill)) amounts[row.VatCode] += static_cast<int>(row.Amount);
        EXPECT_EQ(amounts, (std::map<int, int>{{0, 1100}, {1, 200}, {3, 100}})) << Listed(bill);
    }
}

TEST(ConsolidateByGroup, FiscalPrintersGetWholePricesThatAddUpToWhatIsDue) {
    BillShop shop;
    const struct {
        std::vector<TrackRow> Rows;
        const char* Printed;
    } cases[] = {
        {{Item(1, 3), Paid}, "3 x #9 300, paid 5000"},
        {{Row(RowType::Item, 1, 100), Row(RowType::Item, 1, 151), Paid}, "1 x #9 100, 1 x #9 151, paid 5000"},
        {{Row(RowType::Item, 1, 1000, 3), Paid}, "3 x #9 999, subtotal, +1, paid 5000"},
        {{Item(1), Row(RowType::Department, 300, 50), Paid}, "1 x #9 100, 1 x #300 50, paid 5000"},
        {{Item(1), Subtotal, Off, Item(3), Paid}, "1 x #9 100, subtotal, -10, 1 x #7 300, paid 5000"},
        {{Item(1, 3), Row(RowType::Payment, BillShop::Voucher, 5000)}, "3 x #9 300, paid 5000"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, c.Rows);
        Track_Recompute(bill);
        Track_ConsolidateByGroupFiscal(bill);
        EXPECT_EQ(Listed(bill), c.Printed);
    }

    // With VAT on top, more is due than the rows add up to. No row may make up for that
    // difference, unlike the +1 above. The VAT totals are stored before the rows are consolidated.
    shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = 1; });
    TrackRecord bill = EmptyBill();
    SetRows(bill, std::vector{Item(1, 3), Paid});
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    Track_ConsolidateByGroupFiscal(bill);
    EXPECT_EQ(Listed(bill), "3 x #9 300, paid 5000") << "its VAT is told apart";
}
