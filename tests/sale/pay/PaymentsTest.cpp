/*
 * Checks payments at the desk from the key that adds them to the document that closes the bill. A
 * test sells items, sets up the event and entry as a key press would, and calls the payment
 * functions on the same bill through Keys. The cases cover what a key pays, change and slips,
 * rounding, customers' discounts, points and drink cards. Several repeat a call to show that its
 * rows are not added twice. Where a test runs many cases, Reset gives each a new bill in the same
 * shop.
 */
#include "sale/pay/Payments.h"

#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Messages.h"
#include "sale/order/LineKeys.h"
#include "sale/order/OrderShop.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

// The numbers that the fixture stores its payments under. Dollars is left without a record.
enum ShopPayment : uint16_t { Cash = 1, Account = 2, Cheque = 5, FiveOff = 6, Lunch8 = 20, Dollars = 7 };
enum ShopDocument : uint16_t { Receipt = 1, PreBill = 2, OnAccount = 3 };

// Sets up the payments and documents that the tests share. Of the vouchers, Lunch8 has a company
// and FiveOff doesn't, and the tests below rely on that difference.
class Payments : public testing::Test {
protected:
    Payments() {
        // Answers each message with yes and keeps its number, so no test waits for a touch and
        // Said tells whether anything was asked or reported.
        AnswerMessage = [this](const Msg& message, const Stringx&) {
            Said.push_back(message.Number);
            return true;
        };
        Shop.Put<PaymentRecord>(Cash, "Cash", [](auto& payment) { payment.IsCash = 1; });
        Shop.Put<PaymentRecord>(Account, "Account");
        Shop.Put<PaymentRecord>(Cheque, "Cheque");
        Shop.Put<PaymentRecord>(FiveOff, "Voucher", [](auto& payment) { payment.Price = 500; });
        Shop.Put<PaymentRecord>(Lunch8, "Lunch", [](auto& payment) { payment.Price = 800, payment.Company = 1; });
        Shop.Put<DocumentRecord>(Receipt, "Receipt");
        Shop.Put<DocumentRecord>(PreBill, "Pre-bill", [](auto& document) { document.NoFinalize = 1; });
        Shop.Put<DocumentRecord>(OnAccount, "On account", [](auto& document) { document.Suspended = 1; });
        Reset();
    }
    // The handler holds a pointer to this fixture, so it must be gone before the fixture is.
    ~Payments() override { AnswerMessage = nullptr; }

    // Empties bill, entry and messages, but leaves records and settings as they are. Keys stays
    // valid because the objects are assigned in place.
    void Reset() {
        Bill = {};
        // A zeroed bill would have code 0 as its override, so no override has to be set expressly.
        Bill.VatOverride = NoVat;
        Entry = {};
        Entry.Quantity = 1;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        Said.clear();
    }
    // Adds a line through the same check as the desk. The quantity goes back to 1 afterwards, or
    // the next payment would find it in the entry. A failed assertion leaves this function but not
    // the test that called it.
    void Sell(uint16_t item, uint16_t quantity = 1) {
        Entry.Record = item;
        Entry.Quantity = quantity;
        ASSERT_EQ(Order_AddLineChecked(Keys, LineKind::Item), LineResult::Done);
        Entry.Quantity = 1;
    }
    // Presses a payment key. With typed at 0 no amount was entered, and the key works out its own:
    // what is due, or the voucher's value. With times at 0 the entry's quantity is left alone;
    // otherwise QuantityTaken marks it as typed.
    PaymentResult Pay(uint16_t payment, uint32_t typed = 0, uint16_t times = 0) {
        Event.KeyId = payment;
        Entry.Number = typed;
        if (times) Entry.Quantity = times, Entry.QuantityTaken = 1;
        return Bill_AddPayment(Keys);
    }

    OrderShop Shop;
    TrackRecord Bill{};
    RegEntry Entry{};
    EventRecord Event;
    // Built from the three objects above it, which therefore have to be declared first.
    Sale Keys{Event, Bill, Entry};
    std::vector<int> Said;
};

} // namespace

