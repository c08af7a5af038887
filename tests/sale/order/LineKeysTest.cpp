/*
 * Presses the register's line keys for groups, modifiers, instructions, covers, texts and the menu
 * of the day, and adds charges to a whole bill. Input goes through Event.KeyId and the fields of
 * Entry; the outcome is read from the rows and totals of Bill. A refusal shows up in one of two
 * ways, as a code in Event.RefusalCode or as a message number that the fixture collects in Said.
 */
#include "sale/order/LineKeys.h"

#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/records/Menus.h"
#include "data/records/TrackSetups.h"
#include "gui/screen/Ask.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "sale/order/OrderShop.h"
#include "sale/pay/Adjustments.h"

#include <gtest/gtest.h>

namespace {

class LineKeys : public testing::Test {
protected:
    LineKeys() {
        AnswerMessage = [this](const Msg& message, const Stringx&) {
            Said.push_back(message.Number);
            return true;
        };
        // Track_New is not called here, so the quantity and the row type of the entry are set by
        // hand.
        Entry.Quantity = 1;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
    }
    ~LineKeys() override { AnswerMessage = nullptr, TypeAnswer = nullptr; }

    void Sell(uint16_t item) {
        Entry.Record = item;
        ASSERT_EQ(Order_AddLineChecked(Keys, LineKind::Item), LineResult::Done);
    }
    void AskForSubtotal() { ASSERT_EQ(Order_AddLineChecked(Keys, LineKind::Subtotal), LineResult::Done); }

    OrderShop Shop;
    TrackRecord Bill{};
    RegEntry Entry{};
    EventRecord Event;
    Sale Keys{Event, Bill, Entry};
    std::vector<int> Said;
};

using Numbers = std::vector<int>;

} // namespace

TEST_F(LineKeys, AGroupNeedsAPriceAndSellsItByThePiece) {
    Event.KeyId = Food;
    EXPECT_FALSE(Reg_GroupKey(Keys));
    EXPECT_EQ(Event.RefusalCode, 11);
    EXPECT_EQ(Bill.RowCount, 0);

    Entry.Price = 250;
    Entry.Quantity = 3;
    EXPECT_TRUE(Reg_GroupKey(Keys));
    EXPECT_EQ(Bill.RunningTotal, 750);
    // The refusal without a price came as a code, not as a message.
    EXPECT_EQ(Said, Numbers());
}

TEST_F(LineKeys, WhatIsRefusedIsSaid) {
    const auto group = [&](uint16_t number, uint32_t price) {
        Event.KeyId = number;
        Entry.Price = price;
        Reg_GroupKey(Keys);
    };
    const auto modifier = [&](uint16_t number) {
        Event.KeyId = number;
        Reg_ModifierKey(Keys, false);
    };
    const auto instruction = [&] {
        Event.KeyId = 1;
        Reg_CookingInstructionKey(Keys);
    };
    struct Case {
        const char* Name;
        std::function<void()> Press;
        Numbers Messages;
    };
    // Each case starts with one steak on an empty bill. The lists are compared whole, so a second
    // message would fail a case as much as a missing one.
    const Case cases[] = {
        {"no such group", [&] { group(50, 100); }, {35}},
        {"dearer than the group allows", [&] { group(Drinks, 1001); }, {54}},
        {"a modifier after a subtotal", [&] { AskForSubtotal(), modifier(Extra); }, {43}},
        {"an instruction after a subtotal", [&] { AskForSubtotal(), instruction(); }, {43}},
        {"a modifier that was erased", [&] { modifier(50); }, {35}},
        {"an instruction that was erased", [&] { instruction(); }, {35}},
        {"no condiments to choose from", [&] { modifier(0); }, {26}},
        {"a price level without a price", [&] { modifier(NoLevel); }, {144}},
        {"no menu today", [&] { Reg_DayMenuKey(Keys); }, {57}},
    };
    Shop.Put<ModifierRecord>(NoLevel, "Level 6", [](auto& record) {
        record.Type = ModifierType::PriceLevel;
        record.Value = 6;
    });
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        Bill = {};
        Said.clear();
        Sell(Steak);
        c.Press();
        EXPECT_EQ(Said, c.Messages);
        // What a refused key leaves in the entry must not reach the next case.
        Entry = {};
        Entry.Quantity = 1;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
    }
}

