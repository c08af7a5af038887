/*
 * Checks how a bill is split over the VAT codes. Track_Recompute settles the rows,
 * Track_ComputeVatTotals gives net and tax per code plus what bears no VAT, and Track_DivideByVat
 * turns mixed rows into rows of one code each. Vat_DistributeAmount and Vat_ApplyPercent spread an
 * amount over the codes in proportion. In the shop, items 1, 2 and 3 have codes 0, 1 and 2, item 5
 * bears no VAT, and the menu of 1500 consists of 500 at code 0 and 1000 at code 1.
 */
#include "bill/VatTotals.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/VatRows.h"
#include "data/items/PluCursor.h"

#include <gtest/gtest.h>

namespace {

// Adds the tax back to the net, so that the expected amounts read as prices. WithoutVat is not
// part of it and needs a check of its own.
VatAmounts Gross(const VatTotals& totals) {
    VatAmounts gross;
    for (int code = 0; code < VatCodes; ++code) gross[code] = totals.Tax[code] + totals.Net[code];
    return gross;
}

TrackRow GivenAway(TrackRow row) {
    row.SecondTotal = 1;
    return row;
}

// The conditional yields the field itself, so one assignment serves both kinds of row: a promotion
// names the group that earns it, another row the group that it is used by.
TrackRow OfGroup(TrackRow row, uint8_t group = 1) {
    (Is(row, RowType::Promotion) ? row.PromoGroup : row.UsedByGroup) = group;
    return row;
}

TrackRow OffTheBill(uint32_t amount) {
    TrackRow row = Row(RowType::Promotion, 1, amount);
    row.Promo = PromoKind::Total;
    return OfGroup(row);
}

// It lowers the item before it and needs no group: 200 less 100 less a discount of 50 leaves 50 at
// code 1.
TrackRow HappyHour(uint32_t amount) {
    TrackRow row = Row(RowType::Promotion, 1, amount);
    row.Promo = PromoKind::Saving;
    return row;
}

} // namespace