TEST_F(Payments, AKeyPaysWhatIsDueTypedOrPrinted) {
    struct Case {
        const char* Name;
        uint16_t Payment;
        uint32_t Typed;
        uint16_t Times;
        PaymentResult Result;
        int32_t Paid;
    };
    // Two steaks make 36.00 due. A count multiplies cheques and vouchers, so three cheques of
    // 10.00 pay 30.00, while cash ignores it. For a voucher of 8.00, a typed 2 is a number of
    // pieces and pays 16.00, but 650 is an amount. 99 times 99'999.99 is refused as a product, and
    // 100'000.00 already as a typed amount.
    const Case cases[] = {
        {"all that is due", Cash, 0, 0, PaymentResult::Added, 3600},
        {"a typed amount", Cash, 5000, 0, PaymentResult::Added, 5000},
        {"how often does not matter for cash", Cash, 5000, 3, PaymentResult::Added, 5000},
        {"cheques of one amount", Cheque, 1000, 3, PaymentResult::Added, 3000},
        {"a voucher's own value", FiveOff, 0, 0, PaymentResult::Added, 500},
        {"several vouchers", FiveOff, 0, 3, PaymentResult::Added, 1500},
        {"several meal vouchers", Lunch8, 0, 2, PaymentResult::Added, 1600},
        {"vouchers counted by one digit", Lunch8, 2, 0, PaymentResult::Added, 1600},
        {"what a voucher may still pay", Lunch8, 650, 0, PaymentResult::Added, 650},
        {"three times nothing", Cheque, 0, 3, PaymentResult::Nothing, 0},
        {"more than fits", Cheque, 9'999'999, 99, PaymentResult::TooMuch, 0},
        {"more than may be typed", Cash, 10'000'000, 0, PaymentResult::TooMuch, 0},
        {"no such payment", 50, 0, 0, PaymentResult::Nothing, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        Reset();
        Sell(Steak, 2);
        EXPECT_EQ(Pay(c.Payment, c.Typed, c.Times), c.Result);
        EXPECT_EQ(Bill.PaidTotal, c.Paid);
        // A refused payment must leave no row behind, so just the steaks remain.
        EXPECT_EQ(Bill.RowCount, c.Paid ? 2 : 1);
        EXPECT_EQ(Bill.RunningTotal, 3600);
    }
}

TEST_F(Payments, VouchersAreCountedAsTheShopTypes) {
    struct Case {
        bool InWholeUnits;
        uint16_t Payment;
        uint32_t Typed;
        int Pieces, Paid;
    };
    // In cents, 2 is two pieces, and 1600 is an amount that makes two pieces of 8.00. In whole
    // units a 2 still counts pieces for Lunch8, but a 6 is 6.00 paid with one voucher. FiveOff has
    // no company, so its 2 is 2.00.
    for (const Case& c :
         {Case{false, Lunch8, 2, 2, 1600}, Case{false, Lunch8, 1600, 2, 1600}, Case{true, Lunch8, 2, 2, 1600},
          Case{true, Lunch8, 6, 1, 600}, Case{true, FiveOff, 2, 1, 200}}) {
        SCOPED_TRACE(testing::Message() << c.Payment << ": " << c.Typed);
        Shop.Settings([&](SetupRecord& settings) { settings.AutoCents = c.InWholeUnits; });
        Reset();
        Sell(Steak);
        Pay(c.Payment, c.Typed);
        // The plus makes a plain int of the field, for the comparison and for printing it.
        EXPECT_EQ(+Bill.Row[1].Quantity, c.Pieces);
        EXPECT_EQ(Bill.PaidTotal, c.Paid);
    }
}

TEST_F(Payments, AnAmountInFrontOfADocumentKeyIsCash) {
    Shop.Settings([](SetupRecord& settings) { settings.AutoCents = 1; });
    Sell(Steak);
    Event.KeyId = Receipt;
    Entry.Number = 17; // whole units
    // 17.00 doesn't cover the steak at 18.00, so nothing is booked.
    EXPECT_EQ(Bill_PayEnteredAmount(Keys), PaymentResult::Nothing);
    Entry.Number = 20;
    EXPECT_EQ(Bill_PayEnteredAmount(Keys), PaymentResult::Added);
    // The document key has to survive the payment, as the event is still about printing the
    // receipt.
    EXPECT_EQ(Event.KeyId, Receipt);
    EXPECT_EQ(Bill.PaidTotal, 2000);
    EXPECT_EQ(Bill.Change, 200);
}

TEST_F(Payments, OnlyMealVouchersGiveChangeAsASlip) {
    struct Case {
        const char* Name;
        std::vector<uint16_t> Paid;
        int32_t Slip, Money, Tip = 0;
    };
    // The steak costs 18.00, a voucher pays 8.00, cash and cheque 5.00. Three vouchers are 6.00
    // too much, which goes on the slip. With two vouchers and cash, 21.00 is paid and the 3.00
    // over is money, because the vouchers alone didn't cover the bill. With three vouchers and
    // cash the 5.00 wasn't needed and goes back in full, beside the slip. A tip lowers the slip
    // first: 2.00 of 6.00 leaves 4.00.
    const Case cases[] = {
        {"vouchers", {Lunch8, Lunch8, Lunch8}, 600, 0},
        {"and cash that covers it", {Lunch8, Lunch8, Cash}, 0, 300},
        {"and cash for nothing", {Lunch8, Lunch8, Lunch8, Cash}, 600, 500},
        {"and a cheque", {Lunch8, Cheque, Lunch8, Lunch8}, 600, 500},
        {"of which a part is a tip", {Lunch8, Lunch8, Lunch8}, 400, 0, 200},
        {"and all that is over is a tip", {Lunch8, Lunch8, Lunch8, Cash}, 0, 0, 1100},
    };
    // This row stands in each case with an amount of zero. It must not be taken for a voucher, nor
    // upset the change.
    TrackRow onlyRead{}; // a prepaid card
    onlyRead.Type = RowType::Payment, onlyRead.Item = 11, onlyRead.Quantity = CardPayment;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        Reset();
        Sell(Steak);
        InsertRows(Bill, Bill.RowCount, {&onlyRead, 1});
        for (const uint16_t payment : c.Paid) Pay(payment, payment == Cash || payment == Cheque ? 500 : 0);
        // Set behind the payments, so that the tip of the case is what the change is worked out
        // with.
        Bill.VoucherExcess = c.Tip;
        EXPECT_EQ(Bill_ComputeChange(Keys), c.Slip != 0);
        EXPECT_EQ(Bill.SlipChange, c.Slip);
        EXPECT_EQ(Bill_MoneyBack(Bill), c.Money);
        Track_Recompute(Bill);
        const bool hasCash = std::ranges::count(c.Paid, Cash) != 0;
        // Where cash was given, the tip counts as change here too. In the last case no money is
        // due back, yet Change is 11.00.
        EXPECT_EQ(Bill.Change, c.Money + (hasCash ? c.Tip : 0)) << "as on the receipt and in the books";
    }
}

