#include "data/bill/PaymentChange.h"

#include "Shop.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Cash = 1, Card = 3, OtherCard = 4, Lunch = 20;

TrackRecord PaidWith(uint16_t payment, int32_t amount) { // 25.00
    TrackRecord bill{};
    TrackRow paid{};
    paid.Type = RowType::Payment;
    paid.Item = payment;
    paid.Amount = static_cast<uint32_t>(amount);
    SetRows(bill, {&paid, 1});
    bill.RunningTotal = 2500;
    return bill;
}

} // namespace

TEST(PaymentChange, TellsChangeFromTips) {
    Shop shop;
    shop.Put<PaymentRecord>(Cash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    shop.Put<PaymentRecord>(Card, "Card");
    shop.Put<PaymentRecord>(OtherCard, "Other card");
    const struct {
        const char* What;
        int32_t Paid, Tips;
        uint16_t Payment;
        int32_t Amount, ExpectedChange, ExpectedTips;
    } cases[] = {{"the tip on a card was cash that went back", 3000, 500, Cash, 3000, 500, 0},
                 {"another card keeps it", 3000, 500, OtherCard, 3000, 0, 500},
                 {"money that went back on a card is no tip", 3000, 0, OtherCard, 3000, 500, 0},
                 {"a tip was forgotten", 2500, 0, Card, 2800, 0, 300},
                 {"there was none", 2800, 300, Card, 2500, 0, 0},
                 {"it isn't paid", 2500, 0, Card, 2400, -100, 0}};
    for (const auto& c : cases) {
        TrackRecord bill = PaidWith(Card, c.Paid);
        bill.VoucherExcess = c.Tips;
        PaymentChange change = PaymentChange::Of(bill, 1);
        change.Lines[0].NewPayment = c.Payment;
        change.Lines[0].NewAmount = c.Amount;
        change.Settle();
        EXPECT_EQ(change.Head.NewChange, c.ExpectedChange) << c.What;
        EXPECT_EQ(change.Head.NewTips, c.ExpectedTips) << c.What;
    }
}

TEST(PaymentChange, ATipGoesWithTheCardThatPaidIt) {
    Shop shop;
    shop.Put<PaymentRecord>(Cash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
    shop.Put<PaymentRecord>(Card, "Card");
    for (const auto& [first, wasCash, tips] : {std::tuple(Card, 0, 500), {Card, 1, 0}, {Cash, 1, 0}}) {
        TrackRecord bill = PaidWith(first, 1000);
        InsertRows(bill, 1, Rows(PaidWith(Card, 2000)));
        bill.VoucherExcess = 500;
        PaymentChange change = PaymentChange::Of(bill, 1);
        change.Lines.at(wasCash).NewPayment = Cash;
        change.Settle();
        EXPECT_EQ(change.Head.NewTips, tips);
        EXPECT_EQ(change.Head.NewChange, 500 - tips);
    }
}

TEST(PaymentChange, WhatAVoucherLeftIsLostOnlyWithTheVoucher) {
    Shop shop;
    shop.Put<PaymentRecord>(Card, "Card");
    shop.Put<PaymentRecord>(Lunch, "Lunch", [](PaymentRecord& payment) { payment.Company = 1; });
    TrackRecord bill = PaidWith(Lunch, 4000);
    bill.SlipChange = 1500;
    PaymentChange change = PaymentChange::Of(bill, 1);
    for (const auto& [payment, amount, slip] : {std::tuple(Lunch, 3000, 500), {Card, 2500, 0}}) {
        change.Lines[0].NewPayment = payment;
        change.Lines[0].NewAmount = amount;
        change.Settle();
        EXPECT_EQ(change.Head.NewSlipChange, slip);
        EXPECT_EQ(change.Head.NewChange, 0);
        EXPECT_EQ(change.Head.NewTips, 0);
    }
}
