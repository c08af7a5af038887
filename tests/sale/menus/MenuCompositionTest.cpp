/*
 * Checks how loose items on a bill are gathered into combo menus, how a menu is dissolved again
 * and how a set menu is expanded into its parts. The fixture stores three combos and rebuilds the
 * menu lists, which the tests repeat whenever they store another combo. Sell enters items as order
 * lines, Menu_ComposeTrack regroups them for a price level, and the outcome is read from
 * RunningTotal, the rows and Menus().
 */
#include "sale/menus/MenuComposition.h"

#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "sale/bill/RowSelection.h"
#include "sale/menus/MenuExpansion.h"
#include "sale/menus/MenuLists.h"
#include "sale/order/LineKeys.h"
#include "sale/order/OfferedRows.h"
#include "sale/screen/SaleDesk.h"

namespace {

// Dear takes the same items as Small for 200 more, so Small has to win. Fixed is stored only by
// the tests that need a set menu.
enum : uint16_t { Small = 30, Large = 40, Dear = 50, Fixed = 60 };

class Composing : public SaleDesk {
protected:
    Composing() {
        Combo(Small, 2000, {Soup, Steak});
        Combo(Large, 2050, {Soup, Steak, Coffee});
        Combo(Dear, 2200, {Soup, Steak});
        Menu_RebuildLists();
    }

    // Each item gets a level of its own with no alternative, so the menu needs one of every item.
    void Combo(uint16_t number, int32_t price, std::initializer_list<uint16_t> items) {
        Composition parts;
        for (const uint16_t item : items) parts.Levels.push_back({.Name = "Level", .Parts = {{item}}});
        Store(number, PluType::ComboMenu, price, parts);
    }

    // The record has to exist before its composition, which is stored through a cursor that has
    // read it. Only Prices[0] is set; the test of the evening depends on the other levels having
    // no price.
    void Store(uint16_t number, PluType type, int32_t price, const Composition& parts) {
        Shop.Put<PluRecord>(number, "Menu", [&](PluRecord& menu) { menu.Type = type, menu.Prices[0] = price; });
        CPluCursor menu;
        ASSERT_TRUE(menu.Read(number) && Composition_Store(menu, parts));
    }

    // Entry is shared by all lines and therefore reset first. A price of 0 means that none was
    // typed.
    void Sell(uint16_t item, uint16_t quantity = 1, uint32_t price = 0) {
        Reg_ResetEntry(Entry);
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        Entry.Record = item, Entry.Quantity = quantity, Entry.Price = price;
        ASSERT_EQ(Order_AddLineChecked(TheSale, LineKind::Item), LineResult::Done);
    }

