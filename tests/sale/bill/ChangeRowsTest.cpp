/*
 * Checks what becomes of the marked rows of a bill when they get a new quantity or price, are
 * voided, or when the last item is repeated. Marked builds the bill, adds it up and sets the
 * marks, a RegEntry carries what was typed, and the function under test changes the bill and
 * answers with a RowChange. The tests compare that answer and the rows as Listed prints them, and
 * where it matters the void log, the event log or the stock. A change answered with Refused must
 * leave the rows as they were.
 */
#include "sale/bill/ChangeRows.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/stock/StockControl.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "data/records/Groups.h"
#include "sale/bill/RowSelection.h"
#include "sale/screen/RegEntry.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

enum Waiter : uint16_t { Manager = 1, Novice = 2 };

// Money off the line above. Listed prints it as a negative amount, so Off(20) reads -20.
const TrackRow Off(uint32_t amount) { return Row(RowType::FixedDiscount, 1, amount); }

class ChangingRows : public ::testing::Test {
protected:
    // Item n costs n times 100 in these tests. Item 1 may cost 500 at most through its group, and
    // item 8 has 4 pieces in stock that cannot be oversold. The expected prices and quantities
    // below rest on these numbers.
    ChangingRows() {
        Shop.Put<WaiterRecord>(Manager, "Anna", [](WaiterRecord& waiter) { waiter.Manager = 1; });
        Shop.Put<WaiterRecord>(Novice, "Ben");
        Shop.Put<GroupRecord>(9, "Drinks", [](GroupRecord& group) { group.MaxPrice = 500; }); // of item 1
        Shop.Put<PluRecord>(8, "Last", [](PluRecord& item) { item.Stock = item.StockLock = 1; });
        Stock().PutEntry({8, 4, 0});
    }

    // The functions under test get no waiter of their own: whose rights count is read from the
    // bill, so the operator has to be set here.
    static TrackRecord Marked(std::initializer_list<TrackRow> rows, std::initializer_list<int> marks, uint16_t waiter) {
        TrackRecord bill = Bill(rows);
        bill.CurrentOperator = waiter;
        Track_Recompute(bill);
        for (const int row : marks) Track_Mark(bill, row, true);
        return bill;
    }

    BillShop Shop;
};

} // namespace

TEST_F(ChangingRows, QuantitiesChangeWithAllThatBelongsToTheItem) {
    // With SavedRowCount at RowCount, every row counts as stored, and then only the manager may
    // take pieces off.
    const auto stored = [](TrackRecord bill) {
        bill.SavedRowCount = bill.RowCount;
        return bill;
    };
    // The glass is copied before the share gets its ExtraSelection, so each of the two rows is
    // refused for a reason of its own.
    TrackRow share = Item(1, 2), glass = share, locked = Item(8, 2);
    share.ExtraSelection = 3;
    glass.Shared = 1;
    glass.PortionsTaken = 3;
    TrackRow sent = Item(1, 4);
    sent.Sent = 1;
    // Pieces taken off a sent row need an event. With EventCount at EventRoom there is no place
    // for one, so the row has to stay.
    const auto withFullLog = [&](TrackRecord bill) {
        bill.State = BillState::Recalled;
        bill.EventCount = EventRoom;
        return stored(bill);
    };
    // A fixed discount keeps its amount, while an addition follows the quantity: 20 for two pieces
    // becomes 10 for one. A discount must be covered by its own item: 3 x 100 is less than 350,
    // and the 800 of another item on the bill doesn't help.
    const struct {
        const char* What;
        TrackRecord Bill;
        uint16_t Quantity;
        RowChange Result;
        const char* Rows;
    } cases[] = {
        {"more", Marked({Item(1, 2), Off(20)}, {0, 1}, Novice), 3, RowChange::Done, "3 x #1 300, -20"},
        {"with its condiment", Marked({Item(1, 2), Row(RowType::Addition, 1, 20)}, {0, 1}, Novice), 1, RowChange::Done,
         "1 x #1 100, +10"},
        {"stored rows", stored(Marked({Item(1, 2)}, {0}, Novice)), 1, RowChange::NotAllowed, "2 x #1 200"},
        {"stored rows by the manager", stored(Marked({Item(1, 2)}, {0}, Manager)), 1, RowChange::Done, "1 x #1 100"},
        {"below the discount", Marked({Item(1, 4), Off(350)}, {0}, Manager), 3, RowChange::BelowZero,
         "4 x #1 400, -350"},
        {"below the discount, for which the wine would pay", Marked({Item(8), Item(1, 4), Off(350)}, {1, 2}, Manager),
         3, RowChange::BelowZero, "1 x #8 800, 4 x #1 400, -350"},
        {"what no log has room for", withFullLog(Marked({sent}, {0}, Manager)), 1, RowChange::Refused, "4 x #1 400"},
        {"a share", Marked({share}, {0}, Manager), 3, RowChange::Refused, "2 x #1 200"},
        {"what is left of a bottle that guests share", Marked({glass}, {0}, Manager), 3, RowChange::Refused,
         "2 x #1 200"},
        {"as many as there are", Marked({locked}, {0}, Manager), 6, RowChange::Done, "6 x #8 4800"},
        {"more than there are", Marked({Item(1), locked}, {0, 1}, Manager), 7, RowChange::NotInStock,
         "1 x #1 100, 2 x #8 1600"},
    };
    for (const auto& c : cases) {
        TrackRecord bill = c.Bill;
        RegEntry entry{};
        entry.QuantityTaken = 1;
        entry.Quantity = c.Quantity;
        EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), c.Result) << c.What;
        EXPECT_EQ(Listed(bill), c.Rows) << c.What;
        // The 2 pieces on the bill count along with the 4 in stock, so 6 are possible and 7 are
        // not; the entry then holds the 6. Item 1 is marked too and has no such limit, yet it
        // keeps its quantity: all marked rows change or none.
        EXPECT_TRUE(c.Result != RowChange::NotInStock || entry.Quantity == 6) << "what there is";
    }
}