TEST_F(Payments, WhatARedeemedSlipLeavesIsGivenOnce) {
    Shop.Settings([](SetupRecord& settings) { settings.BonusTicket = 2; });
    Shop.Put<PaymentRecord>(PaymentCoupon, "Slip");
    Sell(Steak);
    // A slip of 24.00 pays for 18.00. The 6.00 left must turn up as a new slip and nowhere else,
    // or it would be given twice.
    Pay(PaymentCoupon, 2400);
    EXPECT_TRUE(Bill_ComputeChange(Keys));
    EXPECT_EQ(Bill.SlipChange, 600);
    EXPECT_EQ(Bill.VoucherExcess, 0) << "nor as a tip";
}

TEST_F(Payments, TheSlipCanBeADiscountForTheNextBill) {
    Shop.Settings([](SetupRecord& settings) { settings.BonusTicket = 1; });
    Shop.Put<CustomerRecord>(7, "Rossi", [](auto& customer) { customer.Discount = 1000; });
    Sell(Steak, 2);
    // Changed before the customer is assigned, so that his 10 % is taken from 20.00 and the total
    // is 18.00.
    Bill.Row[0].Amount = 2000;
    Event.KeyId = 7;
    ASSERT_EQ(Reg_AssignCustomer(Keys), Assigned::Yes);
    ASSERT_EQ(Bill.RunningTotal, 1800);
    Pay(Cash, 500);
    for (int i = 0; i < 3; ++i) Pay(Lunch8);
    // 5.00 in cash and three vouchers make 29.00 for a bill of 18.00. The 6.00 left on the
    // vouchers is added to the total, which becomes 24.00, and the 5.00 goes back as money. The
    // second call returns false and must find the same figures, not 30.00.
    for (const bool isFirst : {true, false}) {
        EXPECT_EQ(Bill_ComputeChange(Keys), isFirst);
        EXPECT_EQ(Bill.SlipChange, 600);
        EXPECT_EQ(Bill.RunningTotal, 2400);
        EXPECT_EQ(Bill_MoneyBack(Bill), 500);
        // The added row goes in front of the payments, so these stay at the end of the bill.
        EXPECT_EQ(Bill.Row[Bill.RowCount - 1].Type, RowType::Payment);
    }
}