    std::vector<int> Menus() const {
        std::vector<int> menus;
        for (const TrackRow& row : Rows(Bill)) {
            if (Is(row, RowType::ComboMenu)) menus.push_back(row.Item);
        }
        return menus;
    }
};

TEST_F(Composing, TheMenuThatSavesMostIsTakenAndGrowsWithTheNextItem) {
    constexpr uint8_t colleague = 2; // of who has opened the table
    Bill.CurrentWaiterSlot = colleague;
    Sell(Soup);
    EXPECT_FALSE(Menu_ComposeTrack(Bill, 0));
    Sell(Steak);
    ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
    EXPECT_EQ(Menus(), std::vector<int>{Small});
    const uint8_t link = Bill.Row[0].LinkGroup;
    // Small with a coffee beside it would be 2000 + 120 = 2120, so Large at 2050 is better. The
    // menu already on the bill has to give way to it, but its link group stays.
    Sell(Coffee);
    ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
    EXPECT_EQ(Menus(), std::vector<int>{Large});
    EXPECT_EQ(Bill.RunningTotal, 2050);
    for (const TrackRow& row : Rows(Bill)) {
        EXPECT_EQ(row.LinkGroup, link);
        EXPECT_EQ(row.WaiterSlot, colleague);
    }
}

TEST_F(Composing, ItemsBesideAMenuKeepTheirPriceToTheCentAndPartsTheirExtras) {
    Sell(Special, 3, 1000);
    Sell(Soup, 2);
    Sell(Steak);
    Entry.Number = Extra;
    Order_AddLineChecked(TheSale, LineKind::Modifier);
    ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
    // In order: the three specials together, Small, the soup that is left over and the steak's
    // extra, which the menu doesn't include.
    EXPECT_EQ(Bill.RunningTotal, 1000 + 2000 + 550 + 50);
    EXPECT_EQ(Bill.Row[Bill.RowCount - 1].MenuPosition, 2);
    const int special = FindRow(Bill, [](const TrackRow& row) { return row.Item == Special; });
    EXPECT_EQ(Bill.Row[special].Quantity, 3) << "a gift is for all of them";
}

TEST_F(Composing, AMenuThatIncludesItsSupplementsCostsNoMore) {
    CPluCursor item;
    for (const uint16_t part : {Soup, Steak}) {
        ASSERT_TRUE(item.Read(part));
        item.Record.Prices[SupplementLevel] = 400;
        ASSERT_TRUE(item.Write());
    }
    ASSERT_TRUE(item.Read(Small));
    item.Record.ExtraPriceIncluded = 1;
    ASSERT_TRUE(item.Write());
    Sell(Soup);
    Sell(Steak);
    for (const uint16_t more : {Extra, HalfMore}) {
        Entry.Number = more;
        Order_AddLineChecked(TheSale, LineKind::Modifier);
    }
    // The second pass meets a bill that already has its menu. It must neither add another nor
    // charge the supplements of 400 each after all.
    for (int again = 0; again < 2; again++) {
        ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
        EXPECT_EQ(Menus(), std::vector<int>{Small});
        EXPECT_EQ(Bill.RunningTotal, 2000);
    }
}

TEST_F(Composing, ADishThatLeavesItsMenuCostsWhatItDidBeforeOrItsPriceIsAskedAgain) {
    constexpr uint16_t lunch = 70, salad = 71, bowl = 72; // with labels
    Shop.Put<PluRecord>(salad, "Salad", [](PluRecord& item) { item.Balance = 1, item.Prices[0] = 1850; });
    Shop.Put<PluRecord>(bowl, "Bowl", [](PluRecord& item) { item.Balance = item.ShareOnBill = 1; });
    // The columns are the dish, the number typed, the modifier and the price once the dish has
    // left the menu. The salad's own price is 1850, so 750 shows that the typed price comes back.
    // A last column of 0 means that the price has to be asked for again.
    const std::tuple<uint16_t, uint32_t, uint16_t, int32_t> cases[] = {{Steak, 0, HappyHour, 900},
                                                                       {Cheese, 250, ByWeight, 750},
                                                                       {salad, 750, 0, 750},
                                                                       {bowl, 750, 0, 750},
                                                                       {Special, 1500, 0, 0}};
    for (const auto& [dish, typed, modifier, alone] : cases) {
        Combo(lunch, 1200, {Soup, dish});
        Menu_RebuildLists();
        Begin(Anna);
        Sell(Soup);
        // With a modifier the typed number belongs to that line, so the dish is sold without it.
        Sell(dish, 1, modifier ? 0 : typed);
        Entry.Number = modifier, Entry.Price = typed;
        if (modifier) Order_AddLineChecked(TheSale, LineKind::Modifier);
        ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
        EXPECT_EQ(Bill.RunningTotal, 1200);
        Track_Mark(Bill, FindRow(Bill, [=](const TrackRow& row) { return row.Item == dish; }), true);
        Menu_Dissolve(Bill, 0);
        EXPECT_EQ(Bill.RunningTotal, 550 + alone) << dish;
        EXPECT_EQ(Track_FindItemNeedingPrice(Bill) >= 0, alone == 0);
    }
}

TEST_F(Composing, ADishThatIsNeverSoldForNothingIsPaidWithItsSetMenuOrLost) {
    CPluCursor soup;
    ASSERT_TRUE(soup.Read(Soup));
    soup.Record.NoZeroPrice = 1;
    ASSERT_TRUE(soup.Write());
    Store(Fixed, PluType::Menu, 900, {{{.Parts = {{Soup, 1}, {Steak, 2}}}}});
    Sell(Fixed);
    EXPECT_LT(Track_FindItemNeedingPrice(Bill), 0);
    Begin(Anna);
    Sell(Soup);
    // The only soup is given away in full, and the check must still pass although the item has
    // NoZeroPrice.
    ASSERT_TRUE(Row_OfferQuantity(Bill, 0, 1));
    Stringx unpriced;
    EXPECT_EQ(Track_CheckPricesBeforeStore(Bill, unpriced), PriceCheck::Passed) << "its table can be divided";
}

TEST_F(Composing, NoMenuIsDearerThanItsItems) {
    for (const RowType type : {RowType::PercentDiscount, RowType::PercentOff}) { // the other is a child's portion
        EndRows(Bill, 0);
        Sell(Steak);
        TrackRow half{};
        half.Type = type;
        half.Quantity = 5000;
        half.Amount = Bill.Row[0].Amount / 2;
        // The discount goes directly behind the steak it is for, before the soup is sold. That
        // steak can't join a menu; the second one, without a discount, can.
        ASSERT_TRUE(InsertRows(Bill, 1, {&half, 1}));
        Sell(Soup);
        EXPECT_FALSE(Menu_ComposeTrack(Bill, 0)) << "the discount would be lost";
        Sell(Steak);
        EXPECT_TRUE(Menu_ComposeTrack(Bill, 0)) << "of who pays in full";
    }

    Store(Small, PluType::ComboMenu, 9000, {{{.Parts = {{Soup}}}, {.Parts = {{Steak}}}}});
    Menu_RebuildLists();
    EndRows(Bill, 0);
    Sell(Soup);
    Sell(Steak);
    const int32_t total = Bill.RunningTotal;
    // The result isn't checked because either is right: Small at 9000 must not be taken, but Dear
    // still offers the same two items for 2200.
    Menu_ComposeTrack(Bill, 0);
    EXPECT_LE(Bill.RunningTotal, total);
}

TEST_F(Composing, ALunchMenuWithoutAPriceForTheEveningIsNoFreeDinner) {
    constexpr uint8_t lunch = 0, evening = 2;
    Sell(Soup);
    Sell(Steak);
    EXPECT_FALSE(Menu_ComposeTrack(Bill, evening));
    EXPECT_TRUE(Menu_ComposeTrack(Bill, lunch));
    Sell(Coffee);
    // Large would now fit the items but has no price at this level. Small was composed at lunch
    // and stays at 2000, with the coffee beside it.
    Menu_ComposeTrack(Bill, evening);
    EXPECT_EQ(Bill.RunningTotal, 2000 + 120) << "who has come for lunch keeps his";
}

TEST_F(Composing, ALargeTableIsComposedAtOnceAndAFullBillNotAtAll) {
    for (const uint16_t item : {Soup, Steak, Coffee}) Sell(item, 40);
    ASSERT_TRUE(Menu_ComposeTrack(Bill, 0));
    EXPECT_EQ(Menus(), std::vector<int>(40, Large));
    Sell(Soup, 20);
    Sell(Steak, 20);
    // Forty menus leave no room on the bill for twenty more, and the refusal must come before
    // anything is changed.
    const int32_t total = Bill.RunningTotal;
    EXPECT_FALSE(Menu_ComposeTrack(Bill, 0));
    EXPECT_EQ(Bill.RunningTotal, total);
}

TEST_F(Composing, AMenuThatLacksAPartLeavesTheBillAsItWas) {
    Store(Fixed, PluType::Menu, 900, {{{.Parts = {{Soup, 1}, {Steak, 2}}}}});
    Sell(Fixed, 2);
    // The menu, two course heads, the soup and the steak: the second number of each part is its
    // course. Two menus share these rows, so the quantity doubles the price and not the rows.
    EXPECT_EQ(Bill.RowCount, 5) << "with the heads of two courses";
    EXPECT_EQ(Bill.RunningTotal, 1800);
    EXPECT_EQ(Bill.CurrentCourse, 0) << "what comes next isn't part of the menu";

    Begin(Anna);
    // The menu still names the steak, so it can't be expanded and stays a single row.
    CPluCursor().Delete(Steak);
    Sell(Fixed);
    EXPECT_EQ(Bill.RowCount, 1);
    EXPECT_FALSE(Menu_ExpandPendingRows(Bill));
}

} // namespace