TEST_F(ChangingRows, OnlyWhoMayGiveAwayGivesMoreOfAGift) {
    RegEntry nine{};
    nine.QuantityTaken = 1;
    nine.Quantity = 9;
    for (const Waiter waiter : {Novice, Manager}) {
        TrackRow gift = Item(1);
        // This makes the row a gift. More of it is given in the name of the waiter who changes it,
        // so WaiterSlot goes from 0 to 1 for the manager and stays 0 after a refusal.
        gift.SecondTotal = 1;
        TrackRecord bill = Marked({gift}, {0}, waiter);
        const RowChange expected = waiter == Manager ? RowChange::Done : RowChange::GiftRefused;
        bill.CurrentWaiterSlot = 1;
        EXPECT_EQ(Track_ChangeMarkedRows(bill, nine), expected);
        EXPECT_EQ(+bill.Row[0].WaiterSlot, waiter == Manager) << "in whose name it is given";
    }
}

TEST_F(ChangingRows, PiecesTakenOffARowAreLoggedLikeVoids) {
    TrackRecord bill = Marked({Item(1, 5), Item(2, 1)}, {0, 1}, Novice);
    RegEntry entry{};
    entry.QuantityTaken = 1;
    entry.Quantity = 2;
    EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), RowChange::Done);
    // Going from 5 to 2 takes off 3 pieces worth 300. The other row goes from 1 to 2, and an
    // increase is no void.
    ASSERT_EQ(bill.VoidCount, 1) << "the other row grew";
    EXPECT_EQ(+bill.Voids[0].Quantity, 3);
    EXPECT_EQ(+bill.Voids[0].Amount, 300);

    // Without room in the void log no piece may go, or it would vanish from the bill without a
    // trace.
    bill.VoidCount = VoidRoom;
    entry.Quantity = 1;
    Track_Mark(bill, 0, true);
    EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), RowChange::Refused);
    EXPECT_EQ(Listed(bill), "2 x #1 200, 2 x #2 400");
}

TEST_F(ChangingRows, ServedRowsAreVoidedTogetherOrNotAtAll) {
    TrackRecord served = Marked({Item(1, 5), Item(2)}, {0, 1}, Manager);
    served.State = BillState::Recalled;
    served.SavedRowCount = served.RowCount;
    served.RoundHeader = 1;
    served.EventCount = EventRoom - 1; // the log has room for one of them
    // Each served row needs an event of its own when voided. Two rows are marked and one place is
    // free, so not even the first may go.
    for (TrackRow& row : Rows(served)) row.Sent = row.Saved = 1;
    EXPECT_EQ(Track_VoidMarkedRows(served, 10, served.SavedRowCount), RowChange::Refused);
    EXPECT_EQ(Listed(served), "5 x #1 500, 1 x #2 200");
}

