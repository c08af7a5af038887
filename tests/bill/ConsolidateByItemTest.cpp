/*
 * Checks how equal rows of a bill are joined into one with their quantities and amounts added, and
 * when they must stay apart. Each case goes through Consolidated, which recomputes a copy, joins
 * its rows, makes sure the total is unchanged and returns the listing to compare. Menus are
 * compared together with their parts, which are tied to them by the link group.
 */
#include "bill/ConsolidateByItem.h"
#include "bill/Bills.h"
#include "bill/TrackTotals.h"

#include <gtest/gtest.h>

namespace {

// The link group ties a part to its menu. Parts has one bit for each menu of the row that the part
// belongs to: 1 for a single menu, 0xFFFF for sixteen.
TrackRow InMenu(uint8_t link, uint32_t parts, TrackRow row) {
    row.LinkGroup = link;
    row.Parts = parts;
    return row;
}
TrackRow Menu(uint8_t link) { return InMenu(link, 1, Row(RowType::ComboMenu, 30, 1500)); }
// The amount is what the part costs on top of its menu, mostly nothing.
TrackRow Part(uint8_t link, uint16_t item, uint32_t amount = 0) {
    return InMenu(link, 1, Row(RowType::Item, item, amount));
}

// Takes the bill by value, so a test can pass the same one twice. Recomputing comes first, as
// percentage rows are written with amount 0 and the total to compare with isn't there yet.
std::string Consolidated(TrackRecord bill, bool noZeroPrice = false) {
    Track_Recompute(bill);
    const int32_t total = bill.RunningTotal;
    Track_ConsolidateByItem(bill, false, noZeroPrice);
    EXPECT_EQ(bill.RunningTotal, total);
    return Listed(bill);
}

TEST(ConsolidateByItem, JoinsWhatIsTheSame) {
    const BillShop shop;
    const TrackRow subtotal = Row(RowType::Subtotal, 1), cheese = Row(RowType::Addition, 4, 50);
    const TrackRow oneOff = Row(RowType::FixedDiscount, 3, 100), tenth = Row(RowType::PercentDiscount, 4, 0, 1000);
    TrackRow weighed = Item(1);
    weighed.Weighed = 1;
    // A joined row holds at most 99: of 60, 40 and 39 the 60 takes the 39, and 40 stays. Additions
    // must match too, so two with cheese join and the plain one doesn't. Nothing is joined across
    // a subtotal, covers move to the front, and a text follows its item to the joined row. In the
    // last case 10 % of 105 is rounded to 11, twice 22, while 10 % of 210 would be 21; joining
    // would change the total.
    const std::pair<TrackRecord, const char*> cases[] = {
        {Bill({Item(1), Item(2), Item(1), Item(1)}), "3 x #1 300, 1 x #2 200"},
        {Bill({Item(1, 60), Item(1, 40), Item(1, 39)}), "99 x #1 9900, 40 x #1 4000"},
        {Bill({Item(1), cheese, Item(1), Item(1), cheese}), "2 x #1 200, +100, 1 x #1 100"},
        {Bill({Item(1), Row(RowType::Item, 1, 90), weighed}), "1 x #1 100, 1 x #1 90, 1 x #1 100"},
        // A member's costs less.
        {Bill({Row(RowType::Menu, 30, 4500), Row(RowType::Menu, 30, 3500), Row(RowType::Menu, 30, 4500)}),
         "2 x #30 9000, 1 x #30 3500"},
        {Bill({Item(1), subtotal, tenth, Item(1)}), "1 x #1 100, subtotal, -10, 1 x #1 100"},
        {Bill({Item(2), oneOff, Item(2, 2), oneOff}), "3 x #2 600, -200"},
        {Bill({Item(1), Row(RowType::Covers, 1, 0, 4)}), "4 x #1 0, 1 x #1 100"},
        {Bill({Item(1), Item(2), Item(1), Row(RowType::Info, 0)}), "2 x #1 200, 1 x #0 0, 1 x #2 200"},
        {Bill({Item(1), Item(2), Item(1), Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7)}),
         "2 x #1 200, 1 x #2 200, 7 x #65534 20"},
        // Twice 0.11 off is not a tenth of 2.10.
        {Bill({Row(RowType::Item, 1, 105), tenth, Item(2), Row(RowType::Item, 1, 105), tenth, Item(2)}),
         "1 x #1 105, -11, 2 x #2 400, 1 x #1 105, -11"},
    };
    for (const auto& [bill, listed] : cases) EXPECT_EQ(Consolidated(bill), listed);
}

// Menus 1 and 3 hold the same parts in another order and join: 2 x 1500 = 3000, with 2 x 200 for
// the dearer part. Menu 2 has another part and stays alone. The loose item moves ahead of the
// menus.
TEST(ConsolidateByItem, MenusWithTheSameChoiceBecomeOne) {
    const BillShop shop;
    const TrackRecord bill = Bill({Menu(1), Part(1, 2), Part(1, 1, 200), Item(5), Menu(2), Part(2, 3), Menu(3),
                                   Part(3, 1, 200), Part(3, 2), Row(RowType::Subtotal, 1),
                                   Row(RowType::FixedDiscount, 3, 100), Row(RowType::Payment, BillShop::Cash, 1000)});
    EXPECT_EQ(Consolidated(bill), "1 x #5 500, 2 x #30 3000, 2 x #1 400, 2 x #2 0, 1 x #30 1500, 1 x #3 0, subtotal, "
                                  "-100, paid 1000");
    // Leaves out the parts that cost nothing, items 2 and 3. The menus were compared with them all
    // the same: the one with item 3 still stands apart.
    EXPECT_EQ(Consolidated(bill, true),
              "1 x #5 500, 2 x #30 3000, 2 x #1 400, 1 x #30 1500, subtotal, -100, paid 1000");
}

TEST(ConsolidateByItem, MenusOfTwoPricesStayTwoLines) {
    const BillShop shop;
    // The same part in a menu of 12.00 instead of 15.00. Joined, one row would have to show two
    // prices.
    const TrackRow cheaper = InMenu(3, 1, Row(RowType::ComboMenu, 30, 1200));
    EXPECT_EQ(Consolidated(Bill({Menu(1), Part(1, 2), Menu(2), Part(2, 2), cheaper, Part(3, 2)})),
              "2 x #30 3000, 2 x #2 0, 1 x #30 1200, 1 x #2 0");
}

TEST(ConsolidateByItem, ABanquetTooLongToTakeApartIsPooled) {
    const BillShop shop;
    std::vector<TrackRow> rows;
    for (uint8_t link = 1; link <= 2; link++) {
        // Sixteen menus in one row, and each of its six items is part of all sixteen. One row for
        // each piece would make 2 x 7 x 16 = 224 rows.
        rows.push_back(InMenu(link, 0xFFFF, Row(RowType::ComboMenu, 30, 16000, 16)));
        for (uint16_t item = 1; item <= 6; item++)
            rows.push_back(InMenu(link, 0xFFFF, Row(RowType::Item, item, 0, 16)));
    }
    TrackRecord bill = EmptyBill();
    SetRows(bill, rows);
    // The quantities are simply added, 16 + 16 = 32, and so are the prices. Only the first three
    // rows are compared.
    EXPECT_TRUE(Consolidated(bill).starts_with("32 x #30 32000, 32 x #1 0, 32 x #2 0"));
}

} // namespace