TEST_F(LineKeys, CoversAreKeyedOnceAndChanged) {
    Shop.Put<TrackSetupRecord>(1, "Table", [](auto& kind) { kind.CoverCharge = TenPercent; }); // was a cover once
    Entry.Number = 100;
    EXPECT_FALSE(Reg_CoversKey(Keys));
    TypeAnswer = [](const char*) { return "4"; };
    Entry.Number = 0;
    EXPECT_TRUE(Reg_CoversKey(Keys));
    EXPECT_EQ(Bill.Covers, 4);
    // Keying covers again replaces the number: 2 after 4 leaves one row of 2 x 200 = 400.
    Entry.Number = 2;
    EXPECT_TRUE(Reg_CoversKey(Keys));
    EXPECT_EQ(Bill.RowCount, 1);
    EXPECT_EQ(Bill.RunningTotal, 400);
    EXPECT_EQ(Event.NextScreen, 31);

    // A copy of the cover row, also for 2, that is not charged. With it in front, 5 covers leave 3
    // to pay, 3 x 200 = 600.
    TrackRow invited = Bill.Row[0];
    invited.SecondTotal = 1;
    InsertRows(Bill, 0, {&invited, 1});
    Track_Recompute(Bill);
    Entry.Number = 5;
    EXPECT_TRUE(Reg_CoversKey(Keys));
    EXPECT_EQ(Bill.Covers, 5);
    EXPECT_EQ(Bill.RunningTotal, 600) << "two of them pay nothing";

    Bill.RowCount = 1; // these two stay
    Track_Recompute(Bill);
    Entry.Number = 3;
    EXPECT_TRUE(Reg_CoversKey(Keys));
    EXPECT_EQ(Bill.Covers, 3);
    EXPECT_EQ(Bill.RunningTotal, 200) << "who comes to them pays";
}

TEST_F(LineKeys, TenTextsFitOnABill) {
    TypeAnswer = [](const char*) { return "no onions"; };
    Sell(Steak);
    for (int i = 0; i < TextRoom; ++i) EXPECT_TRUE(Reg_InfoLineKey(Keys, false));
    EXPECT_STREQ(Bill.Texts[9].Text, "no onions");
    // Row 0 is the steak, so the tenth text stands in row 10 and points to Texts[9].
    EXPECT_EQ(Bill.Row[10].Item, 9);
    EXPECT_FALSE(Reg_InfoLineKey(Keys, false));
    EXPECT_EQ(Event.RefusalCode, 13);
    EXPECT_EQ(Bill.RowCount, 11);
}

TEST_F(LineKeys, TheMenuOfTheDayCostsAShareOfItsItems) {
    DayMenuRecord menu{};
    // Today's bit is set so that the menu is found on whatever day the test runs.
    menu.Weekdays = 1 << Date_TodayWeekDay();
    menu.PercentOnPrices = 8000;
    menu.Items[0] = Soup;
    menu.Items[3] = Steak;
    ASSERT_TRUE(Table_Write(3, menu));
    // The 2 is a quantity; the key finds record 3 by the weekday.
    Entry.Number = 2;
    Reg_DayMenuKey(Keys);
    ASSERT_EQ(Bill.RowCount, 1);
    EXPECT_EQ(Bill.Row[0].Type, RowType::DayMenu);
    EXPECT_EQ(Bill.Row[0].Item, 3);
    EXPECT_EQ(Bill.RunningTotal, (550 + 1800) * 2 * 80 / 100);
}

TEST_F(LineKeys, AChargeIsMadeOnTheWholeBill) {
    Sell(Steak);
    // A measure equal to the mark of a charge must not make the steak pass for the charge, or none
    // would be added.
    Bill.Row[0].Measure = RowMark::Surcharge; // it weighs 4.097 kg
    Track_AddChargeRow(Bill, TenPercent);
    Track_AddChargeRow(Bill, TenPercent); // once is enough
    EXPECT_EQ(Bill.RowCount, 2);
    EXPECT_EQ(Bill.RunningTotal, 1980);

    TrackRow points{};
    points.Type = RowType::Promotion, points.Item = BillItem::Discount;
    points.Quantity = 1, points.Amount = 200, points.Extra = RowMark::Discount;
    EndRows(Bill, 1);
    InsertRows(Bill, 1, {&points, 1});
    Track_AddChargeRow(Bill, TenPercent);
    // The charge is taken before the points: 10 % of 1800 is 180, so 1800 - 200 + 180 = 1780;
    // after them it would be 160.
    EXPECT_EQ(Bill.RunningTotal, 1980 - 200);

    EndRows(Bill, 1);
    // Row 0 is still there, so the loop starts at 1 and fills the bill to JoinedRows; the charge
    // goes in beyond that limit.
    for (int i = 1; i < JoinedRows; ++i) Sell(Steak); // a party's bill is full, and still it pays for service
    Track_AddChargeRow(Bill, TenPercent);
    EXPECT_EQ(Bill.RunningTotal, JoinedRows * 1980);
}
