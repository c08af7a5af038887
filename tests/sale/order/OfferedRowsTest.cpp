/*
 * Offers rows of a bill for free with Row_OfferQuantity and checks how amounts, extras and marks
 * follow. The fixture writes three rows straight into the bill: three coffees, an extra that
 * belongs to them, and a soup. A test marks a row where needed, passes a quantity and a reason,
 * and reads the rows back. The fixture sets no running total, so the one checked comes from that
 * call.
 */
#include "sale/order/OfferedRows.h"

#include "bill/TimedItems.h"
#include "bill/stock/StockControl.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "sale/order/OrderShop.h"

#include <gtest/gtest.h>

namespace {

class OfferedRows : public testing::Test {
protected:
    OfferedRows() {
        Add(RowType::Item, Coffee, 3, 1350);
        Add(RowType::ItemSurcharge, Extra, 1, 150);
        Add(RowType::Item, Soup, 1, 550);
    }
    TrackRow& Add(RowType type, uint16_t item, uint16_t quantity, uint32_t amount) {
        TrackRow& row = Bill.Row[Bill.RowCount++];
        row.Type = type;
        row.Item = item;
        row.Quantity = quantity;
        row.Amount = amount;
        return row;
    }
    void Mark(int row) {
        Bill.Row[row].Marked = 1;
        Bill.MarkedCount = 1;
    }

    OrderShop Shop;
    TrackRecord Bill{};
};

} // namespace

TEST_F(OfferedRows, OneOfThreeIsFreeAndTheOthersAreSold) {
    for (const bool sent : {false, true}) {
        // Taken before the row is changed, so the second pass starts from the fixture's rows
        // again.
        const TrackRecord before = Bill;
        Bill.Row[0].Sent = sent;
        Bill.Row[0].PrinterMask = 6;
        Bill.Row[0].CreditMode = sent ? Dispensed::Credited : Dispensed::Never;
        Bill.Row[0].OnPreBill = Bill.Row[0].NewPieces = 1;
        Bill.Row[1].OnScale = Bill.Row[1].Weighed = 1;
        Bill.Row[1].Measure = 600;
        Mark(0);
        ASSERT_TRUE(Row_OfferQuantity(Bill, 1, 2));
        ASSERT_EQ(Bill.RowCount, 4);
        EXPECT_EQ(Bill.Row[0].Quantity, 1);
        EXPECT_EQ(Bill.Row[0].Amount, 0u);
        // One coffee is 1350 / 3 = 450 and its part of the extra 150 / 3 = 50. That part gets no
        // row of its own, so the split adds just one row.
        EXPECT_EQ(Bill.Row[0].OfferedAmount, 450 + 50);
        EXPECT_EQ(Bill.Row[0].OfferReason, 2);
        EXPECT_EQ(Bill.Row[1].Quantity, 2);
        EXPECT_EQ(Bill.Row[1].Amount, 900u);
        EXPECT_EQ(Bill.Row[1].Sent, sent) << "nobody makes them again";
        EXPECT_EQ(Bill.Row[1].PrinterMask, 6u);
        EXPECT_EQ(Bill.Row[0].NewPieces + Bill.Row[1].NewPieces, 1) << "the guest has read two";
        EXPECT_NE(Bill.Row[1].CreditMode, Dispensed::Due);
        EXPECT_EQ(Bill.Row[2].Amount, 100u); // the extra of the two
        // Two thirds of 600; adding 0 hands the macro a value instead of the field.
        EXPECT_EQ(Bill.Row[2].Measure + 0, 400);
        EXPECT_EQ(Bill.RunningTotal, 900 + 100 + 550);
        EXPECT_EQ(Bill.MarkedCount, 0);
        Bill = before;
    }
}

TEST_F(OfferedRows, AWholeRowTakesItsExtrasAndItsDiscountAlong) {
    TrackRow discount = Bill.Row[1];
    discount.Type = RowType::FixedDiscount;
    InsertRows(Bill, 2, {&discount, 1});
    Mark(0);
    EXPECT_TRUE(Row_OfferQuantity(Bill, 3, 1));
    EXPECT_EQ(Bill.RowCount, 4);
    // The discount's 150 is not taken off what is offered. The row is offered whole, so it is not
    // split and the count stays at 4.
    EXPECT_EQ(Bill.Row[0].OfferedAmount, 1350 + 150);
    EXPECT_EQ(Bill.RunningTotal, 550);
    EXPECT_TRUE(Bill.Changed) << "else the table could be divided as it was stored";
    EXPECT_FALSE(Row_OfferQuantity(Bill, 0, 1)); // nothing is marked any more
}

TEST_F(OfferedRows, TheOnlyRowNeedsNoMark) {
    CutRows(Bill, 1);
    // A quantity of 0 offers all three coffees, so nothing is left to pay.
    EXPECT_TRUE(Row_OfferQuantity(Bill, 0, 1));
    EXPECT_EQ(Bill.RunningTotal, 0);
}

TEST_F(OfferedRows, AGameThatStillRunsIsWorthWhatItHasCostSoFar) {
    CutRows(Bill, 1);
    Shop.Put<PluRecord>(Coffee, "Billiards", [](PluRecord& item) { item.TimerMode = 2, item.Prices[0] = 10; });
    Track_StartTimer(Bill.Row[0]);
    EXPECT_TRUE(Row_OfferQuantity(Bill, 0, 1));
    // The timer has only just started, and the 1350 written by the fixture does not count.
    EXPECT_EQ(Bill.Row[0].OfferedAmount, 15 * 10) << "a quarter of an hour";
    EXPECT_EQ(Bill.RunningTotal, 0);
}

TEST_F(OfferedRows, TheLastBottleOfTheCellarMayBeCorked) {
    Shop.Put<PluRecord>(Soup, "Rioja", [](PluRecord& item) { item.Stock = item.StockLock = 1; });
    Stock().Load(Path(Shop.DataFolder) + "\\Stock.bin");
    Stock().SetEntry({Soup, 1, 0});
    Bill.Row[2].StockTracked = 1;
    // Books the bill's bottle, the only one in stock. Offering it takes no second one, so it must
    // not be refused, whether sent or not.
    Stock().ApplyTrack(Bill, true);
    for (const bool sent : {false, true}) {
        TrackRecord corked = Bill;
        corked.Row[2].Sent = sent;
        corked.Row[2].Marked = corked.MarkedCount = 1;
        EXPECT_TRUE(Row_OfferQuantity(corked, 1, 3));
    }
}