TEST_F(Payments, ATypedTotalHoldsWithVatOnTopAndForARegular) {
    Shop.Settings([](SetupRecord& settings) {
        settings.TaxExcluded = 1;
        settings.VatRates[0] = 1000;
    });
    Shop.Put<CustomerRecord>(7, "Rossi", [](auto& customer) { customer.Discount = 500; });
    // The steak less 5 % is 17.10, and with 10 % on top 18.81. One typed total lies below that and
    // one above, so the difference has to be right in both directions, although discount and VAT
    // could bear on it again.
    for (const uint32_t total : {1500, 3000}) {
        Reset();
        Bill.VatOverride = 0;
        Sell(Steak);
        Event.KeyId = 7;
        ASSERT_EQ(Reg_AssignCustomer(Keys), Assigned::Yes);
        Entry.Number = total;
        EXPECT_TRUE(Bill_AddChangeRows(Keys));
        EXPECT_EQ(Bill.RunningTotal, static_cast<int32_t>(total));
    }
}

TEST_F(Payments, WhatIsBelowTheSmallestCoinIsTakenOffOnce) {
    Shop.Settings([](SetupRecord& settings) { settings.TruncationUnit = 2; }); // 10 cents
    Sell(Soup);
    // 5.50 is already a multiple of 10 cents, so no row is added.
    Bill_AddTruncationRows(Bill);
    EXPECT_EQ(Bill.RowCount, 1);
    // The soup is now 5.57 and the total 23.57, which is 7 cents too much.
    Sell(Steak), Bill.Row[0].Amount = 557;
    Pay(Cash, 3000);
    // Two rows join the two items and the payment. The second round must replace or keep them,
    // since another pair would change the count.
    for (int times = 0; times < 2; ++times) {
        Bill_AddTruncationRows(Bill);
        EXPECT_EQ(Bill.RunningTotal, 2350);
        EXPECT_EQ(Bill.RowCount, 5);
        EXPECT_EQ(Bill.Row[Bill.RowCount - 1].Type, RowType::Payment);
    }
    // Dropping them gives back the exact 23.57, so the rounding leaves no trace in the items.
    Bill_DropTruncationRows(Bill);
    EXPECT_EQ(Bill.RunningTotal, 2357);
}

TEST_F(Payments, EverySumCanBeRoundedWithVatOnTop) {
    Shop.Settings([](SetupRecord& settings) {
        settings.TruncationUnit = settings.TaxExcluded = 1;
        settings.VatRates[0] = 1000;
    });
    Sell(Steak);
    // A hundred prices in a row meet each remainder with rounded VAT. A net 5.03 bears 0.50, so
    // 5.53 becomes 5.50.
    for (int price = 500; price < 600; ++price) {
        Bill.Row[0].Amount = price;
        Track_Recompute(Bill);
        // Total and VAT are kept from before the rounding, as the checks compare with them.
        const int32_t total = Bill.RunningTotal, vat = Bill.AddedVat;
        Bill_AddTruncationRows(Bill);
        EXPECT_EQ(Bill.RunningTotal, total - total % 5) << price;
        const VatTotals taxes = Track_ComputeVatTotals(Bill);
        // Net amounts plus the earlier VAT must give the rounded total, so the cents come off the
        // net and the VAT stays as it was.
        EXPECT_EQ(std::accumulate(taxes.Net.begin(), taxes.Net.end(), vat), Bill.RunningTotal) << price;
        // Needed before the next price, which is written into the same bill.
        Bill_DropTruncationRows(Bill);
    }
}