TEST_F(ChangingRows, WhatIsTakenOffALineThatStaysIsToldBesideAServedLine) {
    TrackRecord served = Marked({Item(1), Item(2), Row(RowType::ItemSurcharge, 7, 300)}, {0, 2}, Manager);
    served.State = BillState::Recalled;
    served.SavedRowCount = served.RowCount;
    for (TrackRow& row : Rows(served)) row.Sent = row.Saved = 1;
    ASSERT_EQ(Track_VoidMarkedRows(served, 10, served.SavedRowCount), RowChange::Done);
    // One event is the header of the round, the other the dish. The surcharge belongs to item 2,
    // which stays, so its 300 goes to the void log instead.
    EXPECT_EQ(served.EventCount, 2) << "the kitchen hears of the dish";
    ASSERT_EQ(served.VoidCount, 1);
    EXPECT_EQ(+served.Voids[0].Amount, 300);
}

TEST_F(ChangingRows, AStoredRowStaysOneBehindANewRow) {
    TrackRow dessert = Item(2);
    dessert.Saved = dessert.Sent = 1;
    const auto recalled = [&](int marked, Waiter waiter) {
        TrackRecord bill = Marked({Item(1), dessert}, {marked}, waiter);
        bill.State = BillState::Recalled;
        // The count says one stored row, but that row is the second one. The row's own Saved flag
        // has to decide: the novice may void the new row at index 0 and not the dessert at index
        // 1.
        bill.SavedRowCount = 1;
        return bill;
    };
    TrackRecord bill = recalled(1, Novice);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 1), RowChange::NotAllowed);
    bill = recalled(0, Novice);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 1), RowChange::Done);
    bill = recalled(1, Manager);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 1), RowChange::Done);
    EXPECT_EQ(bill.EventCount, 2) << "the kitchen is told";
}

TEST_F(ChangingRows, WhatIsOrderedAfterAStoredRowWasVoidedIsNew) {
    const TrackRow tenPercent = Row(RowType::PercentDiscount, 0, 0, 1000);
    // Only the item or the menu is marked. What is left, a subtotal with a percentage of nothing
    // or a course without dishes, has to go with it.
    const TrackRecord stored[] = {Marked({Item(1), Row(RowType::Subtotal, 0), tenPercent}, {0}, Manager),
                                  Marked({Row(RowType::Menu, 1, 900), CourseRow(1)}, {0}, Manager)};
    for (TrackRecord bill : stored) {
        bill.State = BillState::Recalled;
        bill.SavedRowCount = bill.RowCount;
        for (TrackRow& row : Rows(bill)) row.Sent = row.Saved = 1;
        ASSERT_EQ(Track_VoidMarkedRows(bill, 10, bill.SavedRowCount), RowChange::Done);
        EXPECT_EQ(Listed(bill), "");
        // Were the old count kept, the next rows ordered would take the places of stored ones and
        // pass for stored themselves.
        EXPECT_EQ(bill.SavedRowCount, 0);
    }
}

TEST_F(ChangingRows, PricesChangeForThoseWhoMay) {
    // The limit of 500 holds for one piece. As a line price, 900 for two pieces is 450 each and
    // passes, while 1002 is 501 each and doesn't. A price of 20 makes 40 for the line, less than
    // the 50 taken off it.
    const struct {
        uint16_t Waiter;
        uint32_t Price;
        RowChange Result;
        const char* Rows;
        bool IsOfLine = false; // else each piece costs so much
    } cases[] = {
        {Manager, 450, RowChange::Done, "2 x #1 900, -50"},
        {Manager, 501, RowChange::PriceTooHigh, "2 x #1 200, -50"},
        {Manager, 20, RowChange::BelowZero, "2 x #1 200, -50"},
        {Novice, 450, RowChange::NotAllowed, "2 x #1 200, -50"},
        {Manager, 900, RowChange::Done, "2 x #1 900, -50", true},
        {Manager, 1002, RowChange::PriceTooHigh, "2 x #1 200, -50", true},
    };
    for (const auto& c : cases) {
        Shop.Settings([&](SetupRecord& settings) { settings.AbsolutePriceChange = c.IsOfLine; });
        TrackRecord bill = Marked({Item(1, 2), Off(50)}, {0}, c.Waiter);
        RegEntry entry{};
        // These flags make the entry a price and not a quantity, although Quantity is filled in as
        // well.
        entry.PriceLast = entry.PriceTaken = 1;
        entry.Quantity = 1;
        entry.Price = c.Price;
        EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), c.Result) << c.Price;
        EXPECT_EQ(Listed(bill), c.Rows) << c.Price;
    }
}

