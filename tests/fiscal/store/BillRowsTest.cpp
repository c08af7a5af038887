/*
 * Checks the rows that a bill turns into for the fiscal file. Each test builds bills in memory,
 * changes single fields, asks for the body, tax or head rows and compares chosen columns as text.
 * A shop is set up first, since names such as Dollars or Student come from its records and not
 * from the bill.
 */
#include "bill/VatTotals.h"
#include "data/records/Currencies.h"
#include "data/records/Modifiers.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/store/BillDocument.h"

#include <gtest/gtest.h>

namespace {

// The row comes by value, so the changed copy can stand inside a table of cases and the caller's
// row stays as it is.
TrackRow With(TrackRow row, auto change) {
    change(row);
    return row;
}

// Fields are joined by single spaces, and spaces at the end are dropped. An empty field inside the
// line still leaves its space: two empty ones between 0,00 and 5,00 give three spaces.
std::string Said(const FiscalRow& row, std::initializer_list<FiscalColumn> columns) {
    std::string text;
    for (const FiscalColumn column : columns) text.append(row[column].View()) += ' ';
    while (text.ends_with(' ')) text.pop_back();
    return text;
}

// Letter, description, quantity, unit price without and with VAT, total, tax index, total without VAT, operation
std::string BodyOf(const TrackRecord& bill, FiscalKind kind = FiscalKind::Sale) {
    using enum FiscalColumn;
    std::string text;
    for (const FiscalRow& row : FiscalRows_OfBill(bill, kind, "")) {
        if (row[RowLetter] == "T") continue;
        text += Said(row, {RowLetter, Description, Quantity, UnitPriceNet, UnitPrice, RowTotal, TaxIndex, RowNet,
                           RowOperation}) +
                '\n';
    }
    return text;
}

// The rows go in before Track_Recompute so that the totals are worked out from them. One cover is
// set because a bill without covers is a case of its own, tested further down.
TrackRecord Paid(std::vector<TrackRow> rows) {
    TrackRecord bill = ClosedBill({}, 1);
    SetRows(bill, rows);
    Track_Recompute(bill);
    bill.Covers = 1;
    return bill;
}

} // namespace

