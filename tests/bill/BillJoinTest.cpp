#include "bill/BillJoin.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "sale/bill/RowSelection.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

const TrackRow Covers(uint16_t quantity) { return Row(RowType::Covers, 1, quantity * 100u, quantity); }

TrackRecord Rows(int count) {
    TrackRecord bill = EmptyBill();
    for (int i = 0; i < count; ++i) {
        const TrackRow item = Item(1);
        InsertRows(bill, i, {&item, 1});
    }
    return bill;
}

} // namespace

class BillJoining : public ::testing::Test {
    const BillShop Shop;
};

TEST_F(BillJoining, WhatDoesNotFitIsRefusedAndChangesNothing) {
    const auto with = [](TrackRecord bill, auto change) {
        change(bill);
        return bill;
    };
    const auto texts = [&](int count) {
        return with(Rows(1), [&](TrackRecord& bill) {
            for (; bill.ExtraRecordCount < count; bill.ExtraRecordCount = bill.ExtraRecordCount + 1) {
                const TrackRow info = Row(RowType::Info, bill.ExtraRecordCount);
                InsertRows(bill, bill.RowCount, {&info, 1});
            }
        });
    };
    const auto events = [&](int count) { return with(Rows(1), [&](TrackRecord& bill) { bill.EventCount = count; }); };
    const auto waiters = [&](int first, int count) {
        return with(Rows(1), [&](TrackRecord& bill) {
            for (int slot = 0; slot < count; ++slot) bill.WaiterSlots[slot] = first + slot;
        });
    };
    const auto menus = [&](int group) {
        return with(Rows(1), [&](TrackRecord& bill) { bill.Row[0].LinkGroup = group; });
    };
    const auto invited = [&](int guests) {
        return with(Bill({Covers(guests), Item(1)}), [](TrackRecord& bill) { bill.Row[0].SecondTotal = 1; });
    };
    const struct {
        const char* What;
        TrackRecord Target, Source;
        bool Joined;
    } cases[] = {
        {"200 rows", Rows(150), Rows(50), true},
        {"201 rows", Rows(150), Rows(51), false},
        {"ten texts", texts(5), texts(5), true},
        {"eleven texts", texts(6), texts(5), false},
        {"25 events", events(20), events(5), true},
        {"26 events", events(20), events(6), false},
        {"99 covers", Bill({Covers(60)}), Bill({Covers(39)}), true},
        {"covers that were given away", invited(2), Bill({Covers(3), Item(1)}), true},
        {"and those of who comes", Bill({Covers(3), Item(1)}), invited(2), true},
        {"100 covers", Bill({Covers(60)}), Bill({Covers(40)}), false},
        {"seven waiters", waiters(1, 4), waiters(5, 3), true},
        {"eight waiters", waiters(1, 4), waiters(5, 4), false},
        {"too many menus", menus(200), menus(60), false},
        {"being paid in parts", with(Rows(1), [](TrackRecord& bill) { bill.PaysByParts = 1; }), Rows(1), false},
        {"paid", Rows(1), Bill({Item(1), Row(RowType::Payment, BillShop::Cash, 10)}), false},
    };
    for (const auto& c : cases) {
        TrackRecord target = c.Target, source = c.Source;
        Track_Recompute(target);
        Track_Recompute(source);
        const TrackRecord before = target;
        const int32_t total = target.RunningTotal + source.RunningTotal;
        EXPECT_EQ(Track_Merge(target, source), c.Joined) << c.What;
        if (c.Joined)
            EXPECT_EQ(target.RunningTotal, total) << c.What;
        else
            EXPECT_EQ(std::memcmp(&target, &before, sizeof(target)), 0) << c.What;
    }
}