TEST_F(ChangingRows, ANewPricePaysForWhatIsTakenOffIt) {
    // The rate is in hundredths of a percent, so 5000 is half. It shrinks with the price, 10 of
    // 20, and always fits; a fixed 50 doesn't fit into 20, even with 800 for another item on the
    // bill.
    const TrackRow half = Row(RowType::PercentDiscount, 1, 0, 5000);
    const struct {
        TrackRow Discount;
        RowChange Result;
        const char* Rows;
    } cases[] = {{half, RowChange::Done, "1 x #8 800, 1 x #1 20, -10"},
                 {Off(50), RowChange::BelowZero, "1 x #8 800, 1 x #1 100, -50"}};
    for (const auto& c : cases) {
        TrackRecord bill = Marked({Item(8), Item(1), c.Discount}, {1}, Manager);
        RegEntry entry{};
        entry.PriceLast = entry.PriceTaken = 1;
        entry.Quantity = 1;
        entry.Price = 20;
        EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), c.Result);
        EXPECT_EQ(Listed(bill), c.Rows);
    }
}

TEST_F(ChangingRows, VoidedRowsAreGoneAndLogged) {
    const auto with = [](TrackRecord bill, auto change) {
        change(bill);
        return bill;
    };
    const auto isStored = [](TrackRecord& bill) { bill.SavedRowCount = 1; };
    // Every row that goes is logged, so an item with its addition makes 2 voids and an item with
    // subtotal and discount makes 3. If old and new rows are marked together, the novice loses the
    // new one only, and the answer is OnlyNewRows.
    const struct {
        const char* What;
        TrackRecord Bill;
        RowChange Result;
        const char* Rows;
        int Voids;
    } cases[] = {
        {"with its modifiers", Marked({Item(1), Row(RowType::Addition, 1, 5), Item(2)}, {0}, Novice), RowChange::Done,
         "1 x #2 200", 2},
        {"its discount would stay", Marked({Item(5), Row(RowType::Subtotal, 0), Off(200)}, {0}, Manager),
         RowChange::BelowZero, "1 x #5 500, subtotal, -200", 0},
        {"both", Marked({Item(5), Row(RowType::Subtotal, 0), Off(200)}, {0, 1, 2}, Manager), RowChange::Done, "", 3},
        {"a stored row", with(Marked({Item(1), Item(2)}, {0}, Novice), isStored), RowChange::NotAllowed,
         "1 x #1 100, 1 x #2 200", 0},
        {"only the new one", with(Marked({Item(1), Item(2)}, {0, 1}, Novice), isStored), RowChange::OnlyNewRows,
         "1 x #1 100", 1},
        {"a full log", with(Marked({Item(1), Item(2)}, {0}, Manager), [](TrackRecord& bill) { bill.VoidCount = 20; }),
         RowChange::Refused, "1 x #1 100, 1 x #2 200", 20},
    };
    for (const auto& c : cases) {
        TrackRecord bill = c.Bill;
        EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), c.Result) << c.What;
        EXPECT_EQ(Listed(bill), c.Rows) << c.What;
        EXPECT_EQ(bill.VoidCount, c.Voids) << c.What;
        // After Done, OnlyNewRows and Refused no marks may be left; only NotAllowed and BelowZero
        // may keep them.
        EXPECT_TRUE(c.Result == RowChange::NotAllowed || bill.MarkedCount == 0 || c.Result == RowChange::BelowZero);
    }
}

TEST_F(ChangingRows, AMenuLosesOnePieceAtATime) {
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 2000, 2), item = Row(RowType::Item, 1, 300, 2);
    menu.LinkGroup = item.LinkGroup = 1;
    menu.Parts = item.Parts = 3;
    TrackRecord bill = Marked({menu, item, Off(10)}, {1}, Manager);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
    // One piece of the item is worth 150. That amount moves to the menu, so both rows together
    // still make 2300, and the discount on the item is halved from 10 to 5.
    EXPECT_EQ(Listed(bill), "2 x #21 2150, 1 x #1 150, -5") << "the menu's price includes the item";
    // The first void took the marks away, so the piece that is left has to be marked again.
    Track_Mark(bill, 1, true);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
    EXPECT_EQ(Listed(bill), "2 x #21 2300");
}

