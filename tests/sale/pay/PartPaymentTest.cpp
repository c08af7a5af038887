/*
 * Checks a bill that is paid in parts, one guest after the other. A PartPayment takes the bill and
 * a number of parts, and its Part holds what the current guest owes and has paid. The order is the
 * same throughout: set share or customer, take payments, complete the part, then go on, which
 * books it and opens the next. The tests follow the cents through these steps, by VAT code, and
 * through discounts, overpaid shares and money paid before the split.
 */
#include "sale/pay/PartPayment.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "data/records/Texts.h"
#include "data/system/SetupEdit.h"
#include "sale/screen/SaleDesk.h"

namespace {

class PayingInParts : public SaleDesk {
protected:
    PayingInParts() {
        SetupEdit setup;
        // Rates are in hundredths of a percent, so code 0 bears 10 % and code 1 bears 20 %. The
        // other codes aren't set here.
        setup->VatRates[0] = 1000;
        setup->VatRates[1] = 2000;
    }

    // Adds one row at the end and recomputes, so the bill is ready to be split after each call.
    void Add(RowType type, uint32_t amount, uint8_t vat = 0) {
        TrackRow row = Row(type, 1, amount);
        row.VatCode = vat;
        InsertRows(Bill, Bill.RowCount, {&row, 1});
        Track_Recompute(Bill);
    }