TEST(VatTotals, EachAmountGoesToTheCodeItBelongsTo) {
    const BillShop shop;
    // The offer for chosen items, traced: 100, 200 and 300 are halved to 50, 100 and 150. The 60
    // falls on group 1 alone as 20 and 40, leaving 30, 60 and 150. The last 24 is a tenth of 240
    // and is spread over all, giving 27, 54 and 135. Where 100 goes off items 1 to 3, the parts
    // 17, 33 and 50 add up to exactly 100.
    const struct {
        const char* What;
        // A discount on the menu is split as its parts are: 300 off 1500 takes 100 and 200. A fee
        // follows the code of the dishes even when they are given away, and a menu that cannot be
        // read falls whole to code 0.
        std::vector<TrackRow> Rows;
        std::array<int32_t, 5> Amounts; // codes 0 to 3, and without VAT
    } cases[] = {
        {"no VAT on a rate of 0", {Item(1), Item(5)}, {100, 0, 0, 0, 500}},
        {"an item's discount is its own", {Item(1), Item(2), Row(RowType::FixedDiscount, 1, 50)}, {100, 150, 0, 0, 0}},
        {"also in a happy hour",
         {Item(1), Item(2), HappyHour(100), Row(RowType::FixedDiscount, 1, 50)},
         {100, 50, 0, 0, 0}},
        {"one on the subtotal is for all",
         {Row(RowType::Item, 1, 1000), Item(2, 5), Row(RowType::Subtotal, 0),
          Row(RowType::PercentDiscount, 1, 0, 1000)},
         {900, 900, 0, 0, 0}},
        {"an offer that chosen items earn is theirs, whatever else is for all",
         {OfGroup(Item(1)), OfGroup(Item(2)), Item(3), Row(RowType::Subtotal, 0),
          Row(RowType::PercentDiscount, 1, 0, 5000), OffTheBill(60), Row(RowType::Subtotal, 0),
          Row(RowType::FixedDiscount, 1, 24)},
         {27, 54, 135, 0, 0}},
        {"also where all else has earned another",
         {OfGroup(Item(1)), OfGroup(Item(3), 2), Row(RowType::Subtotal, 0), OffTheBill(60)},
         {40, 0, 300, 0, 0}},
        {"one that all have earned is for all, also for what can't earn any",
         {OfGroup(Item(3)), Row(RowType::Menu, BillShop::Menu, 1500), Row(RowType::Subtotal, 0), OffTheBill(180)},
         {450, 900, 270, 0, 0}},
        {"the last code takes the odd cent",
         {Item(1), Item(2), Item(3), Row(RowType::Subtotal, 0), Row(RowType::FixedDiscount, 1, 100)},
         {83, 167, 250, 0, 0}},
        {"a dear bill that costs nothing in the end",
         {Row(RowType::Item, 1, 18663), Item(2, 3), Row(RowType::Item, 5, 16970), Row(RowType::Subtotal, 0),
          Row(RowType::PercentDiscount, 1, 0, 10000)},
         {0, 0, 0, 0, 0}},
        {"a menu by its parts", {Row(RowType::Menu, BillShop::Menu, 1500)}, {500, 1000, 0, 0, 0}},
        {"a menu with its discount",
         {Row(RowType::Menu, BillShop::Menu, 1500), Row(RowType::FixedDiscount, 1, 300), Item(1)},
         {500, 800, 0, 0, 0}},
        {"a child's menu",
         {Row(RowType::Menu, BillShop::Menu, 1500), Row(RowType::Instruction, 1), Row(RowType::PercentOff, 1, 300)},
         {400, 800, 0, 0, 0}},
        {"a fee, while the dishes are given away",
         {GivenAway(Item(2)), Row(RowType::Subtotal, 0), Row(RowType::FixedSurcharge, 5, 250)},
         {0, 250, 0, 0, 0}},
        {"a menu that cannot be read", {Row(RowType::Menu, 599, 1500)}, {1500, 0, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, c.Rows);
        Track_Recompute(bill);
        const VatTotals totals = Track_ComputeVatTotals(bill);
        const VatAmounts gross = Gross(totals);
        const std::array<int32_t, 5> amounts{gross[0], gross[1], gross[2], gross[3], totals.WithoutVat};
        EXPECT_EQ(amounts, c.Amounts) << c.What;
    }
}

TEST(VatTotals, APartOfAMenuThatBearsNoVatHasNoneThereEither) {
    const BillShop shop;
    CPluCursor part;
    ASSERT_TRUE(part.Read(2));
    // Item 2 is the menu's part at code 1, so its 1000 moves from there to WithoutVat.
    part.Record.TaxFree = 1;
    ASSERT_TRUE(part.Write());
    const VatTotals totals = Track_ComputeVatTotals(Bill({Row(RowType::Menu, BillShop::Menu, 1500)}));
    EXPECT_EQ(Gross(totals), (VatAmounts{500}));
    EXPECT_EQ(totals.WithoutVat, 1000);
}

TEST(VatTotals, ABillMayHaveOneCodeForAll) {
    const BillShop shop;
    TrackRecord bill = Bill({Item(1), Item(2), Item(5)});
    // The override replaces the codes of items 1 and 2, which makes 100 + 200 at code 2, but it
    // does not make item 5 bear VAT.
    bill.VatOverride = 2;
    const VatTotals totals = Track_ComputeVatTotals(bill);
    EXPECT_EQ(Gross(totals)[2], 300);
    EXPECT_EQ(totals.WithoutVat, 500);
}

TEST(VatTotals, TaxIsInThePricesOrOnTop) {
    BillShop shop;
    TrackRecord bill = Bill({Row(RowType::Item, 1, 1200)});
    Track_Recompute(bill);
    VatTotals totals = Track_ComputeVatTotals(bill);
    // The price includes 20 %, so the net is 1200 / 1.2.
    EXPECT_EQ(totals.Net[0], 1000);
    EXPECT_EQ(totals.Tax[0], 200);
    // Share is in hundredths of a percent as well, so 5000 halves the net.
    EXPECT_EQ(Track_ComputeVatTotals(bill, {.Share = 5000}).Net[0], 500);

    shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = 1; });
    // Now 20 % of 1200 comes on top, 240. The second pass must not reckon from the 1440 that the
    // first one left, or it would tax the tax.
    for (int i = 0; i < 2; ++i) Track_Recompute(bill); // the tax is added once
    totals = Track_ComputeVatTotals(bill);
    EXPECT_EQ(totals.Net[0], 1200);
    EXPECT_EQ(totals.Added, 240);
    EXPECT_EQ(bill.RunningTotal, 1440);
}

