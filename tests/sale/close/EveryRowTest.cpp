// Whatever can carry money on a bill is sold, cancelled and refunded, and the books agree each time.
#include "Repeats.h"
#include "bill/RowOrder.h"
#include "data/bill/RowMarks.h"
#include "data/items/Composition.h"
#include "data/records/Currencies.h"
#include "data/records/Menus.h"
#include "data/records/Promotions.h"
#include "history/Cancellation.h"
#include "sale/bill/RowSelection.h"
#include "sale/close/BookTotals.h"
#include "sale/close/OtherCloses.h"
#include "sale/order/OfferedRows.h"
#include "sale/order/SecondTotal.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/PromotionEngine.h"
#include "sale/promotions/Promotions.h"

#include <random>

namespace {

using namespace BookTotals;

// Entries has to fit Key, Append, Pay and Assign, through which the steps below ring up a bill;
// the numbers in the enums are the record numbers under which the constructor stores what they
// need.
struct Bistro : ClosingShop {
    // Counting goes on from 10, so Combo is 11, Pair 12, Cheese 13 and Stamp 14.
    enum : uint16_t { Lunch = 10, Combo, Pair, Cheese, Stamp };                  // items
    enum : uint16_t { With = 1, Without = 3, Large, Small, Half, Double, Kilo }; // modifiers
    enum : uint16_t { Bread = 11, Service, Staff };                              // discounts and charges
    enum : uint16_t { Cheque = 5, Dollars, MealVoucher };
    // These have to equal the numbers at the head of the rules in PutPromotions, since the steps
    // ask for a promotion by number.
    enum : uint16_t { Saving = 1, OneMore, OffTheTotal, NewPrice };
    enum : uint16_t { Regular = 2, Embassy };

    Bistro() {
        // Serve refunds through Reg_CloseOnServerKey, which prints on this document.
        Settings([](SetupRecord& settings) { settings.RefundDocument = Receipt; });
        // Without this right the waiter's refund at the end of Serve would be refused.
        Put<WaiterRecord>(Anna, "Anna", [](auto& waiter) { waiter.Refund = 1; });
        PutItems();
        PutChanges();
        PutPromotions();
        Put<CurrencyRecord>(1, "USD", [](auto& dollar) { dollar.Rate = 1100; });
        // The chained assignment sets both fields to 1, so this payment is cash and in currency 1,
        // the USD record written just above.
        Put<PaymentRecord>(Dollars, "Dollars", [](auto& payment) { payment.IsCash = payment.Currency = 1; });
        Put<PaymentRecord>(MealVoucher, "Lunch", [](auto& payment) { payment.Company = 1, payment.Price = 900; });
        Put<CustomerRecord>(Regular, "Regular", [](auto& guest) { guest.Discount = 750, guest.TaxIndex = 8; });
        Put<CustomerRecord>(Embassy, "Embassy", [](auto& guest) { guest.TaxIndex = 2; });
    }
    // Saving an empty list takes back the rules that PutPromotions saved, so they don't outlast
    // this shop.
    ~Bistro() { PromotionRules_Save({}); }

