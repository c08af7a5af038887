/*
 * Puts what a till has changed on a bill onto the bill as it is stored by now. Bill_PutOnto gets
 * the till's bill, the state the till knew, the stored one, and, if there is one, the state that
 * was sent; the result replaces the till's bill. Rows with Saved set are old to the till and give
 * way to the stored ones, while the rest counts as new. Most tests therefore set Saved by hand,
 * call it once, and look at the joined rows, totals or guests.
 */
#include "bill/NewOnBill.h"

#include "bill/Bills.h"
#include "data/bill/Courses.h"
#include "data/bill/RowUpkeep.h"

#include <gtest/gtest.h>

// The order with its customer has arrived, but its till hasn't heard of it, and has chosen another one since.
TEST(NewOnBill, TheCustomerWhoWasChosenLastStays) {
    const BillShop shop;
    constexpr uint16_t nobody = 0, first = 5, second = 7, elsewhere = 9;
    // The till's choice holds if the stored customer is still the one that was sent: 5, 5 and then
    // 7 gives 7, and choosing nobody counts too. If the stored one differs from what was sent, as
    // 9 does from 5, somebody else has chosen it and it stays.
    struct {
        uint16_t Sent, There, Now, Stays;
    } const cases[] = {{first, first, second, second},
                       {first, first, nobody, nobody},
                       {first, elsewhere, second, elsewhere},
                       {nobody, elsewhere, nobody, elsewhere}};
    for (const auto& one : cases) {
        const TrackRecord known = Bill({Item(1)});
        // The copies are made before the customers are set, so the three bills differ in nothing
        // but the customer.
        TrackRecord sent = Bill({Item(1), Item(2)}), there = sent, bill = sent;
        sent.Customer = one.Sent;
        there.Customer = one.There;
        bill.Customer = one.Now;
        EXPECT_TRUE(Bill_PutOnto(bill, known, there, &sent));
        EXPECT_EQ(+bill.Customer, one.Stays);
    }
}

TEST(NewOnBill, WhatAWaiterSellsNextIsHisThoughAColleagueHasServedThemMeanwhile) {
    const BillShop shop;
    const TrackRecord known = Bill({Item(1)});
    TrackRecord there = Bill({Item(1), Item(2)}), bill = known;
    there.WaiterSlots[1] = 2;
    bill.CurrentOperator = 3;
    // Works on the till's copy, which knows nothing of the colleague who has slot 1 in the stored
    // bill.
    Track_SetWaiterSlot(bill);
    EXPECT_TRUE(Bill_PutOnto(bill, known, there, nullptr));
    // Looks through CurrentWaiterSlot, because the slot chosen before may have gone to waiter 2 in
    // the meantime and the join may have to pick another.
    EXPECT_EQ(+bill.WaiterSlots[bill.CurrentWaiterSlot], 3);
}

// Whose receipt failed: the money is still his, but others have it on the bill.
TEST(NewOnBill, MoneyThatIsStoredIsNotPaidTwice) {
    const BillShop shop;
    TrackRow money = Row(RowType::Payment, BillShop::Cash, 50);
    // The same payment is in known, there and bill under one Sequence. It isn't marked Saved in
    // bill, so by that mark alone it would be added again and give 50 + 50 = 100.
    money.Sequence = 1;
    const TrackRecord known = Bill({Item(1), money}), there = Bill({Item(1), Item(2), money});
    TrackRecord bill = known;
    bill.Row[0].Saved = 1;
    EXPECT_TRUE(Bill_PutOnto(bill, known, there, nullptr));
    EXPECT_EQ(bill.PaidTotal, 50);
}

