/*
 * Checks how rows of an open bill move out of its total and back, and how marked rows are voided.
 * The fixture builds a bill of three rows by hand; a test marks rows, calls Track_ChangeTotal or
 * Reg_VoidMarkedRows, and reads the result from the same bill. A change uses up the marks, so rows
 * have to be marked again before the next one. With nothing marked, the change applies to the bill
 * as a whole.
 */
#include "sale/order/SecondTotal.h"

#include "bill/TrackTotals.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "gui/screen/EventRecord.h"
#include "sale/bill/MarkedRows.h"
#include "sale/order/OrderShop.h"

#include <gtest/gtest.h>

namespace {

// The three rows come to 25.90: 2.40 for two coffees, 5.50 and 18.00. Slot 3 is the waiter whose
// number the tests later look for on rows and bill.
class BillOfThree : public testing::Test {
protected:
    BillOfThree() {
        Add(RowType::Item, Coffee, 2, 240);
        Add(RowType::Item, Soup, 1, 550);
        Add(RowType::Item, Steak, 1, 1800);
        Bill.CurrentWaiterSlot = 3;
        Track_Recompute(Bill);
    }
    // Appends a row without touching the totals. The amount is for the whole row, so two coffees
    // are 240 and not 120. Whoever needs RunningTotal right after this has to recompute the bill.
    void Add(RowType type, uint16_t item, uint16_t quantity, uint32_t amount) {
        TrackRow& row = Bill.Row[Bill.RowCount++];
        row.Type = type;
        row.Item = item;
        row.Quantity = quantity;
        row.Amount = amount;
    }
    // Stores waiter 2 with the given rights and makes him the operator. A second call puts the
    // same number again, so a test can change his rights halfway.
    void Operator(auto rights) {
        Shop.Put<WaiterRecord>(2, "Camille", rights);
        Bill.CurrentOperator = 2;
    }

    // Keys is built from Event, Bill and Entry, so it has to stay declared behind them.
    OrderShop Shop;
    TrackRecord Bill{};
    EventRecord Event;
    RegEntry Entry{};
    Sale Keys{Event, Bill, Entry};
};

TEST_F(BillOfThree, RowsAreOfferedAndTakenBack) {
    const int32_t total = Bill.RunningTotal;
    Track_Mark(Bill, 1, true);
    Track_ChangeTotal(Bill, false);
    EXPECT_EQ(Bill.ServiceMode, BillOffer::Rows);
    EXPECT_EQ(Bill.RunningTotal, total - 550);
    EXPECT_EQ(Bill.Row[1].WaiterSlot, 3);
    EXPECT_EQ(Bill.MarkedCount, 0);

    Track_Mark(Bill, 1, true);
    Track_ChangeTotal(Bill, false);
    EXPECT_EQ(Bill.ServiceMode, BillOffer::None);
    EXPECT_EQ(Bill.RunningTotal, total);

    Track_Mark(Bill, 1, true);
    // The first touch gives away the soup, the second the other two rows as well, and the third
    // brings back all three.
    for (int touches = 0; touches < 3; touches++) Track_ChangeTotal(Bill, false); // also the rest, and all of it back
    EXPECT_EQ(Bill.ServiceMode, BillOffer::None);
    EXPECT_EQ(Bill.Row[0].WaiterSlot, 0) << "who gave it away hasn't sold it";
}

TEST_F(BillOfThree, ADishThatWasFreeAloneIsFreeWithItsMenuAndPaidWithIt) {
    constexpr int menu = 3, dish = 4;
    const int32_t others = Bill.RunningTotal;
    Add(RowType::ComboMenu, Family, 1, 3400);
    Add(RowType::Item, Steak, 1, 400);
    // The shared LinkGroup is what ties the dish to its menu.
    Bill.Row[menu].LinkGroup = Bill.Row[dish].LinkGroup = 1;
    Track_Mark(Bill, dish, true);
    Track_ChangeTotal(Bill, false);
    EXPECT_EQ(Bill.RunningTotal, others + 3400);
    for (const int32_t total : {others, others + 3800}) {
        for (const int row : {menu, dish}) Track_Mark(Bill, row, true);
        Track_ChangeTotal(Bill, false);
        EXPECT_EQ(Bill.RunningTotal, total);
    }
}

TEST_F(BillOfThree, TheWholeBillChangesSides) {
    const int32_t total = Bill.RunningTotal;
    Track_ChangeTotal(Bill, false);
    EXPECT_EQ(Bill.ServiceMode, BillOffer::Whole);
    EXPECT_EQ(Bill.SecondTotalSlot, 3);
    Track_ChangeTotal(Bill, false);
    EXPECT_EQ(Bill.ServiceMode, BillOffer::None);
    EXPECT_EQ(Bill.RunningTotal, total);
    // The second argument chooses the offer: true gives Self where false gave Whole.
    Track_ChangeTotal(Bill, true);
    EXPECT_EQ(Bill.ServiceMode, BillOffer::Self);
}

TEST_F(BillOfThree, StoredRowsAreTakenBackOnlyWithTheRight) {
    // Rows 0 and 1 now count as stored, while row 2 is new and can be voided without any right.
    Bill.SavedRowCount = 2;
    Operator([](WaiterRecord&) {});
    Track_Mark(Bill, 0, true);
    EXPECT_EQ(Reg_VoidMarkedRows(Keys), RowChange::NotAllowed);
    Track_Mark(Bill, 2, true); // not stored yet
    EXPECT_EQ(Reg_VoidMarkedRows(Keys), RowChange::Done);
    EXPECT_EQ(Bill.RowCount, 2);

    Operator([](WaiterRecord& waiter) { waiter.VoidRefund = 1; });
    Track_Mark(Bill, 0, true);
    EXPECT_EQ(Reg_VoidMarkedRows(Keys), RowChange::Done);
    EXPECT_EQ(Bill.RowCount, 1);
    // Coffee and steak are gone, so the soup's 5.50 is left. The void brings the total up to date
    // itself.
    EXPECT_EQ(Bill.RunningTotal, 550);
    EXPECT_EQ(Bill.MarkedCount, 0);
}

} // namespace
