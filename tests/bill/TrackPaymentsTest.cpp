/*
 * Checks how payments are dropped, trimmed, topped up and spread over cards, how marked discounts
 * get a new value, and what the log of voids keeps. The payment tests build a bill, let
 * Track_Recompute bring its totals up to date and then call the function, since a change to the
 * rows alone leaves PaidTotal and the like behind. Results are read from the returned value, the
 * totals and the listed rows. The tests of the log compare its entries with shares of the row
 * amounts.
 */
#include "bill/TrackPayments.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/RowMarks.h"
#include "data/records/Waiters.h"
#include "gui/screen/EventRecord.h"
#include "sale/pay/Adjustments.h"
#include "sale/screen/Sale.h"

#include <gtest/gtest.h>

namespace {

const TrackRow Cash(uint32_t amount) { return Row(RowType::Payment, PaymentCash, amount); }
const TrackRow Account(uint32_t amount) { return Row(RowType::Payment, PaymentAccount, amount); }
const TrackRow Card(uint16_t card) { return Row(RowType::Payment, card, 0, CardPayment); }

} // namespace

TEST(TrackPayments, PaymentBeginsAnew) {
    const BillShop shop;
    // The Document row parts two rounds of payment: only the 20 behind it counts as the second,
    // and dropping that round leaves the 50 before it.
    TrackRecord bill = Bill({Item(1), Cash(50), Row(RowType::Document, 3), Account(20)});
    Track_Mark(bill, 1, true);
    Track_Recompute(bill);
    EXPECT_EQ(Track_SumPayment2(bill), 20);
    Track_DropPayment2Rows(bill);
    EXPECT_EQ(bill.PaidTotal, 50);
    Track_DropPaymentRows(bill);
    EXPECT_EQ(Listed(bill), "1 x #1 100");
    // The marked row was the cash payment, so its mark has to leave the count together with the
    // row.
    EXPECT_EQ(bill.PaidTotal + bill.MarkedCount, 0);
}