// 0: nobody has counted them.
TEST(NewOnBill, GuestsAreCountedOnceThoughOthersHaveServedThemMeanwhile) {
    const BillShop shop;
    constexpr uint32_t charge = 25;
    const auto table = [](uint16_t guests) {
        TrackRecord bill = Bill({Item(1)});
        TrackRow covers = Row(RowType::Covers, 0, charge * guests);
        covers.Quantity = guests;
        // A table without a count has no row for it at all, rather than one with quantity 0.
        // Otherwise the row stands first, which the loop below relies on.
        if (guests) InsertRows(bill, 0, {&covers, 1});
        for (TrackRow& row : Rows(bill)) row.Saved = 1;
        Track_Recompute(bill);
        return bill;
    };
    // A change made here holds if the stored count is still the known one: 2, 3, 2 gives 3. If the
    // stored count has changed too, it wins: 2, 3, 4 gives 4. Two tills that both counted 3 give
    // 3, not 6.
    struct {
        uint16_t Known, Here, There, Stay;
    } const cases[] = {{2, 3, 2, 3}, {3, 2, 3, 2}, {2, 2, 3, 3}, {2, 3, 4, 4}, {0, 3, 0, 3}, {0, 3, 3, 3}};
    for (const auto& one : cases) {
        const TrackRecord known = table(one.Known);
        TrackRecord bill = table(one.Here);
        // Nobody had counted when the till read the bill, so its row of guests, the first one, is
        // new.
        if (one.Known == 0) bill.Row[0].Saved = 0;
        EXPECT_TRUE(Bill_PutOnto(bill, known, table(one.There), nullptr));
        EXPECT_EQ(+bill.Covers, one.Stay);
        // The charge must follow the count: 3 guests make 100 + 3 x 25 = 175.
        EXPECT_EQ(+bill.RunningTotal, 100 + one.Stay * charge);
    }
}

TEST(NewOnBill, WhatIsAddedToALineStaysWithItThoughOthersHaveOrderedMore) {
    const BillShop shop;
    // 5000 is 50 percent: it takes 50 from a line of 100, and 150 once the stored line has grown
    // to 3 pieces for 300.
    TrackRow half = Row(RowType::PercentDiscount, 0, 0, 5000), earned = Row(RowType::Promotion, 1);
    earned.Promo = PromoKind::Replaced;
    earned.AmountBefore = 200;
    const TrackRow sauce = Row(RowType::Addition, 0, 30);
    // What was added follows its line into the stored bill and is worked out for the pieces there.
    // If the line is gone, as in the fourth case, its discount goes too, and the earned promotion
    // of the last case is not carried over.
    struct {
        TrackRecord There, Here;
        const char* Joined;
    } cases[] = {
        {Bill({Item(1), Item(9)}), Bill({Item(1), half}), "1 x #1 100, -50, 1 x #9 900"},
        {Bill({Item(1), Item(2), Item(9)}), Bill({Item(1), sauce, Item(2), half}),
         "1 x #1 100, +30, 1 x #2 200, -100, 1 x #9 900"},
        {Bill({Item(1, 3), Item(9)}), Bill({Item(1), half}), "3 x #1 300, -150, 1 x #9 900"},
        {Bill({Item(9)}), Bill({Item(1), half}), "1 x #9 900"},
        {Bill({Item(1), Item(9)}), Bill({Item(1), earned}), "1 x #1 100, 1 x #9 900"},
    };
    for (auto& [there, bill, joined] : cases) {
        // The items are old, what hangs on them is new: that is what has to be carried over.
        for (TrackRow& row : Rows(bill)) row.Saved = Is(row, RowType::Item);
        // Both bills hold the same 50. The join must keep it at 50 and not add them up to 100.
        bill.PreBillSavings = there.PreBillSavings = 50;
        EXPECT_TRUE(Bill_PutOnto(bill, Bill({Item(1)}), there, nullptr));
        EXPECT_EQ(Listed(bill), joined);
        EXPECT_EQ(+bill.PreBillSavings, 50u);
    }
    TrackRecord bill = Bill({Item(1), half, Item(2)});
    bill.Row[0].Saved = 1;
    // Without a stored bill the saved line and its discount disappear, and the new item 2 remains.
    EXPECT_TRUE(Bill_PutOnto(bill, Bill({Item(1)}), std::nullopt, nullptr));
    EXPECT_EQ(Listed(bill), "1 x #2 200") << "the line was paid meanwhile";
}

TEST(NewOnBill, APriceThatWasRaisedHoldsForAsManyAsThereAreByNow) {
    const BillShop shop;
    for (const uint16_t pieces : {1, 2, 3}) {
        const TrackRecord known = Bill({Item(1, 2), Item(9)});
        TrackRecord bill = known;
        for (TrackRow& row : Rows(bill)) row.Saved = 1;
        // Two pieces cost 200 in known and 300 here, so the price was raised to 150 each. With 1,
        // 2 or 3 pieces stored, the total is 1050, 1200 or 1350, item 9 included.
        bill.Row[0].Amount = 300;
        EXPECT_TRUE(Bill_PutOnto(bill, known, Bill({Item(1, pieces), Item(9)}), nullptr));
        EXPECT_EQ(+bill.RunningTotal, 150 * pieces + 900);
    }
}