TEST_F(Payments, ABillIsClosedOnlyWhenItIsPaid) {
    struct Case {
        const char* Name;
        uint16_t Document;
        std::function<void()> Before;
        PaymentCheck Check;
        int32_t Paid;
    };
    // Paid is the sum after the check, because the check itself may pay: a receipt adds the
    // missing cash and OnAccount charges the account. With 5.00 from a voucher, 13.00 in cash
    // makes the 18.00. A pre-bill adds nothing, and neither do the refused cases, whose sums are
    // what was paid before. With one row left the cheque is turned down, so that the cash for the
    // whole 18.00 still fits.
    const Case cases[] = {
        {"the rest is cash", Receipt, [] {}, PaymentCheck::Ready, 1800},
        {"also behind a part", Receipt, [&] { Pay(FiveOff); }, PaymentCheck::Ready, 1800},
        {"a pre-bill needs no money", PreBill, [] {}, PaymentCheck::Ready, 0},
        {"the account needs its document", Receipt, [&] { Pay(Account); }, PaymentCheck::AccountNeedsDocument, 1800},
        {"also for a part", Receipt, [&] { Pay(Account, 500), Pay(Cheque, 500); }, PaymentCheck::AccountNeedsDocument,
         1000},
        {"and a customer", OnAccount, [] {}, PaymentCheck::NeedsCustomer, 0},
        {"who is there", OnAccount, [&] { Bill.Customer = 1; }, PaymentCheck::Ready, 1800},
        {"and nothing beside it", OnAccount, [&] { Pay(FiveOff); }, PaymentCheck::OtherPayments, 500},
        {"which is not charged with nothing", OnAccount, [&] { Bill.Row[0].Amount = 0, Track_Recompute(Bill); },
         PaymentCheck::NothingToPay, 0},
        {"a deposit alone pays nothing", Receipt,
         [&] { Pay(Cheque, 500), Bill.Row[0].Amount = 0, Track_Recompute(Bill); }, PaymentCheck::OnlyDeposit, 500},
        {"the last row is for the rest", Receipt, [&] { Bill.RowCount = RowRoom - 1, Pay(Cheque, 500); },
         PaymentCheck::Ready, 1800},
        {"a full bill takes no payment", Receipt, [&] { Bill.RowCount = RowRoom; }, PaymentCheck::NotPaid, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        Reset();
        Sell(Steak);
        // Runs behind the sale, so a case can pay for the steak, change its price or fill the bill
        // up.
        c.Before();
        EXPECT_EQ(Bill_CheckPayments(Keys, c.Document), c.Check);
        EXPECT_EQ(Bill.PaidTotal, c.Paid);
    }
}

TEST_F(Payments, WhatADrinkCardWasNotUsedUpForIsCharged) {
    for (const uint16_t document : {Receipt, OnAccount}) {
        Reset();
        Bill.Customer = 1;
        // Two cards of 20.00 allow 40.00 of drinks, and ten coffees use 12.00. The 28.00 left over
        // is charged, so the total is 40.00.
        Sell(Voucher), Sell(Voucher);
        for (int i = 0; i < 10; ++i) Sell(Coffee); // 12.00 of 40.00
        EXPECT_EQ(Bill_CheckPayments(Keys, document), PaymentCheck::Ready);
        EXPECT_EQ(Bill.RunningTotal, 4000);
        EXPECT_EQ(Bill.PaidTotal, 4000);
        const auto isCard = [](const TrackRow& row) { return Is(row, RowType::Item) && row.Item == Voucher; };
        const int card = FindRow(Bill, isCard);
        // The search gives a negative number when there is no such row, so the test stops before
        // using it as an index.
        ASSERT_GE(card, 0);
        EXPECT_EQ(Bill.Row[card].Quantity, 2);
        // Checking again must find the cards settled, or the unused part would be charged a second
        // time.
        EXPECT_EQ(Bill_CheckPayments(Keys, document), PaymentCheck::Ready);
        EXPECT_EQ(Bill.RunningTotal, 4000) << "settled once";
    }
    Reset();
    Sell(Voucher), Sell(Coffee);
    // The coffee is 1.20, but the card makes 20.00 due, so 5.00 isn't enough.
    Entry.Number = 500;
    EXPECT_EQ(Bill_PayEnteredAmount(Keys), PaymentResult::Nothing) << "enough for the coffee only";
}

TEST_F(Payments, ARegularHasHisDiscountAsLongAsHisBillHasRoom) {
    // The largest number of lines that still leaves room for the discount.
    constexpr int room = JoinedRows - 2;
    Shop.Put<CustomerRecord>(7, "Rossi", [](auto& customer) { customer.Discount = 1000; });
    for (const int lines : {room, room + 1}) {
        Reset();
        for (int i = 0; i < lines; ++i) Sell(Steak);
        Event.KeyId = 7;
        EXPECT_EQ(Reg_AssignCustomer(Keys), lines == room ? Assigned::Yes : Assigned::DiscountDoesNotFit);
        // With the discount a steak is 16.20. One line more and the whole bill stays at 18.00 a
        // steak, with a message instead of a discount on some of the lines.
        EXPECT_EQ(Bill.RunningTotal, lines == room ? lines * 1620 : lines * 1800);
        EXPECT_EQ(Said.empty(), lines == room);
    }
}

TEST_F(Payments, PointsPayForALongBillToo) {
    constexpr uint16_t card = 3;
    Shop.Put<CardRecord>(card, "Card", [](auto& fidelity) { fidelity.Type = CardType::Fidelity; });
    ASSERT_TRUE(CardBalances_Start() && Card_AddPoints(card, 5));
    // More lines than a customer's discount allows, yet the points must still work. Five points
    // take 5.00 off, so a point is worth 1.00.
    for (int i = 0; i < JoinedRows; ++i) Sell(Steak);
    Bill.PromotionCard = card;
    EXPECT_TRUE(Fidelity_OfferDiscount(Keys));
    EXPECT_EQ(Bill.RunningTotal, JoinedRows * 1800 - 500);
}

TEST_F(Payments, WithVatOnTopPointsTakeNoMoreOffThanIsSoldAndPaid) {
    constexpr uint16_t card = 3;
    Shop.Settings([](SetupRecord& settings) {
        settings.TaxExcluded = 1;
        settings.VatRates[0] = 1000;
    });
    Shop.Put<CardRecord>(card, "Card", [](auto& fidelity) { fidelity.Type = CardType::Fidelity; });
    ASSERT_TRUE(CardBalances_Start());
    int32_t points = 0;
    // The steak is 18.00 net and 19.80 with VAT. Five points leave 13.00 net, or 14.30. Nineteen
    // points would be 19.00, less than the gross but more than the net, so they stop at 18.00 and
    // nothing is left to pay.
    for (const auto& [has, total] : {std::pair(5, 1430), {19, 0}}) {
        Reset();
        // Adds just what is missing to reach the wanted balance: 5 at first, then 14. That works
        // because the first bill, which isn't closed, leaves the points on the card.
        ASSERT_TRUE(Card_AddPoints(card, static_cast<uint16_t>(has - std::exchange(points, has))));
        Sell(Steak);
        Bill.PromotionCard = card;
        // The key that takes the payment applies the points first, so the cheque is for the
        // lowered total, even when that is zero.
        EXPECT_EQ(Pay(Cheque), PaymentResult::Added);
        EXPECT_EQ(Bill.RunningTotal, total);
        EXPECT_EQ(Bill.PaidTotal, total);
        EXPECT_EQ(Bill.VoucherExcess, 0);
    }
}

TEST_F(Payments, ACustomerBringsDiscountAndVatAndTakesThemAway) {
    Shop.Put<CustomerRecord>(7, "Rossi", [](auto& customer) { customer.Discount = 1000, customer.TaxIndex = 2; });
    // 8 lies behind the last VAT code, so this customer brings none of his own.
    Shop.Put<CustomerRecord>(8, "Bianchi", [](auto& customer) { customer.TaxIndex = 8; });
    Sell(Steak);
    Event.KeyId = 7;
    EXPECT_EQ(Reg_AssignCustomer(Keys), Assigned::Yes);
    EXPECT_EQ(Bill.RunningTotal, 1620);
    EXPECT_EQ(Bill.VatOverride, 2);
    Event.KeyId = 8;
    EXPECT_EQ(Reg_AssignCustomer(Keys), Assigned::Yes);
    // The second customer replaces the first: the 10 % is gone and so is his VAT code.
    EXPECT_EQ(Bill.RunningTotal, 1800);
    EXPECT_EQ(Bill.VatOverride, NoVat);
    Event.KeyId = 9;
    EXPECT_EQ(Reg_AssignCustomer(Keys), Assigned::NotFound);
    // An unknown number also removes the customer who was there, and the steak's row is the one
    // that remains.
    EXPECT_EQ(Bill.Customer, 0);
    EXPECT_EQ(Bill.RowCount, 1);
}

TEST_F(Payments, CashIsRoundedToTheSmallestCoinAndPaidAtOnce) {
    // In this region cash goes to the nearest 5 cents, up as well as down: 23.43 becomes 23.45.
    Shop.Settings([](SetupRecord& settings) { settings.Country = Region::Australia; });
    for (const uint32_t typed : {0u, 2500u}) {
        Reset();
        Sell(Steak), Bill.Row[0].Amount = 2343;
        Track_Recompute(Bill);
        EXPECT_EQ(Pay(Cash, typed), PaymentResult::Added);
        EXPECT_EQ(Bill.RunningTotal, 2345);
        // Without a typed amount the key pays the rounded total. A typed 25.00 is booked as given.
        EXPECT_EQ(Bill.PaidTotal, typed ? 2500 : 2345);
    }
    Reset();
    // One line less than JoinedRows, with the first at 18.23. The total must still be rounded up
    // by 2 cents, so a long bill has room for the rounding.
    for (int i = 1; i < JoinedRows; ++i) Sell(Steak); // a large party's
    Bill.Row[0].Amount = 1823;
    EXPECT_EQ(Pay(Cash), PaymentResult::Added);
    EXPECT_EQ(Bill.PaidTotal, 1800 * 199 + 25);
    Reset();
    Sell(Steak), Bill.Row[0].Amount = 2342;
    Track_Recompute(Bill);
    Event.KeyId = Receipt;
    // 23.42 is rounded down to 23.40, so this amount pays the bill although it is 2 cents short of
    // the sum of the items.
    Entry.Number = 2340;
    EXPECT_EQ(Bill_PayEnteredAmount(Keys), PaymentResult::Added) << "the guest has no coin for the rest";
    EXPECT_EQ(Bill.PaidTotal, 2340);
}

TEST_F(Payments, WhatIsLeftBehindAnotherPaymentIsRoundInCash) {
    Shop.Settings([](SetupRecord& settings) { settings.Country = Region::Australia; });
    const struct {
        uint16_t First;
        uint32_t Amount;
        int32_t Total;
    } cases[] = {{Cheque, 1001, 3546}, {Cash, 1000, 3545}};
    // Both items make 35.45. Behind a cheque of 10.01 the rest is 25.44, which is rounded to
    // 25.45, so the total becomes 35.46. Behind 10.00 in cash the rest is 25.45 already, and no
    // cent of rounding from the first payment may remain.
    for (const auto& [first, amount, total] : cases) {
        for (const bool isTyped : {false, true}) {
            Reset();
            Sell(Steak), Bill.Row[0].Amount = 1744;
            Track_Recompute(Bill);
            Pay(first, amount);
            // Set again after the payment, so that the entry stands for an item when the second
            // steak is sold.
            Entry.RowType = static_cast<uint8_t>(RowType::Item);
            // Looked up from the end, because the bill now also holds a payment and the new line's
            // index isn't fixed.
            Sell(Steak), Bill.Row[FindRowBack(Bill, LineRows)].Amount = 1801;
            Track_Recompute(Bill);
            Event.KeyId = Receipt;
            // 25.45 in both cases, the rounded rest. Typed in front of the document key or paid
            // with the cash key, it must come to the same.
            Entry.Number = static_cast<uint32_t>(total) - amount;
            EXPECT_EQ(isTyped ? Bill_PayEnteredAmount(Keys) : Pay(Cash), PaymentResult::Added);
            EXPECT_EQ(Bill.RunningTotal, total);
            EXPECT_EQ(Bill.PaidTotal, total);
        }
    }
}