TEST_F(ChangingRows, WhatIsLeftOfAGiftCostsNothing) {
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 2000, 2), item = Row(RowType::Item, 1, 0, 2);
    menu.LinkGroup = item.LinkGroup = 1;
    menu.Parts = item.Parts = 3;
    item.OfferReason = 1;
    item.OfferedAmount = 300;
    TrackRecord bill = Marked({menu, item}, {1}, Manager);
    EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 0), RowChange::Done);
    ASSERT_EQ(bill.RowCount, 2);
    EXPECT_EQ(bill.Row[1].Quantity, 1);
    EXPECT_EQ(bill.Row[1].Amount, 0u);
    EXPECT_EQ(bill.Row[1].OfferedAmount, 150);
    // The row costs nothing, so the log takes the value that was given away: half of 300, as one
    // of two pieces goes.
    EXPECT_EQ(+bill.Voids[0].Amount, 150);
}

TEST_F(ChangingRows, VoidedItemsAreBackInStockOnce) {
    for (const bool ordered : {false, true}) { // the log of orders books what it takes back
        // Both rounds start from 4 pieces again.
        Stock().PutEntry({8, 4, 0});
        TrackRow item = Item(8, 2);
        item.StockTracked = 1;
        TrackRecord bill = Marked({Item(1), item}, {1}, Manager);
        bill.Number = 12;
        if (ordered) bill.State = BillState::Recalled;
        Stock().ApplyTrack(bill, true);
        EXPECT_EQ(Stock().GetLevel(8).Available, 2);
        EXPECT_EQ(Track_VoidMarkedRows(bill, 10, 2), RowChange::Done);
        // The bill took 2 of the 4, and the void brings them back. Were they booked both by the
        // void and by the log of orders, there would be 6.
        EXPECT_EQ(Stock().GetLevel(8).Available, 4) << ordered;
    }
}

TEST_F(ChangingRows, ATouchMarksWhatBelongsTogether) {
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 900), part = Item(1);
    menu.LinkGroup = part.LinkGroup = 1;
    part.MenuPosition = 1;
    TrackRecord bill = Bill({Item(1), Row(RowType::Addition, 1, 5), Off(1), Item(2), menu, part, part});
    // An addition or a discount leads to its whole line, and the head of a menu to all its parts.
    // A part stands alone by line and brings the menu by MarkUnit::Menu. A row outside a menu
    // falls back to its line, as row 2 does.
    const struct {
        int Row;
        MarkUnit Unit;
        const char* Marks;
    } cases[] = {
        {0, MarkUnit::Line, "1110000"}, {1, MarkUnit::Line, "1110000"}, {3, MarkUnit::Line, "0001000"},
        {4, MarkUnit::Line, "0000111"}, {5, MarkUnit::Line, "0000010"}, {5, MarkUnit::Menu, "0000111"},
        {2, MarkUnit::Menu, "1110000"},
    };
    for (const auto& c : cases) {
        Track_ClearMarks(bill);
        Track_MarkRow(bill, c.Row, false, c.Unit);
        std::string marks;
        for (const TrackRow& row : Rows(bill)) marks += row.Marked ? '1' : '0';
        EXPECT_EQ(marks, c.Marks) << c.Row;
        EXPECT_EQ(bill.MarkedCount, std::ranges::count(marks, '1'));
        // The same touch takes off all the marks it has set, not just that of the touched row.
        Track_MarkRow(bill, c.Row, false, c.Unit);
        EXPECT_EQ(bill.MarkedCount, 0) << "touched again";
    }
}

TEST_F(ChangingRows, TheLastItemOnceMore) {
    // Without a typed number one piece is added, 97 to 98, and at 98 no more can be. A typed
    // number is the new quantity and not an addition: 1 with 7 typed gives 7, not 8.
    for (const auto& [quantity, typed, repeated] : {std::tuple(97, 0, 98), {98, 0, 0}, {1, 7, 7}}) {
        const TrackRow sum = Row(RowType::Subtotal, BillItem::First); // a regular's discount comes last
        const TrackRow off = Row(RowType::Promotion, BillItem::PercentDiscount, 0, 500);
        TrackRecord bill = Marked({Item(2), Item(1, quantity), sum, off}, {0}, Manager);
        RegEntry entry{};
        entry.Number = typed;
        // This call only prepares the bill and the entry; Track_ChangeMarkedRows does the change.
        // The last item is row 1, although a subtotal and a promotion follow it and row 0 was
        // marked before.
        EXPECT_EQ(Track_RepeatLastItem(bill, entry), repeated != 0);
        if (!repeated) continue;
        EXPECT_EQ(Track_ChangeMarkedRows(bill, entry), RowChange::Done);
        EXPECT_EQ(bill.Row[1].Quantity, repeated);
    }
}