// Its till hasn't heard of that, and the waiter has gone on.
TEST(NewOnBill, WhatHasArrivedIsNotOrderedAgainWithWhatCameSince) {
    const BillShop shop;
    const TrackRow half = Row(RowType::PercentDiscount, 0, 0, 5000);
    // The second argument becomes RoundQuantity, the quantity from before the change, so that a
    // saved line can also have grown.
    const auto saved = [](TrackRow row, uint16_t before = 0) {
        row.Saved = 1;
        row.RoundQuantity = before;
        return row;
    };
    const auto ofMenu = [](TrackRow row) {
        row.LinkGroup = 1;
        return row;
    };
    const TrackRow menu = ofMenu(Row(RowType::ComboMenu, BillShop::Combo, 250)), first = ofMenu(Item(1)),
                   second = ofMenu(Item(2));
    // What was sent is subtracted from what the till has now. One piece of item 2 sent and three
    // here leaves "2 x #2 400" to add. If the sent pieces have since gone into a menu, the menu is
    // given up and just its other dish is added, unless a single piece outside the menu accounts
    // for what was sent, as in the last case.
    struct {
        TrackRecord Sent, There, Here;
        const char* Joined;
    } cases[] = {
        {Bill({saved(Item(1)), Item(2)}), Bill({Item(1), Item(2), Item(9)}), Bill({saved(Item(1)), Item(2), half}),
         "1 x #1 100, 1 x #2 200, -100, 1 x #9 900"},
        {Bill({saved(Item(1)), Item(2)}), Bill({Item(1), Item(2), Item(9)}), Bill({saved(Item(1)), Item(2, 3)}),
         "1 x #1 100, 1 x #2 200, 1 x #9 900, 2 x #2 400"},
        {Bill({saved(Item(1, 2), 1)}), Bill({Item(1, 2), Item(9)}), Bill({saved(Item(1, 4), 1), Item(1)}),
         "2 x #1 200, 1 x #9 900, 2 x #1 200, 1 x #1 100"},
        {Bill({Item(1)}), Bill({Item(1), Item(9)}), Bill({menu, first, second}), "1 x #1 100, 1 x #9 900, 1 x #2 200"},
        {Bill({Item(1, 2)}), Bill({Item(1, 2), Item(9)}), Bill({menu, first, second, Item(1)}),
         "2 x #1 200, 1 x #9 900, 1 x #2 200"},
        {Bill({Item(1)}), Bill({Item(1), Item(9)}), Bill({menu, first, second, Item(1)}),
         "1 x #1 100, 1 x #9 900, 1 x #21 250, 1 x #1 100, 1 x #2 200"},
    };
    for (auto& [sent, there, bill, joined] : cases) {
        // The known bill has a single item 1 in each case; it is the sent state that shows what
        // else has arrived.
        EXPECT_TRUE(Bill_PutOnto(bill, Bill({Item(1)}), there, &sent));
        EXPECT_EQ(Listed(bill), joined);
    }
}

TEST(NewOnBill, ADishWaitsNoLongerOnceOthersHaveCalledItsCourse) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.AutoLevelCourse = 1; });
    // The copy for the called course is made before OnHold is set, so it isn't on hold, while
    // waits and dish are.
    TrackRow waits = CourseRow(1), called = waits, dish = InCourse(1, Item(2));
    waits.OnHold = dish.OnHold = 1;
    called.Amount = CourseCalled;
    for (const TrackRow& head : {waits, called}) {
        TrackRecord bill = Bill({waits, InCourse(1, Item(1)), dish});
        // The head of the course and its first dish are old; the dish on hold in row 2 is new and
        // has to adopt the state of the stored head.
        for (TrackRow& row : Rows(bill).first(2)) row.Saved = 1;
        EXPECT_TRUE(
            Bill_PutOnto(bill, Bill({waits, InCourse(1, Item(1))}), Bill({head, InCourse(1, Item(1))}), nullptr));
        ASSERT_EQ(bill.RowCount, 3);
        EXPECT_EQ(bill.Row[2].OnHold, head.OnHold);
    }
}
