/*
 * Joins equal lines of a bill and compares the outcome with what is expected, mostly as text.
 * KitchenSplit takes a bill and KitchenRules and builds an Image of joined lines; after the Image
 * has been changed as printing would change it, Finish carries the news back to the rows behind
 * it. The large table runs through the rules on what may join, while Track_FoldEqualLines is tried
 * on the bill itself. Small builders above the tests set the fields that tie rows together:
 * LinkGroup and Parts, Sequence, or Attached.
 */
#include "bill/KitchenSplit.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"

#include <gtest/gtest.h>

namespace {

// Both are made at namespace scope, before a test has set up its BillShop. Each belongs to the
// item line before it, and amounts add up when lines join: two lines with both print as "2 x #1
// 200, -20, +10".
const TrackRow Off = Row(RowType::FixedDiscount, 1, 10);
const TrackRow More = Row(RowType::Addition, 1, 5);

// Works on its own copy of the row, so the row passed in stays as it was. The change is a plain
// function pointer, so the lambdas given to it can't capture anything.
TrackRow Changed(TrackRow row, void (*change)(TrackRow&)) {
    change(row);
    return row;
}

TrackRow Menu(uint8_t group, uint32_t amount, uint16_t quantity = 1) {
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, amount, quantity);
    menu.LinkGroup = group;
    // One bit for each piece of the menu: quantity 1 gives 1, quantity 2 gives binary 11, which is
    // 3. The parts use the same bits to say which pieces they belong to.
    menu.Parts = (1u << quantity) - 1;
    return menu;
}

TrackRow PartOf(uint8_t group, uint16_t item) {
    TrackRow part = Item(item);
    part.LinkGroup = group;
    // The lowest bit stands for the first piece of the menu with the same LinkGroup. That fits
    // menus of quantity 1, as the tests use them.
    part.Parts = 1;
    return part;
}

TrackRow OfSetMenu(uint32_t number, uint16_t item, RowType type = RowType::Item) {
    // The price sits on the menu row alone: 1000 for the menu, 0 for its dishes. Two joined menus
    // therefore print 2000 and their dishes 0.
    TrackRow row = Row(type, item, type == RowType::Menu ? 1000 : 0);
    row.Sequence = number;
    return row;
}

TrackRow SetMenu(uint32_t number) { return OfSetMenu(number, BillShop::Menu, RowType::Menu); }

TrackRow HalfABottle(uint16_t item) {
    TrackRow half = Item(item);
    // Two plain lines of item 1 do join under RulesOfBill, so it is these three fields that keep
    // two otherwise identical halves apart.
    half.Shared = half.Portions = 1;
    half.PortionsTaken = 2;
    return half;
}

TrackRow PartOfPair(uint16_t item) {
    TrackRow part = Item(item);
    // Ties the part to the PairItem row before it. Unlike the dishes of a set menu it has a price
    // of its own, 200 for item 2.
    part.Attached = 1;
    return part;
}

} // namespace

TEST(KitchenSplit, OnTheBillADishThatIsInAMenuTwiceKeepsTwoLines) { // each has as many pieces as there are menus
    const BillShop shop;
    TrackRecord bill =
        Bill({SetMenu(1), OfSetMenu(1, 1), OfSetMenu(1, 1), SetMenu(2), OfSetMenu(2, 1), OfSetMenu(2, 1)});
    Track_FoldEqualLines(bill);
    // Six rows become three: the menu and two lines of dish 1, each with 2 pieces. One line of 4
    // dishes would no longer match 2 menus.
    ASSERT_EQ(bill.RowCount, 3);
    for (const TrackRow& row : Rows(bill)) EXPECT_EQ(row.Quantity, 2);
}