    // Fills the entry, adds the line and clears the entry again, so nothing typed for one line
    // reaches the next. Quantity and Modifier are not touched before the line is added, which lets
    // the covers step and Condiment set them beforehand.
    void Key(LineKind kind, uint16_t record, uint32_t number = 0, uint32_t price = 0) {
        Entry.Record = record, Entry.Number = number, Entry.Price = price;
        Order_AddLineChecked(Keys, kind);
        Reg_ResetEntry(Entry);
    }
    void Condiment(uint16_t modifier) {
        Entry.Modifier = modifier;
        Key(LineKind::Condiment, 1);
    }
    // Of a kind that only a dialogue makes.
    void Append(RowType type, uint16_t item, bool isPart = false) {
        // Sold supplies an ordinary row for the item; the lines below turn it into the wanted
        // kind. A combo's head keeps the amount it got here.
        TrackRow row = Sold(item);
        row.Type = type;
        // The head of a combo and its parts are both linked, a pair or triple is not. The parts
        // must be appended right after their head.
        row.LinkGroup = isPart || type == RowType::ComboMenu;
        row.MenuPosition = row.Attached = isPart;
        // Parts cost nothing but for the Chardonnay, which adds 150 to the price of the combo.
        if (isPart) row.Amount = item == Chardonnay ? 150 : 0;
        InsertRows(Bill, Bill.RowCount, {&row, 1});
        Track_Recompute(Bill);
    }
    void MarkLastLine() {
        Bill.ViewTop = 0;
        // FindRowBack looks for the last row that is a line; a negative answer becomes row 0, so
        // the index stays valid.
        Track_MarkRow(Bill, std::max(FindRowBack(Bill, LineRows), 0), false, MarkUnit::Menu);
    }
    // The payment is named by the key of the event and only the amount by the entry, unlike in
    // Key, where the entry holds both.
    void Pay(uint16_t payment, uint32_t amount) {
        Event.KeyId = payment, Entry.Number = amount;
        Bill_AddPayment(Keys);
        Reg_ResetEntry(Entry);
    }
    void Assign(uint16_t customer) {
        Entry.Number = customer;
        Reg_AssignCustomer(Keys);
    }

private:
    void PutItems() {
        const auto put = [&](uint16_t number, const char* name, PluType type, int32_t price) {
            Put<PluRecord>(number, name, [&](PluRecord& item) {
                item.Type = type, item.Prices[0] = price, item.GroupIndex = 2;
                // Only the cheese is sold by weight and only the stamp is free of tax, so one step
                // each is enough to reach those cases.
                item.Weight = number == Cheese, item.TaxFree = number == Stamp;
            });
        };
        put(Lunch, "Lunch", PluType::Menu, 1999);
        put(Combo, "Combo", PluType::ComboMenu, 1750);
        put(Pair, "Half and half", PluType::Multiple, 1111);
        put(Cheese, "Cheese", PluType{}, 3290);
        put(Stamp, "Stamp", PluType{}, 139);
        CPluCursor lunch;
        // The composition is stored through a cursor that stands on the menu, so the menu's record
        // must have been written before.
        lunch.Read(Lunch);
        EXPECT_TRUE(Composition_Store(lunch, {{{.Parts = {{Salad}, {Chardonnay}, {Water}}}}}));
        DayMenuRecord today{};
        today.FixedPrice = 1, today.Group = 3, today.TaxIndex = 1;
        // Record 1 is the one that the day menu step names in its Key call.
        Table_Write(1, today);
    }
    void PutChanges() {
        const auto modifier = [&](uint16_t number, ModifierType type, bool isAmount, int value) {
            Put<ModifierRecord>(number, "Changed", [&](ModifierRecord& record) {
                record.Type = type, record.IsAmount = isAmount;
                // The sign of the value is stored apart from its size: -35 becomes ReducePrice set
                // and Value 35, while 85 leaves ReducePrice clear.
                record.ReducePrice = value < 0, record.Value = std::abs(value);
            });
        };
        modifier(With, ModifierType::Condiments, true, 85);
        modifier(Without, ModifierType::Condiments, true, -35);
        modifier(Large, ModifierType::Item, true, 125);
        modifier(Small, ModifierType::Item, true, -45);
        modifier(Half, ModifierType::Item, false, -3333);
        modifier(Double, ModifierType::Item, false, 7500);
        modifier(Kilo, ModifierType::Measure, true, 1000);
        Put<DiscountChargeRecord>(Bread, "Bread", [](auto& cover) { cover.IsCover = 1, cover.Value = 175; });
        Put<DiscountChargeRecord>(Service, "Service", [](auto& charge) { charge.Value = 1250; });
        Put<DiscountChargeRecord>(Staff, "Staff", [](auto& off) { off.IsDiscount = 1, off.Value = 1500; });
    }
    void PutPromotions() {
        PromotionRuleList rules;
        for (const char* rule : {"1;X;P5Q=2;%m50;", "2;X;P1Q=1;Dm0;", "3;X;P3Q=1;%@10;", "4;X;P6Q]1;$*150;"}) {
            // A rule text that can't be parsed makes value() throw, so a mistake in the list shows
            // at once and not as a promotion that does nothing.
            rules.push_back(PromotionRule_Parse(rule).value());
            // A rule alone is not enough: a promotion record of the same number is written beside
            // it and made active.
            Put<PromotionRecord>(rules.back().Number, "Offer", [](auto& promotion) { promotion.Active = 1; });
        }
        PromotionRules_Save(rules);
    }
};

// Do is a plain function pointer, so a step can capture nothing and works on the shop alone. Name
// ends up in the trace of a failed bill.
struct BillStep {
    const char* Name;
    void (*Do)(Bistro&);
};

// Steps that put something sold on the bill. The test takes them in turn by the guest's number, so
// a new one is covered as soon as it stands here, provided there are at least as many guests as
// steps.
const BillStep SoldSteps[] = {
    {"item", [](Bistro& s) { s.Sell(Bistro::Chardonnay, 3); }},
    {"untaxed item", [](Bistro& s) { s.Sell(Bistro::Stamp); }},
    {"department", [](Bistro& s) { s.Key(LineKind::Group, 1, 0, 777); }},
    {"day menu", [](Bistro& s) { s.Key(LineKind::DayMenu, 1, 0, 2150); }},
    {"menu", [](Bistro& s) { s.Sell(Bistro::Lunch, 2); }},
    {"combo",
     [](Bistro& s) {
         // The head goes first and its two parts follow; isPart links them to it.
         s.Append(RowType::ComboMenu, Bistro::Combo), s.Append(RowType::Item, Bistro::Salad, true),
             s.Append(RowType::Item, Bistro::Chardonnay, true);
     }},
    {"pair", [](Bistro& s) { s.Append(RowType::PairItem, Bistro::Pair); }},
    {"triple", [](Bistro& s) { s.Append(RowType::TripleItem, Bistro::Pair); }},
    {"weight", [](Bistro& s) { s.Sell(Bistro::Cheese), s.Key(LineKind::Modifier, 0, Bistro::Kilo, 237); }},
    {"condiments",
     [](Bistro& s) { s.Sell(Bistro::Salad, 2), s.Condiment(Bistro::With), s.Condiment(Bistro::Without); }},
    {"modifiers",
     [](Bistro& s) {
         // All four modifiers fall on the same line of three, so increases, reductions, amounts
         // and rates are combined on one row.
         s.Sell(Bistro::Salad, 3);
         for (const uint16_t n : {Bistro::Large, Bistro::Small, Bistro::Half, Bistro::Double})
             s.Key(LineKind::Modifier, 0, n);
     }},
    {"saving", [](Bistro& s) { s.Sell(Bistro::Tart, 2), Promotions_RunChosen(s.Keys.Bill, Bistro::Saving); }},
    {"one more", [](Bistro& s) { s.Sell(Bistro::Espresso), Promotions_RunChosen(s.Keys.Bill, Bistro::OneMore); }},
    {"off the total",
     [](Bistro& s) { s.Sell(Bistro::Entrecote), Promotions_RunChosen(s.Keys.Bill, Bistro::OffTheTotal); }},
    {"new price", [](Bistro& s) { s.Sell(Bistro::Water, 2), Promotions_RunChosen(s.Keys.Bill, Bistro::NewPrice); }},
};
// Steps that alter what is already on the bill, so they need a line before them. Those for the
// subtotal key a Subtotal line first, which makes the adjustment after it count for the bill so
// far. Covers sets the quantity by hand because Key has no parameter for it.
const BillStep ChangeSteps[] = {
    {"percent off", [](Bistro& s) { s.Key(LineKind::PercentDiscount, 1, 13); }},
    {"amount off", [](Bistro& s) { s.Key(LineKind::FixedDiscount, 1, 57); }},
    {"percent on", [](Bistro& s) { s.Key(LineKind::PercentSurcharge, 2, 7); }},
    {"amount on", [](Bistro& s) { s.Key(LineKind::FixedSurcharge, 2, 91); }},
    {"percent off the subtotal",
     [](Bistro& s) { s.Key(LineKind::Subtotal, 0), s.Key(LineKind::PercentDiscount, 1, 17); }},
    {"amount off the subtotal", [](Bistro& s) { s.Key(LineKind::Subtotal, 0), s.Key(LineKind::FixedDiscount, 1, 33); }},
    {"amount on the subtotal",
     [](Bistro& s) { s.Key(LineKind::Subtotal, 0), s.Key(LineKind::FixedSurcharge, 2, 101); }},
    {"covers",
     [](Bistro& s) { s.Entry.Quantity = 3, s.Key(LineKind::Covers, Bistro::Bread), Track_GroupRowsByCourse(s.Bill); }},
    {"offered", [](Bistro& s) { s.MarkLastLine(), Track_ChangeTotal(s.Bill, false); }},
    {"wasted", [](Bistro& s) { s.MarkLastLine(), Row_OfferQuantity(s.Bill, 0, 2); }},
};
// These come last on a bill, since the payments are worked out from RunningTotal as it then
// stands. With a total of 2450, "change" pays 2890 and expects 440 back; a line added after that
// would upset the sum.
const BillStep EndSteps[] = {
    {"service", [](Bistro& s) { Track_AddChargeRow(s.Bill, Bistro::Service); }},
    {"staff", [](Bistro& s) { Track_AddChargeRow(s.Bill, Bistro::Staff); }},
    {"regular", [](Bistro& s) { s.Assign(Bistro::Regular); }},
    {"embassy", [](Bistro& s) { s.Assign(Bistro::Embassy); }},
    {"all offered", [](Bistro& s) { Track_ChangeTotal(s.Bill, false); }},
    {"own use", [](Bistro& s) { Track_ChangeTotal(s.Bill, true); }},
    {"change", [](Bistro& s) { s.Pay(PaymentCash, s.Bill.RunningTotal + 440); }},
    {"change and a tip",
     [](Bistro& s) {
         // The unary plus makes a plain value of Change for std::min to compare with 100. With 440
         // to give back, 100 stays as the tip.
         s.Pay(PaymentCash, s.Bill.RunningTotal + 440), s.Bill.VoucherExcess = std::min(+s.Bill.Change, 100);
     }},
    {"tip on a cheque", [](Bistro& s) { s.Pay(Bistro::Cheque, s.Bill.RunningTotal + 200); }},
    {"dollars", [](Bistro& s) { s.Pay(Bistro::Dollars, 2 * s.Bill.RunningTotal); }},
    {"meal voucher",
     [](Bistro& s) {
         // Bills up to 900, the price in the voucher's record, are left unpaid by this step, so
         // the voucher is not worth more than the bill.
         if (s.Bill.RunningTotal > 900) s.Pay(Bistro::MealVoucher, 0);
     }},
};

// Signed rows are those of the paper, however the document folds them.
struct ReceiptForm {
    const char* Name;
    // IsVatOnTop goes into the settings of the shop, the other two into the receipt's document
    // record; the fixture's constructor does both.
    bool IsVatOnTop = false, ItemsOnly = false;
    uint8_t Consolidate = 0;
};
// GoogleTest finds this by argument-dependent lookup and PrintToStringParamName makes the test's
// name from it. Names must therefore be unique and consist of letters, digits or underscores.
void PrintTo(const ReceiptForm& form, std::ostream* out) { *out << form.Name; }

class EveryRow : public testing::TestWithParam<ReceiptForm> {
protected:
    EveryRow() {
        Shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = GetParam().IsVatOnTop; });
        Shop.AddDocument(Bistro::Receipt, "Receipt", [](DocumentRecord& document) {
            document.ItemsOnly = GetParam().ItemsOnly;
            document.Consolidate = GetParam().Consolidate;
        });
    }

    // Builds a bill from the steps, closes it, compares the books, cancels it and expects them
    // empty. A bill without customer, payment or free rows is then sold again and refunded. It
    // relies on the books being empty at the start and leaves them so, which is why one shop can
    // serve many guests in a row.
    void Serve(const std::vector<BillStep>& steps) {
        std::string story;
        for (const BillStep& step : steps) {
            story += std::string(step.Name) + ", ";
            step.Do(Shop);
            // Some steps write to the bill directly, and later ones read RunningTotal, so the sums
            // are brought up to date after each step.
            Track_Recompute(Shop.Bill);
        }
        SCOPED_TRACE(story + RowsOf(Shop.Bill));
        // Closing begins a new bill in Shop.Bill, so the rows needed for the second sale and the
        // refund are copied now.
        TrackRecord returned = Shop.Bill;
        const int32_t total = Shop.Bill.RunningTotal;
        int32_t covers = 0; // are of no group
        for (const TrackRow& row : Rows(Shop.Bill))
            covers += Is(row, RowType::Covers) && !row.SecondTotal ? row.Amount : 0;
        // Covers and VAT added on top belong to no group. With a total of 2975, of which 525 are
        // covers and no VAT is added, the groups must come to 2450.
        const int32_t inGroups = total - covers - Shop.Bill.AddedVat;
        // Reductions can outweigh what was sold. Such a bill must be refused, and it is thrown
        // away by hand because a refused close keeps it for the next guest.
        if (total < 0) {
            EXPECT_EQ(Shop.Close(), Finalised::No);
            return Track_New(Shop.Bill, Shop.Entry);
        }
        // ASSERT_EQ leaves only this lambda, not Serve. The checks after it still run, and the
        // loop over the guests stops because of the failure.
        const auto sell = [&] {
            ASSERT_EQ(Shop.Close(), Finalised::Yes);
            ExpectInAllBooks(total);
            const StatFile groups(StatFolder(), StatKind::Group);
            // The row behind the last group collects what could not be spread over the groups;
            // without it the sum would fall short.
            const int32_t unspread = groups.Row(Stat_Entries(StatKind::Group) + 1, 0).Amount();
            EXPECT_EQ(AmountOfAll(StatKind::Group) + unspread, inGroups);
        };
        sell();
        // Counted once although the bill may be sold twice: the second sale and its refund cancel
        // each other out on paper.
        OnPaper += total; // its cancellation is not printed here
        JournalDocEntry sold = JournalList_Fill(Journal::Main, 1).at(0);
        TrackRecord readBack = sold.Bill;
        // Adding up the journalled rows anew must give the stored total, or the journal has lost
        // something that the sum depends on.
        Track_Recompute(readBack);
        EXPECT_EQ(sold.Bill.RunningTotal, total);
        EXPECT_EQ(readBack.RunningTotal, total);
        // A different price level during the cancellation shows whether it takes back the amounts
        // of the sale or looks prices up again. It is set back at once so that the second sale has
        // the usual prices.
        SystemData.PriceLevel = 1; // the happy hour has begun
        EXPECT_TRUE(Journal_CancelDocument(sold, {Bistro::Anna}));
        SystemData.PriceLevel = 0;
        ExpectEmptyBooks("cancelled");
        if (returned.Customer || returned.PaidTotal || AnyRow(returned, Row_IsFree))
            return; // refunds give back cash that was paid

        // The cancellation emptied the books, so the same bill is sold once more to give the
        // refund something to take back.
        Shop.Bill = returned;
        sell();
        Shop.Bill = returned;
        EXPECT_TRUE(Reg_CloseOnServerKey(Shop.Keys));
        Track_New(Shop.Bill, Shop.Entry);
        // The refund stands in the journal with the positive total of the sale, though it lowers
        // the statistics.
        EXPECT_EQ(JournalList_Fill(Journal::Main, 1).at(0).Bill.RunningTotal, total);
        ExpectEmptyBooks("refunded");
    }

    // The audited, counted and paid sums are got in separate ways and must agree. Tax is compared
    // rate by rate.
    static void ExpectInAllBooks(int64_t total) {
        const BookSums audited = Audited();
        EXPECT_EQ(audited.Total, total);
        EXPECT_EQ(Counted().Total, total);
        EXPECT_EQ(Paid(), total);
        const StatFile taxes(StatFolder(), StatKind::Tax);
        for (uint16_t code = 0; code < 3; ++code) {
            const auto vat = audited.VatByRate.find(::Setup().VatRates[code]);
            // Codes 0 to 2 stand in rows 1 to 3 of the statistics. A rate missing from the audited
            // sums was not used, so its row must be 0.
            EXPECT_EQ(taxes.Row(code + 1, 0).Amount(), vat == audited.VatByRate.end() ? 0 : vat->second) << code;
        }
    }

    static void ExpectEmptyBooks(const char* when) {
        using enum StatKind;
        SCOPED_TRACE(when);
        ExpectInAllBooks(0);
        // Every record is looked at by itself, since a surplus on one entry and a lack on another
        // would vanish in a sum.
        for (const StatKind kind : {Item, Group, Discount, Condiment, Promotion, Tax, TaxOffered, Payment, Terminal}) {
            const StatFile file(StatFolder(), kind);
            for (const StatRow& row : file.Rows(0))
                for (int i = 0; i < std::ssize(row.Records); ++i)
                    EXPECT_EQ(std::pair(row.Quantity(i), row.Amount(i)), std::pair(0, 0))
                        << "statistics " << static_cast<int>(kind) << ", entry " << row.Key;
        }
    }

    Bistro Shop;
    int64_t OnPaper = 0;
};