TEST(TrackPayments, OverpaymentComesOffTheLastOneThatCanBearIt) {
    const BillShop shop;
    // The item costs 100. With 60 and 90 there is 50 too much, and the last payment falls to 40.
    // With 200 and 90 the excess of 190 is more than the last one holds, so both stay and the
    // answer is false. With 10 and 80 nothing is over, which counts as success.
    const struct {
        uint32_t First, Last;
        bool Reduced;
        const char* Rows;
    } cases[] = {
        {60, 90, true, "1 x #1 100, paid 60, paid 40"},
        {200, 90, false, "1 x #1 100, paid 200, paid 90"},
        {10, 80, true, "1 x #1 100, paid 10, paid 80"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = Bill({Item(1), Cash(c.First), Account(c.Last)});
        Track_Recompute(bill);
        EXPECT_EQ(Track_ReduceOverpayment2(bill), c.Reduced);
        EXPECT_EQ(Listed(bill), c.Rows);
    }
    TrackRecord bill = Bill({Item(1), Cash(60), Account(10)});
    Track_Recompute(bill);
    // 60 and 10 leave 30 open, and the first payment takes it: 90.
    EXPECT_TRUE(Track_TopUpFirstPayment(bill));
    EXPECT_EQ(Listed(bill), "1 x #1 100, paid 90, paid 10");
}

TEST(TrackPayments, CardsPayWhatIsOnThem) {
    const BillShop shop;
    // A card holds a hundred times its number, and card 9 gives no answer, which is not the same
    // as an empty card.
    const auto credit = [](uint16_t card) -> std::optional<int32_t> {
        if (card == 9) return std::nullopt;
        return card * 100;
    };
    // The bill is 900. Card 15 holds 1500 and keeps 600. Cards 4 and 6 pay 400 and 500, so the
    // second keeps 100. When card 9 does not answer, the 400 taken from card 4 stays on the bill.
    const struct {
        std::vector<TrackRow> Cards;
        CardResult Result;
        int32_t Paid, Left;
    } cases[] = {
        {{Card(4)}, CardResult::NotCovered, 400, 0},
        {{Card(15)}, CardResult::Covered, 900, 600},
        {{Card(4), Card(6)}, CardResult::Covered, 900, 100},
        {{Card(4), Card(9)}, CardResult::NotConfirmed, 400, 0},
    };
    for (const auto& c : cases) {
        TrackRecord bill = Bill({Item(9)});
        InsertRows(bill, 1, c.Cards);
        Track_Recompute(bill);
        EXPECT_EQ(Track_PayWithCards(bill, credit), c.Result);
        EXPECT_EQ(bill.PaidTotal, c.Paid);
        EXPECT_EQ(bill.Row[bill.RowCount - 1].CardCredit, c.Left);

        // The guests have less to pay now.
        bill.Row[0].Amount = 500;
        Track_Recompute(bill);
        // The steps below start from cards that paid the bill in full, so the other cases end
        // here.
        if (c.Result != CardResult::Covered) continue;
        EXPECT_EQ(Track_RedistributeCardPayments(bill, credit), CardResult::Covered);
        EXPECT_EQ(bill.PaidTotal, 500);

        bill.Row[0].Amount = 600;
        TrackRow voucher = Row(RowType::Payment, BillShop::Voucher, 300);
        voucher.Sequence = 9;
        InsertRows(bill, bill.RowCount, {&voucher, 1});
        Track_Recompute(bill);
        // The cards still pay 500 of the 600, so 100 was open and a voucher of 300 leaves 200
        // over. Spreading the cards again must not take less from them on account of that rest.
        EXPECT_EQ(bill.VoucherExcess, 200);
        EXPECT_EQ(Track_RedistributeCardPayments(bill, credit), CardResult::Covered);
        EXPECT_EQ(bill.VoucherExcess, 200) << "he was asked for 100: the rest is no money for his card";
    }
}

TEST(TrackPayments, WhatACardLacksMayBePaidWithANote) {
    const BillShop shop;
    const auto credit = [](uint16_t) { return std::optional(400); };
    for (const bool isCash : {true, false}) {
        TrackRecord bill = Bill({Item(9), Card(4)});
        Track_Recompute(bill);
        EXPECT_EQ(Track_PayWithCards(bill, credit), CardResult::NotCovered);
        // The card pays 400 of 900 and leaves 500 open. Either kind of note brings 1000, so 1400
        // is paid both times; only the result tells them apart.
        TrackRow note = Row(RowType::Payment, isCash ? +PaymentCash : +BillShop::Voucher, 1000);
        note.Sent = isCash;
        InsertRows(bill, bill.RowCount, {&note, 1});
        Track_Recompute(bill);
        EXPECT_EQ(Track_RedistributeCardPayments(bill, credit), isCash ? CardResult::Covered : CardResult::NothingDue);
        EXPECT_EQ(bill.PaidTotal, 1400);
    }
}

TEST(TrackPayments, ACardThatIsEmptyByNowLeavesTheBillToANote) {
    const BillShop shop;
    TrackRecord bill = Bill({Item(9), Card(4), Cash(1000)});
    Track_Recompute(bill);
    // The card has nothing to give, so the note bears the whole 900 and 100 goes back.
    EXPECT_EQ(Track_RedistributeCardPayments(bill, [](uint16_t) { return std::optional(0); }), CardResult::Covered);
    EXPECT_EQ(bill.Change, 100);
}

TEST(TrackPayments, ADiscountIsChangedByThoseWhoMay) {
    BillShop shop;
    shop.Put<WaiterRecord>(1, "Anna", [](WaiterRecord& waiter) { waiter.DiscountSurcharge = 1; });
    shop.Put<WaiterRecord>(2, "Ben");
    const struct {
        uint16_t Waiter;
        RowType Type;
        uint32_t Typed;
        Repriced Result;
        const char* Rows;
    } cases[] = {
        {1, RowType::FixedDiscount, 30, Repriced::Done, "1 x #1 100, -30"},
        {1, RowType::FixedDiscount, 130, Repriced::TooMuch, "1 x #1 100, -10"},
        {1, RowType::PercentDiscount, 25, Repriced::Done, "1 x #1 100, -25"},
        {1, RowType::PercentDiscount, 101, Repriced::TooMuch, "1 x #1 100, -10"},
        {2, RowType::FixedDiscount, 30, Repriced::NotAllowed, "1 x #1 100, -10"},
    };
    for (const bool byPriceKey : {false, true})
        for (const auto& c : cases) {
            // The last argument is the rate in hundredths of a percent: 1000 is 10 %. So a fixed
            // and a percent discount both start at -10 on an item of 100, and that is what must
            // remain after a refusal.
            TrackRecord bill = Bill({Item(1), Row(c.Type, 1, 10, 1000)});
            bill.CurrentOperator = c.Waiter;
            Track_Mark(bill, 1, true);
            RegEntry entry{};
            (byPriceKey ? entry.Price : entry.Number) = c.Typed;
            entry.PriceLast = 1;
            EventRecord event{};
            Sale sale{event, bill, entry};
            EXPECT_EQ(Track_RepriceMarkedDiscounts(sale), c.Result) << c.Typed;
            EXPECT_EQ(Listed(bill), c.Rows) << c.Typed;
        }

    // Others would pay for what is more than the line costs.
    TrackRecord bill = Bill({Item(9), Item(1), Row(RowType::ItemDiscount, 1, 40), Row(RowType::FixedDiscount, 1, 10)});
    bill.CurrentOperator = 1;
    for (const auto& [typed, result] : {std::pair{70u, Repriced::TooMuch}, {60u, Repriced::Done}}) {
        Track_Mark(bill, 3, true);
        RegEntry entry{};
        entry.Price = typed;
        entry.PriceLast = 1;
        EventRecord event{};
        Sale sale{event, bill, entry};
        EXPECT_EQ(Track_RepriceMarkedDiscounts(sale), result) << typed;
    }
}

TEST(VoidLog, TellsWhatWasTakenOffAndByWhom) {
    TrackRow item = Row(RowType::Item, 1, 1000, 1);
    // One is left of three and the amount still stands for all three, so each entry gets two
    // thirds: 667 of 1000, -67 of the discount of 100, and 400 of the weight of 600. The payment
    // is logged with 0.
    item.RoundQuantity = 3; // there were three
    TrackRow weight = Row(RowType::ItemSurcharge, 5, 0);
    weight.OnScale = weight.Weighed = 1;
    weight.Measure = 600;
    TrackRecord bill = Bill({item, Row(RowType::FixedDiscount, 4, 100), Row(RowType::Payment, 1, 5), weight});
    ASSERT_TRUE(Track_LogVoids(bill, std::array{0, 1, 2, 3}));
    ASSERT_EQ(bill.VoidCount, 4);
    EXPECT_EQ(bill.Voids[0].Quantity, 2);
    EXPECT_EQ(bill.Voids[0].Amount, 667);
    EXPECT_EQ(bill.Voids[1].Amount, -67);
    EXPECT_EQ(bill.Voids[2].Amount, 0);
    EXPECT_EQ(bill.Voids[3].Amount, 400);
    EXPECT_EQ(bill.VoidAmounts[0], 667) << "a discount hides nothing, and a weight is no money";

    bill.VoidCount = 18;
    // Three more entries do not fit, and none is written rather than a part of them: the count
    // stays at 18.
    EXPECT_FALSE(Track_LogVoids(bill, std::array{0, 1, 2}));
    EXPECT_EQ(bill.VoidCount, 18);
    Track_MarkAll(bill, true);
    bill.VoidCount = VoidRoom;
    bill.Row[0].RoundQuantity = 0; // the kitchen has none of it
    EXPECT_FALSE(Track_LogQuantityReduction(bill, 0));
    // The refusal also has to take away the marks that Track_MarkAll set.
    EXPECT_EQ(bill.MarkedCount, 0);
}

TEST(VoidLog, ACheaperChargeForMoreGuestsTakesNobodyBack) {
    TrackRecord bill = Bill({});
    // Two guests for 600 become three for 300. The 300 less is logged as an amount, but one guest
    // more must not show up as a quantity taken back.
    Track_LogFewerCovers(bill, Row(RowType::Covers, 1, 600, 2), Row(RowType::Covers, 2, 300, 3));
    EXPECT_EQ(bill.VoidQuantities[0], 0);
    EXPECT_EQ(bill.VoidAmounts[0], 300);
}