TEST(KitchenSplit, OnlyEqualLinesBecomeOne) {
    const BillShop shop;
    const struct {
        const char* What;
        std::vector<TrackRow> Rows;
        // The text that Listed gives: quantity, item number and amount of a line, then its signed
        // adjustments. Amounts are sums, so items of 100 and 90 join as "2 x #1 190" while
        // ComparePrice is off.
        const char* Printed;
        // Left empty, these are the rules for paper; RulesOfBill is stricter in places. Two lines
        // that each have a discount of 10 join on paper but stay apart in the bill, and so do set
        // menus with different dishes.
        KitchenRules Rules = {};
    } cases[] = {
        {"with what belongs to them, in any order", {Item(1), Off, More, Item(1), More, Off}, "2 x #1 200, -20, +10"},
        {"in the bill itself not with an amount that comes off once for a line",
         {Item(1), Off, Item(1), Off},
         "1 x #1 100, -10, 1 x #1 100, -10",
         RulesOfBill},
        {"not with something else attached", {Item(1), Off, Item(1)}, "1 x #1 100, -10, 1 x #1 100"},
        {"99 pieces, not 100", {Item(1, 60), Item(1, 39), Item(1)}, "99 x #1 9900, 1 x #1 100"},
        {"not of two seats",
         {Item(1), Changed(Item(1), [](TrackRow& row) { row.Seat = 1; })},
         "1 x #1 100, 1 x #1 100"},
        {"not weighed ones",
         {Changed(Item(1), [](TrackRow& row) { row.Weighed = 1; }), Item(1)},
         "1 x #1 100, 1 x #1 100"},
        {"in the bill itself a menu stays in its course",
         {Changed(Item(1), [](TrackRow& row) { row.Course = 1; }),
          Changed(Menu(1, 500), [](TrackRow& row) { row.Course = 2; }),
          Changed(PartOf(1, 2), [](TrackRow& row) { row.Course = 2; })},
         "1 x #1 100, 1 x #21 500, 1 x #2 200",
         RulesOfBill},
        {"not halves of two bottles", {HalfABottle(1), HalfABottle(1)}, "1 x #1 100, 1 x #1 100", RulesOfBill},
        {"any price",
         {Item(1), Row(RowType::Item, 2, 50), Changed(Item(1), [](TrackRow& row) { row.Amount = 90; })},
         "2 x #1 190, 1 x #2 50"},
        {"the same price",
         {Item(1), Changed(Item(1), [](TrackRow& row) { row.Amount = 90; }), Item(1, 2)},
         "3 x #1 300, 1 x #1 90",
         {.ComparePrice = true}},
        {"not over a subtotal", {Item(1), Row(RowType::Subtotal, 0), Item(1)}, "1 x #1 100, subtotal, 1 x #1 100"},
        {"over one that is left out",
         {Item(1), Row(RowType::Subtotal, 0), Off, Item(1)},
         "2 x #1 200",
         {.SkipAdjustments = true, .NoSubtotalBreak = true}},
        {"a department keeps its discount",
         {Item(1), Row(RowType::Department, 3, 500), Off},
         "1 x #1 100, 1 x #3 500, -10"},
        {"a discount without an item stays", {Off, Item(1)}, "-10, 1 x #1 100"},
        {"by group and item", {Item(1), Item(3), Item(2)}, "1 x #3 300, 1 x #2 200, 1 x #1 100", {.SortByGroup = true}},
        {"menus with their parts",
         {Menu(1, 900), PartOf(1, 1), Menu(2, 950), PartOf(2, 1), PartOf(2, 2)},
         "2 x #21 1850, 2 x #1 200, 1 x #2 200"},
        {"not a menu with a discount",
         {Menu(1, 900), PartOf(1, 1), Menu(2, 900), Off, PartOf(2, 1)},
         "1 x #21 900, 1 x #21 900, -10, 1 x #1 100, 1 x #1 100"},
        {"not an offered menu with a sold one",
         {Menu(1, 900), Changed(Menu(2, 0), [](TrackRow& row) { row.OfferReason = 1; })},
         "1 x #21 900, 1 x #21 0"},
        {"in the bill itself not an offered one with a sold one",
         {Item(1), Changed(Item(1), [](TrackRow& row) { row.SecondTotal = 1; })},
         "1 x #1 100, 1 x #1 100",
         RulesOfBill},
        {"in the bill itself also before what is for all of it",
         {Item(1), Item(1), Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7)},
         "2 x #1 200, 7 x #65534 0",
         RulesOfBill},
        {"in the bill itself no menu over a subtotal",
         {Menu(1, 900), Row(RowType::Subtotal, 0), Off, Menu(2, 900)},
         "1 x #21 900, subtotal, -10, 1 x #21 900",
         RulesOfBill},
        {"in the bill itself pairs with all their parts",
         {Row(RowType::PairItem, 7, 300), PartOfPair(1), PartOfPair(2), Row(RowType::PairItem, 7, 300), PartOfPair(1),
          PartOfPair(3), Row(RowType::PairItem, 7, 300), PartOfPair(1), PartOfPair(2)},
         "2 x #7 600, 2 x #1 200, 2 x #2 400, 1 x #7 300, 1 x #1 100, 1 x #3 300",
         RulesOfBill},
        {"on paper neither with the halves of another pair nor with a whole one",
         {Item(1), Row(RowType::PairItem, 7, 300), PartOfPair(1), PartOfPair(2), Row(RowType::PairItem, 7, 300),
          PartOfPair(2), PartOfPair(3), Row(RowType::PairItem, 7, 300), PartOfPair(1), PartOfPair(2)},
         "1 x #1 100, 2 x #7 600, 2 x #1 200, 2 x #2 400, 1 x #7 300, 1 x #2 200, 1 x #3 300"},
        {"set menus",
         {SetMenu(1), OfSetMenu(1, 1), OfSetMenu(1, 2), SetMenu(2), OfSetMenu(2, 1)},
         "2 x #20 2000, 2 x #1 0, 1 x #2 0"},
        {"in the bill itself set menus with equal dishes",
         {SetMenu(1), OfSetMenu(1, 1), SetMenu(2), OfSetMenu(2, 2), SetMenu(3), OfSetMenu(3, 1)},
         "2 x #20 2000, 2 x #1 0, 1 x #20 1000, 1 x #2 0",
         RulesOfBill},
        {"nothing", {}, ""},
    };
    for (const auto& c : cases) {
        TrackRecord bill = EmptyBill();
        SetRows(bill, c.Rows);
        // The name of the case goes into the message, since the texts alone wouldn't tell which
        // rule broke.
        EXPECT_EQ(Listed(KitchenSplit(bill, c.Rules).Image), c.Printed) << c.What;
    }
}