TEST(FiscalBillRows, TellWhatWasSoldAndPaid) {
    FiscalShop shop;
    shop.Put<CurrencyRecord>(1, "", [](CurrencyRecord& dollar) {
        Stringx("USD").CopyTo(dollar.Name, '\0');
        dollar.Rate = 1100;
    });
    shop.Put<PaymentRecord>(8, "Dollars", [](PaymentRecord& payment) { payment.Currency = 1; });
    shop.Put<PluRecord>(50, "Billiards", [](PluRecord& game) { game.Prices[0] = 20, game.Prices[1] = 8; });
    shop.Put<ModifierRecord>(9, "Student", [](ModifierRecord& list) {
        list.Type = ModifierType::PriceLevel;
        // Price level 2 is Prices[1], counted from one: the student's game reads 0,08 a minute
        // instead of 0,20.
        list.Value = 2;
    });
    // Amounts are in cents. In the first case 3,00 at 20 % leaves 2,50 without VAT; the discount
    // takes quantity 3 and tax index 1 from the item before it, so 1,00 off makes 0,33 for each.
    // Where 20,00 is paid for 5,00, the change gets a row of its own with 15,00.
    const struct {
        const char* What;
        std::vector<TrackRow> Rows;
        const char* Expected;
    } cases[] = {
        {"a discount belongs to the item before it",
         {Item(1, 3), Row(RowType::FixedDiscount, 7, 100)},
         "A Item 3 0,83 1,00 3,00 1 2,50 d\n- 5 % off 3 0,28 -0,33 -1,00 1 0,83 d\n"},
        {"offered items show no amounts",
         {With(Item(1), [](TrackRow& row) { row.OfferReason = 1; }),
          With(Item(2), [](TrackRow& row) { row.SecondTotal = 1; })},
         "A Item 1 0,00 0,00 0,00 1 0,00 w\nA Item 1 0,00 0,00 0,00 2 0,00 o\n"},
        {"change is given back",
         {Item(5), Row(RowType::Payment, BillShop::Cash, 2000)},
         "A Item 1 5,00 5,00 5,00 5 5,00 d\nP Cash 1 0,00 20,00 20,00 0 0,00 d\nR RENDU 1 0,00 15,00 15,00 0 0,00 d\n"},
        {"an amount off the whole bill",
         {Item(5), Row(RowType::Subtotal, 0), Row(RowType::Promotion, BillItem::RecordDiscount, 50, 7)},
         "A Item 1 5,00 5,00 5,00 5 5,00 d\nS Sub-Total   1 0,00 5,00 5,00 0 0,00 d\n"
         "- Discount 1 0,00 -0,25 -0,25 0 0,00 d\n"},
        {"foreign money is counted as it is",
         {Item(5), With(Row(RowType::Payment, 8, 500), [](TrackRow& row) { row.ForeignAmount = 550; })},
         "A Item 1 5,00 5,00 5,00 5 5,00 d\nP Dollars 1 0,00 5,50 5,50 0 0,00 d\n"},
        {"what was sold stays, though its record is gone",
         {Row(RowType::Item, 55, 300)},
         "A PLU 55 1 2,50 3,00 3,00 1 2,50 d\n"},
        {"who pays a sixth of a lane reads what a minute cost when they played",
         {With(Row(RowType::Item, 1, 667),
               [](TrackRow& row) {
                   row.Timed = row.Shared = row.Portions = 1;
                   // One part of six: 6,67 times 6 is about 40,00, which over 80 minutes is the
                   // expected 0,50 a minute.
                   row.PortionsTaken = 6;
                   // Hours times 100 plus minutes, so 120 reads 1h20.
                   row.StartTime = 120;
               })},
         "A Item (1h20 0,50/m) 1 5,56 6,67 6,67 1 5,56 d\n"},
        {"a game goes on that students may pay in parts",
         {With(Row(RowType::Item, 50),
               [](TrackRow& row) { row.Timed = row.TimerRuns = row.Shared = 1, row.StartTime = 1905; }),
          Row(RowType::ItemSurcharge, 9)},
         "A Billiards (19h05 0,08/m) 1 0,00 0,00 0,00 1 0,00 d\nM Student 1 0,00 0,00 0,00 1 0,00 d\n"},
        {"texts and courses are not written", {Row(RowType::Course, 2), Row(RowType::Info, 0)}, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(BodyOf(Paid(c.Rows)), c.Expected) << c.What;
    const TrackRecord foreign =
        Paid({With(Row(RowType::Payment, 8, 500), [](TrackRow& row) { row.ForeignAmount = 550; })});
    EXPECT_EQ(FiscalRows_OfBill(foreign, FiscalKind::Sale, "")[0][FiscalColumn::Currency], "USD");
}

TEST(FiscalBillRows, TellWhatWasTakenBack) {
    const FiscalShop shop;
    TrackRecord bill = Paid({Item(1)});
    bill.EventCount = 3;
    // The round comes before its events and carries the operator: the voided item is expected to
    // name operator 4, though its own event doesn't.
    bill.Events[0].IsRound = 1;
    bill.Events[0].Operator = 4;
    // std::ref lets the loop change the events inside the bill; a braced list of plain events
    // would hold copies.
    for (OrderEvent& event : {std::ref(bill.Events[1]), std::ref(bill.Events[2])}) {
        event.Type = static_cast<uint32_t>(RowType::Item);
        event.Item = event.Quantity = 2;
        event.Amount = 400;
        event.VatCode = 1;
    }
    bill.Events[1].Registered = 1; // with an earlier document
    bill.VoidCount = 1;
    bill.Voids[0] = {RowType::Item, 1, 3, 300, 2};
    Stringx("Smith").CopyTo(bill.EmployeeName, '\0');
    // Two equal events give one v row, since the registered one isn't written again. Its 4,00 for
    // two makes 2,00 each, or 1,82 without 10 % VAT.
    EXPECT_EQ(BodyOf(bill), "A Item 1 0,83 1,00 1,00 1 0,83 d\n"
                            "A Item 2 1,82 2,00 4,00 2 3,64 v\n"
                            "A Item 1 2,84 3,00 3,00 3 2,84 q\n"
                            "E Smith, 1 0,00 0,00 0,00 3 0,00 d\n");
    EXPECT_EQ(FiscalRows_OfBill(bill, FiscalKind::Sale, "")[1][FiscalColumn::Operator], "4");
}

TEST(FiscalBillRows, NameNoCoverChargeThatNobodyPays) {
    FiscalShop shop;
    shop.Put<DiscountChargeRecord>(9, "Couvert", [](DiscountChargeRecord& charge) {
        charge.IsCover = 1;
        charge.Value = 150;
    });
    TrackRecord bill = Paid({Item(1)});
    // Paid has set one cover; without covers the charge record in the shop must not bring a row.
    bill.Covers = 0;
    EXPECT_EQ(BodyOf(bill), "A Item 1 0,83 1,00 1,00 1 0,83 d\n");
}

TEST(FiscalBillRows, TellWhatIsSharedAndWhereItCameFrom) {
    const FiscalShop shop;
    TrackRecord bill = Paid({Item(1, 3), Item(2), Row(RowType::Promotion, BillItem::RecordDiscount, 50, 7)});
    bill.JoinedNumber = 9;
    bill.JoinedKind = 1;
    // Only rows marked as transferred name the table they came from, so the second row and the
    // void stay without 9|1.
    bill.Row[0].Transferred = bill.Row[2].Transferred = 1;
    // With four parts the row of quantity 3 reads (3/4) and the void of quantity 1 reads (1/4).
    bill.SplitParts = 4;
    bill.Row[0].ExtraSelection = 1;
    bill.VoidCount = 1;
    bill.Voids[0] = {RowType::Item, 1, 3, 300, 2};
    std::string text;
    for (const FiscalRow& row : FiscalRows_OfBill(bill, FiscalKind::Sale, ""))
        if (row[FiscalColumn::RowLetter] != "T")
            text += Said(row, {FiscalColumn::RowLetter, FiscalColumn::Join, FiscalColumn::Shares}) + '\n';
    EXPECT_EQ(text, "A 9|1 (3/4)\nA\n- 9|1\nA  (1/4)\n");
}

TEST(FiscalBillRows, TaxesAddUpToTheTotal) {
    const FiscalShop shop;
    // A tax row sums its goods after discounts: 1,00 less 1,50 gives -0,50, split into -0,42 and
    // -0,08. The untaxed index 0 comes last even if its item was sold first, with VAT and net left
    // empty. A bill without rows gives no tax rows.
    const struct {
        std::vector<TrackRow> Rows;
        const char* Expected; // tax index, rate, VAT, without, with VAT
    } cases[] = {
        {{Item(1), Item(2)}, "1 20,00 0,17 0,83 1,00\n2 10,00 0,18 1,82 2,00\n"},
        {{Item(1), Item(5)}, "1 20,00 0,17 0,83 1,00\n0 0,00   5,00\n"},
        {{Item(5)}, "0 0,00   5,00\n"},
        {{Item(5), Item(1), Row(RowType::FixedDiscount, 7, 150)}, "1 20,00 -0,08 -0,42 -0,50\n0 0,00   5,00\n"},
        {{}, ""},
    };
    for (const auto& c : cases) {
        TrackRecord bill = Paid(c.Rows);
        Track_StoreVatTotals(bill);
        std::string text;
        using enum FiscalColumn;
        for (const FiscalRow& row : FiscalRows_Taxes(bill))
            text += Said(row, {TaxIndex, TaxRate, TaxVat, TaxNet, TaxTotal}) + '\n';
        EXPECT_EQ(text, c.Expected);
    }
}

TEST(FiscalBillHead, NamesTableAndKindOfDocument) {
    FiscalShop shop;
    shop.Put<DocumentRecord>(3, "Small", [](DocumentRecord& document) { document.HeaderOnly = 1; });
    NfRestaurantData restaurant{};
    restaurant.BakeryMode = 1;
    // Kind counts from zero and is written one higher, so Kind 1 reads 12|2, while JoinedKind is
    // written as it is, 9|1. In 0x1004 the low digits are table 4 and the 1 above them is its
    // part, written 4.1. For number 65001 the table comes from LinkedTrack.
    const struct {
        const char* What;
        FiscalKind Kind;
        void (*Change)(TrackRecord&);
        const char* Expected; // table, type, printed, join, customer
    } cases[] = {
        {"counter sale", FiscalKind::Sale, [](TrackRecord&) {}, "0 T 1"},
        {"table 12 of the second kind", FiscalKind::Sale, [](TrackRecord& b) { b.Number = 12, b.Kind = 1; },
         "12|2 T 1"},
        {"part of a split table", FiscalKind::Sale, [](TrackRecord& b) { b.Number = 0x1004; }, "4.1|1 T 1"},
        {"a number above all tables", FiscalKind::Sale,
         [](TrackRecord& b) { b.Number = 65001, b.LinkedTrack = 12, b.Kind = 1; }, "12|2 T 1"},
        {"pre-bill", FiscalKind::Sale, [](TrackRecord& b) { b.KeepBill = 1; }, "0 N 1"},
        {"an order is no receipt", FiscalKind::KitchenOrder, [](TrackRecord&) {}, "0 X 1"},
        {"invoice", FiscalKind::Sale, [](TrackRecord& b) { b.DocumentType = 2, b.Customer = 7; }, "0 F 1  Miller; Son"},
        {"an invoice needs a customer", FiscalKind::Sale, [](TrackRecord& b) { b.DocumentType = 2; }, "0 T 1"},
        {"small totals need no paper", FiscalKind::Sale, [](TrackRecord& b) { b.DocumentType = 3; }, "0 T 0"},
        {"others do", FiscalKind::Sale, [](TrackRecord& b) { b.DocumentType = 3, b.RunningTotal = 2500; }, "0 T 1"},
        {"from table 9", FiscalKind::Sale, [](TrackRecord& b) { b.JoinedNumber = 9, b.JoinedKind = 1; }, "0 T 1 9|1"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = ClosedBill({Item(1)}, 1);
        c.Change(bill);
        using enum FiscalColumn;
        const FiscalRow head = FiscalRow_OfBill(bill, c.Kind, restaurant);
        EXPECT_EQ(Said(head, {TableUid, DocumentType, PrintingCounter, Join, CustomerName}), c.Expected) << c.What;
    }
}