TEST_F(BillJoining, EverythingOfBothBillsIsThereAfterwards) {
    TrackRow info = Row(RowType::Info, 0), part = Item(1);
    part.LinkGroup = 1;
    part.WaiterSlot = 1;
    TrackRecord target = Bill({Covers(2), part, info}), source = Bill({Covers(3), info, part});
    strcpy(target.Texts[0].Text, "no salt");
    strcpy(source.Texts[0].Text, "well done");
    for (TrackRecord* bill : {&target, &source}) {
        bill->ExtraRecordCount = bill->VoidCount = bill->EventCount = 1;
        bill->WaiterSlots[1] = 7;
        bill->VoidAmounts[1] = 100;
        bill->Voids[0].Item = bill == &target ? 1 : 2;
        Track_Recompute(*bill);
    }
    source.Events[0].Type = static_cast<uint32_t>(RowType::Info); // the kitchen must still take it back
    std::swap(source.WaiterSlots[0], source.WaiterSlots[1]);      // the same waiters, in other places
    source.PromotionCard = 12;

    ASSERT_TRUE(Track_Merge(target, source));
    EXPECT_EQ(Listed(target), "5 x #1 500, 1 x #1 100, 1 x #0 0, 1 x #1 0, 1 x #1 100");
    EXPECT_STREQ(target.Texts[target.Row[3].Item].Text, "well done");
    EXPECT_STREQ(target.Texts[target.Events[1].Item].Text, "well done");
    EXPECT_EQ(target.Row[4].LinkGroup, 2);
    EXPECT_EQ(target.NextLinkGroup, 3);
    EXPECT_EQ(target.Row[1].WaiterSlot, 1);
    EXPECT_EQ(target.Row[4].WaiterSlot, 0);
    EXPECT_EQ(target.VoidAmounts[0], 100);
    EXPECT_EQ(target.VoidAmounts[1], 100);
    EXPECT_EQ(target.Voids[1].Item, 2);
    EXPECT_EQ(target.Covers, 5);
    EXPECT_EQ(target.PromotionCard, 12);
}

TEST_F(BillJoining, NoNoteTellsYetWhereTheGuestsSitNow) {
    for (const uint16_t owner : {uint16_t{0}, HeadOfGroup}) {
        TrackRecord target{}, guests = Bill({Item(1)});
        target.Owner = owner;
        for (TrackRecord* bill : {&target, &guests}) strcpy(bill->ShortSignature, "abcd");
        ASSERT_TRUE(Track_Merge(target, guests));
        EXPECT_STREQ(target.ShortSignature, "") << owner;
    }
}

TEST_F(BillJoining, ADiscountOnOneSubtotalLeavesTheOtherTableAlone) {
    const auto table = [](uint16_t item, RowType type) {
        TrackRecord bill = Bill({Item(item), Row(RowType::Subtotal, 0), Row(type, 1, 0, 1000)}); // 10 %
        Track_Recompute(bill);
        return bill;
    };
    TrackRecord target = table(5, RowType::PercentDiscount);
    ASSERT_TRUE(Track_Merge(target, table(9, RowType::PercentDiscount)));
    EXPECT_EQ(target.RunningTotal, 450 + 810);
    ASSERT_TRUE(Track_Merge(target, table(2, RowType::PercentSurcharge)));
    EXPECT_EQ(target.RunningTotal, 450 + 810 + 220);
}

TEST_F(BillJoining, ARegularKeepsHisPercentageAndTheOthersPayAll) {
    const auto table = [](uint16_t item, uint16_t customer, uint16_t percentage = 500) {
        TrackRow subtotal = Row(RowType::Subtotal, BillItem::First),
                 discount = Row(RowType::Promotion, BillItem::PercentDiscount, 0, percentage);
        subtotal.Extra = discount.Extra = RowMark::Customer;
        TrackRecord bill = Bill({Item(item), subtotal, discount});
        if (!customer) EndRows(bill, 1);
        bill.Customer = customer;
        Track_Recompute(bill);
        return bill;
    };
    const struct {
        uint16_t Target, Source;
        int32_t Total;
    } cases[] = {{12, 0, 380 + 800}, {0, 12, 400 + 760}, {12, 13, 380 + 760}, {12, 12, 380 + 760}};
    for (const auto& c : cases) {
        TrackRecord target = table(4, c.Target);
        ASSERT_TRUE(Track_Merge(target, table(8, c.Source)));
        EXPECT_EQ(target.RunningTotal, c.Total) << c.Target << ", " << c.Source;
        ASSERT_TRUE(Track_Merge(target, table(2, 12))); // his third table
        EXPECT_EQ(target.RunningTotal, c.Total + 190) << c.Target << ", " << c.Source;
    }
    const auto seated = [](TrackRecord bill) {
        const TrackRow covers = Covers(2);
        InsertRows(bill, 0, {&covers, 1});
        Track_Recompute(bill);
        return bill;
    };
    const struct {
        const char* What;
        TrackRecord Target, Source;
        int32_t Total, WithoutFour;
    } takenBack[] = {
        {"others have joined him", table(4, 12), table(8, 0), 380 + 800, 800},
        {"he has joined others", table(8, 0), table(4, 12), 380 + 800, 800},
        {"he has joined another regular", seated(table(8, 13)), seated(table(4, 12)), 190 + 190 + 380 + 760,
         190 + 190 + 760},
        {"guests from the bar have joined him", seated(table(4, 12)), table(8, 0), 190 + 380 + 800, 190 + 800},
    };
    for (const auto& c : takenBack) {
        TrackRecord bill = c.Target;
        ASSERT_TRUE(Track_Merge(bill, c.Source));
        EXPECT_EQ(bill.RunningTotal, c.Total) << c.What;
        DropRow(bill, FindRow(bill, [](const TrackRow& row) { return row.Item == 4; }));
        Track_Recompute(bill);
        EXPECT_EQ(bill.RunningTotal, c.WithoutFour) << c.What;
    }
    TrackRecord other = table(4, 12);
    ASSERT_TRUE(Track_Merge(other, table(8, 13, 1000)));
    EXPECT_EQ(other.RunningTotal, 380 + 720) << "each has his own percentage";
    TrackRecord host = table(4, 12);
    ASSERT_TRUE(Track_Merge(host, seated(table(8, 0))));
    EXPECT_EQ(host.RunningTotal, 380 + 200 + 800) << "who joins him pays all of his cover";
}