TEST(KitchenSplit, PartsOfOneMenuKeepApart) {
    const BillShop shop;
    TrackRecord bill = Bill({Menu(1, 900), PartOf(1, 1), Menu(2, 900), PartOf(2, 1), PartOf(2, 2)});
    const TrackRecord image = KitchenSplit(bill, {}).Image;
    EXPECT_EQ(image.Row[0].Parts, 3u);
    // Both menus have dish 1. The bit of the second menu moves up by the one piece already there,
    // so 1 and 2 together give 3.
    EXPECT_EQ(image.Row[1].Parts, 3u);
    EXPECT_EQ(image.Row[2].Parts, 2u) << "only the second menu has it";
    // The second menu had group 2, and its dish has to follow it into the joined menu's group, or
    // it would belong to none.
    EXPECT_EQ(image.Row[2].LinkGroup, 1);
}

TEST(KitchenSplit, TheBillLearnsWhatWasPrinted) {
    const BillShop shop;
    TrackRow one = Item(1), two = Item(2);
    one.RoundQuantity = two.RoundQuantity = 1;
    one.PrinterMask = 4;
    one.Sent = 1;
    // Rows 0 and 3 are equal and share the first line of the Image. The discount belongs to row 1,
    // so it doesn't keep them apart.
    TrackRecord bill = Bill({one, two, Off, one});
    KitchenSplit split(bill, {.StripPrinters = 4});
    // Printer bit 4 was the one set in the row, and StripPrinters = 4 takes it away: 4 becomes 0.
    // Sent starts afresh as well.
    EXPECT_EQ(split.Image.Row[0].PrinterMask, 0u);
    EXPECT_FALSE(split.Image.Row[0].Sent);

    // Plays the part of the printing: the results are written to the Image first, and Finish then
    // has something to bring back.
    split.Image.Row[0].PrinterMask = 2;
    split.Image.Row[0].Sent = 1;
    split.Image.PrintFailMask = 8;
    split.Finish();
    // One printed line stood for two rows, so both must learn of it. If row 3 kept its
    // RoundQuantity of 1, the two would no longer agree about the same slip.
    for (const int row : {0, 3}) {
        EXPECT_EQ(bill.Row[row].PrinterMask, 2u);
        EXPECT_EQ(bill.Row[row].RoundQuantity, 0);
    }
    EXPECT_TRUE(bill.Row[0].Sent);
    // The second line of the Image wasn't set to Sent, so its row mustn't take that from its
    // neighbour.
    EXPECT_FALSE(bill.Row[1].Sent);
    EXPECT_EQ(bill.PrintFailMask, 8u);
}