TEST_P(EveryRow, IsSoldCancelledAndRefundedInAllBooks) {
    // A fixed seed with a plain modulo gives the same bills on every platform, which the
    // distributions of the standard library don't promise; a failure can thus be repeated.
    std::mt19937 random(3);
    const auto any = [&](std::span<const BillStep> steps) { return steps[random() % steps.size()]; };
    // The first value is 22, twice the eleven end steps, because only odd guests get one.
    const size_t guests = Repeats(2 * std::size(EndSteps), 300);
    // After a failure the books may no longer be empty, and the bills that follow would fail for
    // that reason alone.
    for (size_t guest = 0; guest < guests && !HasFailure(); ++guest) {
        std::vector<BillStep> steps;
        // Up to two extra lines come first, so the steps taken in turn also meet bills that
        // already have rows.
        for (size_t lines = random() % 3; lines > 0; --lines) {
            steps.push_back(any(SoldSteps));
            if (random() % 2) steps.push_back(any(ChangeSteps));
        }
        steps.push_back(SoldSteps[guest % std::size(SoldSteps)]);
        steps.push_back(ChangeSteps[guest % std::size(ChangeSteps)]);
        if (random() % 3 == 0) steps.push_back(any(ChangeSteps));
        // Halving the number steps through the list one by one: guest 1 takes entry 0, guest 3
        // entry 1 and guest 21 entry 10.
        if (guest % 2) steps.push_back(EndSteps[guest / 2 % std::size(EndSteps)]);
        Serve(steps);
    }
    EXPECT_EQ(Printed().Total, OnPaper);
}

TEST_P(EveryRow, ASurchargeOnAnOfferedBillIsPaid) {
    Shop.Sell(Bistro::Salad);
    Track_ChangeTotal(Shop.Bill, false);
    Shop.Key(LineKind::Subtotal, 0);
    Shop.Key(LineKind::FixedSurcharge, AdjustmentSurcharge, 101);
    // Makes sure that the surcharge is still owed after the dish was offered; with a total of 0
    // the check in Serve would prove little.
    ASSERT_GE(Shop.Bill.RunningTotal, 101);
    // Without steps Serve takes the bill as it has been prepared here.
    Serve({});
}

INSTANTIATE_TEST_SUITE_P(Books, EveryRow,
                         testing::Values(ReceiptForm{"Plain"}, ReceiptForm{"VatOnTop", true},
                                         ReceiptForm{"ItemsOnly", false, true}, ReceiptForm{"ByItem", false, false, 1},
                                         ReceiptForm{"ByGroup", false, false, 2}),
                         testing::PrintToStringParamName());

} // namespace