TEST_F(BillJoining, AllPayForServiceOnce) {
    constexpr uint16_t service = 20; // 10 %
    CDiscountCursor charge;
    charge.Record.Value = 1000;
    ASSERT_TRUE(charge.Write(service));
    const TrackRow forAll = Row(RowType::Promotion, BillItem::RecordSurcharge, 0, service),
                   points = Row(RowType::Promotion, BillItem::Discount, 200),
                   ofStaff = Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7);
    const struct {
        const char* Who;
        TrackRecord Target, Source;
        int32_t Total;
    } cases[] = {
        {"who used his points", Bill({Item(4), forAll}), Bill({Item(6), forAll, points}), 1100},
        {"who joins friends that have only sat down", Bill({Covers(2)}), Bill({Item(6), forAll}), 880},
        {"who comes from the staff's table", Bill({Item(4)}), Bill({Item(6), ofStaff}), 1000},
    };
    for (const auto& c : cases) {
        TrackRecord target = c.Target, source = c.Source;
        Track_Recompute(source);
        ASSERT_TRUE(Track_Merge(target, source));
        EXPECT_EQ(target.RunningTotal, c.Total) << c.Who;
    }
}

TEST_F(BillJoining, MenusOfBothBillsKeepApart) {
    const auto bill = [](uint16_t dish) {
        TrackRow menu = Row(RowType::Menu, BillShop::Menu, 1500), part = Row(RowType::Item, dish);
        menu.Sequence = part.Sequence = 1;
        return Bill({menu, part});
    };
    for (const auto join : {Track_Merge, Track_MergeSplitPart}) {
        TrackRecord target = bill(1);
        ASSERT_TRUE(join(target, bill(2)));
        Track_MarkRow(target, 0, false, MarkUnit::Line);
        EXPECT_EQ(target.MarkedCount, 2);
        EXPECT_FALSE(target.Row[2].Marked);
    }
}

TEST_F(BillJoining, ACourseThatOneTableHasIsStillCalledForTheOther) {
    const auto table = [](bool isCalled) {
        TrackRow head = Row(RowType::Course, 1), dish = Item(1);
        head.Course = dish.Course = 1;
        head.OnHold = dish.OnHold = !isCalled;
        dish.Sent = isCalled;
        if (isCalled) head.Amount = CourseCalled;
        return Bill({head, dish});
    };
    for (const bool isFirstCalled : {false, true}) {
        TrackRecord target = table(isFirstCalled);
        ASSERT_TRUE(Track_Merge(target, table(!isFirstCalled)));
        ASSERT_EQ(target.RowCount, 3);
        EXPECT_TRUE(target.Row[0].OnHold && target.Row[0].Amount != CourseCalled) << isFirstCalled;
    }
}

// Three coffees for 3.00 and a bottle can't be halved: both guests have them, at half the price.
TEST_F(BillJoining, PartsOfASplitBillAddUpAgain) {
    const auto part = [](uint32_t coffees, uint32_t wine, uint32_t discount) {
        TrackRow coffee = Row(RowType::Item, 1, coffees, 3), bottle = Row(RowType::Item, 2, wine, 1);
        TrackRow off = Row(RowType::FixedDiscount, 1, discount), tea = Row(RowType::Item, 3, 200, 2);
        coffee.ExtraSelection = 1;
        bottle.ExtraSelection = 2;
        off.ExtraSelection = 3;
        TrackRecord bill = Bill({coffee, bottle, off, tea});
        Track_Recompute(bill);
        return bill;
    };
    TrackRecord target = part(150, 500, 33);
    ASSERT_TRUE(Track_MergeSplitPart(target, part(151, 500, 34)));
    EXPECT_EQ(Listed(target), "6 x #1 301, 2 x #2 1000, -67, 4 x #3 400");
}