// "#20 900 at 0, -90 at 0": what a printer is told that adds up the VAT by itself.
std::string Divided(TrackRecord bill) {
    // The bill is a copy, so the caller's rows stay whole. The VAT has to be stored before the
    // rows are divided, as the division takes its amounts from VatBase.
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    Track_DivideByVat(bill, DividedRows::All);
    std::string text;
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::Subtotal)) continue;
        const std::string amount = std::to_string(row.Amount), code = " at " + std::to_string(row.VatCode);
        text += (text.empty() ? "" : ", ") + (SubtractingRows(row) ? "-" + amount : amount) + code;
    }
    return text;
}

TEST(VatTotals, APrinterIsToldEachRateApart) {
    BillShop shop;
    const TrackRow menu = Row(RowType::Menu, BillShop::Menu, 1500), off = Row(RowType::FixedDiscount, 1, 300);
    const TrackRow subtotal = Row(RowType::Subtotal, 0);
    for (const TrackRow& less : {off, Row(RowType::PercentOff, 1, 300)}) // for a child
        EXPECT_EQ(Divided(Bill({menu, less, Item(1)})), "500 at 0, -100 at 0, 1000 at 1, -200 at 1, 100 at 0");
    // 300 off 800 would be 37.5, 75 and 187.5. It is written as 38, 75 and 187, which keeps the
    // sum at 300. Code 4 marks the rows without VAT.
    EXPECT_EQ(Divided(Bill({Item(1), Item(2), Item(5), subtotal, off})),
              "100 at 0, 200 at 1, 500 at 4, -38 at 0, -75 at 1, -187 at 4");
    EXPECT_EQ(Divided(Bill({Item(3), Row(RowType::Addition, 1, 50)})), "300 at 2, 50 at 2");

    TrackRecord abroad = Bill({Item(1), Item(5)});
    abroad.VatOverride = 2;
    EXPECT_EQ(Divided(abroad), "100 at 2, 500 at 4");

    TrackRecord sold = Bill({menu, Item(1)}); // at other prices than those of today
    // The stored amounts win over the menu's parts of today: item 1 takes 100 of the 700 at code
    // 0, so the menu shows 600 and 900 instead of 500 and 1000.
    sold.VatBase[0] = 700;
    sold.VatBase[1] = 900;
    Track_DivideByVat(sold, DividedRows::All);
    EXPECT_EQ(Listed(sold), "1 x #20 600, 1 x #20 900, 1 x #1 100");
}

TEST(VatTotals, AnAmountIsSpreadWithoutARest) {
    const VatRates rates{2000, 1000};
    VatAmounts totals{100, 0, 200, 0, 33};
    // The totals are changed in place: of 333, the shares of 100 are 30, 60 and 10. At 20 % the
    // first share has a net of -30 / 1.2 = -25.
    const VatParts parts = Vat_DistributeAmount(totals, -100, rates);
    EXPECT_EQ(totals, (VatAmounts{70, 0, 140, 0, 23}));
    EXPECT_EQ(parts.NetParts[0], -25);

    // The last of the nine places holds what bears no VAT, and it gives its 10 % like the others.
    std::array<int32_t, 9> all{1000, 0, 0, 0, 0, 0, 0, 0, 500};
    EXPECT_EQ(Vat_ApplyPercent(all, -1000, rates).WithoutVat, 50);
    EXPECT_EQ(all[0], 900);
    EXPECT_EQ(all[8], 450);
}