    // Completes the current part, adds up its text rows by VAT code and books it, which moves
    // payment on to the next part. The rows are read from the completed copy, since payment.Part
    // belongs to the next guest after GoOn. The remainder of 8 folds NoVat into the last slot;
    // rows of other types add nothing.
    static VatAmounts Settle(PartPayment& payment) {
        const TrackRecord part = payment.Completed(1);
        VatAmounts lines{};
        for (const TrackRow& row : Rows(part)) lines[row.VatCode % 8] += Is(row, RowType::FixedText) ? row.Amount : 0;
        payment.GoOn(part, false);
        return lines;
    }
};

TEST_F(PayingInParts, ThePartsComeToTheBillInEachVatCodeAlsoWithoutVat) {
    Add(RowType::Item, 6001, 0);
    Add(RowType::Item, 3333, 1);
    Add(RowType::Item, 700, 3); // at 0 %
    Add(RowType::Item, 500, NoVat);
    PartPayment payment(Bill, 7);
    // The first guest takes 20.00 of 105.34. The other 85.34 can't be divided evenly by six, so
    // the cents left over must land somewhere, and in the right VAT code.
    payment.SetShare(2000);
    EXPECT_EQ(payment.Part.RunningTotal, 2000);
    VatAmounts sum{};
    for (int part = 1; part <= 7; ++part) {
        EXPECT_EQ(payment.Number(), part);
        std::ranges::transform(sum, Settle(payment), sum.begin(), std::plus<>());
    }
    EXPECT_TRUE(payment.IsPaid());
    // The sums must match the bill to the cent in each code, with the 5.00 without VAT in the last
    // slot.
    EXPECT_EQ(sum, (VatAmounts{6001, 3333, 0, 700, 0, 0, 0, 500}));
}

TEST_F(PayingInParts, ATextThatTheShopHasEmptiedIsStoredAnew) {
    TextRowsRecord texts{};
    // An empty record is written first, so the text that LineText returns can't come from the
    // table. Reading the record again shows that it was also stored there.
    Table_Write(2, texts);
    const Stringx shown = PartPayment::LineText(1);
    EXPECT_FALSE(shown.IsEmpty());
    EXPECT_TRUE(Table_Read(2, texts));
    EXPECT_EQ(Text(texts.Lines[0]), shown);
}

TEST_F(PayingInParts, OneGuestsDiscountIsNotPaidByTheNextOne) {
    Shop.Put<CustomerRecord>(3, "Rossi", [](auto& customer) { customer.Discount = 1000, customer.TaxIndex = 1; });
    Add(RowType::Item, 10000);
    PartPayment payment(Bill, 2);
    payment.SetCustomer(3);
    // Half of 100.00 is 50.00, less 10 % is 45.00. It stands under code 1, the customer's,
    // although the bill's row has code 0.
    EXPECT_EQ(Settle(payment), (VatAmounts{0, 4500}));
    // Zero parts means the division is taken from the bill itself. The second guest owes 50.00
    // under code 0: neither the 5.00 discount nor the first guest's VAT code has passed on to him.
    const PartPayment resumed(payment.Bill, 0);
    EXPECT_EQ(resumed.Number(), 2);
    EXPECT_EQ(resumed.Part.RunningTotal, 5000);
    EXPECT_EQ(resumed.Current().Gross[0], 5000);
}

// Two guests share 30.00 and the first gives 40.00. The second still owes his 15.00, not zero. As
// the last one he can't go below it, so 14.99 is refused.
TEST_F(PayingInParts, AGenerousGuestLeavesTheOthersTheirShares) {
    Add(RowType::Item, 3000);
    PartPayment payment(Bill, 2);
    EXPECT_EQ(payment.CheckShare(4000), PartPayment::Share::AboveAll);
    payment.SetShare(4000);
    EXPECT_EQ(Settle(payment)[0], 4000);
    EXPECT_EQ(payment.Part.RunningTotal, 1500);
    EXPECT_EQ(payment.CheckShare(1499), PartPayment::Share::Wrong);
}

TEST_F(PayingInParts, AGuestWhoTakesOnMoreHasLeftNoTip) {
    constexpr uint16_t cheque = 8;
    Shop.Put<PaymentRecord>(cheque, "Cheque");
    Shop.Put<PaymentRecord>(PaymentCash, "Cash", [](PaymentRecord& cash) { cash.IsCash = 1; });
    Add(RowType::Item, 3000);
    TrackRow before = Row(RowType::Payment, cheque, 4000), rest = Row(RowType::Payment, PaymentCash, 1000);
    before.Sequence = 1, rest.Sequence = 2;
    InsertRows(Bill, Bill.RowCount, {&before, 1});
    Track_Recompute(Bill);
    // Asserted, because the rest proves nothing unless the cheque of 40.00 was 10.00 too much for
    // the bill at first.
    ASSERT_EQ(Bill.VoucherExcess, 1000);
    PartPayment payment(Bill, 1);
    payment.SetShare(5000);
    InsertRows(payment.Part, payment.Part.RowCount, {&rest, 1});
    payment.TakePayments();
    // With a share of 50.00 the cheque and 10.00 in cash fit exactly, so what looked like excess
    // before is now part of the payment.
    EXPECT_EQ(payment.Part.PaidTotal, 5000);
    EXPECT_EQ(payment.Part.VoucherExcess, 0);
}

TEST_F(PayingInParts, AGuestWhoTakesOnLessPaysAnew) {
    Shop.Put<PaymentRecord>(PaymentCard, "Card");
    Add(RowType::Item, 6000);
    PartPayment payment(Bill, 2);
    TrackRow card = Row(RowType::Payment, PaymentCard, 3000);
    card.Sequence = 1;
    InsertRows(payment.Part, payment.Part.RowCount, {&card, 1});
    payment.TakePayments();
    EXPECT_EQ(payment.Part.PaidTotal, 3000);
    // The card paid 30.00, the old share. The new one is 25.00, so the payment is dropped instead
    // of being kept with 5.00 too much.
    payment.SetShare(2500);
    EXPECT_EQ(payment.Part.PaidTotal, 0) << "5,00 would be a tip";
}

TEST_F(PayingInParts, WhatWasPaidBeforeCountsOnceInTheLastPart) {
    Add(RowType::Item, 3000);
    for (int i = 0; i < 8; ++i) Add(RowType::Payment, 100);
    PartPayment payment(Bill, 1);
    EXPECT_EQ(payment.Part.PaidTotal, 800) << "also those that find no line";
    // A single part is also the last one, and the 8.00 paid earlier is credited there.
    EXPECT_FALSE(payment.TakesPayments());
    payment.SetParts(2);
    // With two parts the first is no longer the last, so the earlier money moves out of it.
    EXPECT_EQ(payment.Part.PaidTotal, 0);
    // The first guest can take 22.00 at most, which is 30.00 less the 8.00 already paid. One cent
    // more would leave the last part with less to pay than it has received.
    EXPECT_EQ(payment.CheckShare(2200), PartPayment::Share::Fine);
    EXPECT_EQ(payment.CheckShare(2201), PartPayment::Share::Wrong);
    Settle(payment);
    // Settling the first part opens the last one, where the 8.00 turns up again, once.
    EXPECT_EQ(payment.Part.PaidTotal, 800);
}

TEST_F(PayingInParts, WhoPaysAllPartsGivesNoMoreNotesForASmallerOne) {
    Add(RowType::Item, 6000);
    PartPayment payment(Bill, 3);
    payment.SetShare(2500);
    for (const uint32_t amount : {2000, 500}) {
        TrackRow note = Row(RowType::Payment, PaymentCash, amount);
        note.Sent = 1;
        InsertRows(payment.Part, payment.Part.RowCount, {&note, 1});
    }
    payment.TakePayments();
    // With true the same person pays the next part too, and his payments are carried over. After
    // 25.00 of 60.00, two parts share 35.00, so of his 25.00 in notes no more than 17.50 counts in
    // the next.
    payment.GoOn(payment.Completed(1), true);
    EXPECT_EQ(payment.Part.PaidTotal, 1750);
}

} // namespace
