/*
 * Checks how a bill is divided: pieces of a row, single menus out of a combo row, chosen units,
 * the last items, a seat, and marked rows that move to another bill. One rule runs through these
 * tests: pieces add up to what was there before, so rounding may shift a cent between them but
 * never lose one. Discounts over the whole bill still count once. The transfer tests give their
 * rows numbers first, and some send the pieces back to see the first bill restored.
 */
#include "bill/TrackSplit.h"

#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/TrackTransfer.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "sale/bill/SeatBills.h"
#include "sale/menus/PartPicker.h"

#include <gtest/gtest.h>

// The test framework makes a new fixture for each test, so each starts with a fresh shop. The
// member is private, hence no test can change its records.
class TrackSplitting : public ::testing::Test {
    const BillShop Shop;
};

TEST_F(TrackSplitting, ARowGivesPiecesWithTheirShareOfAll) {
    const TrackRow three = Row(RowType::Item, 1, 1000, 3), off = Row(RowType::FixedDiscount, 1, 100);
    TrackRecord bill = Bill({three, off, Item(2)});
    // Taking three of three would leave nothing behind, so that is no split.
    EXPECT_EQ(Track_SplitRowQuantity(bill, 0, 3, false), RowSplit::Refused);
    EXPECT_EQ(Track_SplitRowQuantity(bill, 0, 2, false), RowSplit::Done);
    // The parts fit together again: 334 and 666 make 1000, 34 and 66 make 100.
    EXPECT_EQ(Listed(bill), "1 x #1 334, -34, 2 x #1 666, -66, 1 x #2 200");
    EXPECT_EQ(bill.RunningTotal, 1100);
    EXPECT_EQ(bill.SavedRowCount, 0) << "all is new";

    // Quantity is 2 and RoundQuantity is 1 now. A row with such a change still open cannot be
    // split.
    bill.Row[2].RoundQuantity = 1;
    EXPECT_EQ(Track_SplitRowQuantity(bill, 2, 1, false), RowSplit::Pending);

    const TrackRow ofTable = Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7); // 5 %
    bill = Bill({three, ofTable});
    EXPECT_EQ(Track_SplitRowQuantity(bill, 0, 1, false), RowSplit::Done);
    // 5 % off 1000, taken once for both pieces together.
    EXPECT_EQ(bill.RunningTotal, 950);

    TrackRow weight = Row(RowType::ItemSurcharge, 1, 0);
    weight.OnScale = weight.Weighed = 1, weight.Measure = 750;
    bill = Bill({three, weight});
    EXPECT_EQ(Track_SplitRowQuantity(bill, 0, 1, false), RowSplit::Done);
    // The measure is shared by pieces: of 750 for three, two keep 500 and one gets 250.
    EXPECT_EQ(std::pair(+bill.Row[1].Measure, +bill.Row[3].Measure), std::pair(500, 250));

    TrackRow truffle = three;
    // One piece's share of a measure of 2 is less than 1. Even if it is rounded to 0, it must not
    // look like a weight still to be taken.
    truffle.OnScale = truffle.Weighed = 1, weight.Measure = 2;
    bill = Bill({truffle, weight});
    EXPECT_EQ(Track_SplitRowQuantity(bill, 0, 1, false), RowSplit::Done);
    EXPECT_EQ(Track_FindOpenItemSurcharge(bill), -1) << "nobody has to weigh a share";
}

TEST_F(TrackSplitting, EachComboMenuGetsARowAndItsOwnItems) {
    TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 2100, 2), both = Row(RowType::Item, 1, 0, 2);
    TrackRow second = Row(RowType::Item, 2, 100);
    for (TrackRow* row : {&menu, &both, &second}) row->LinkGroup = 5;
    // Each bit is one menu: 6 is binary 110, so the row holds two, and 4 is the second of them
    // alone.
    menu.Parts = both.Parts = 6;
    second.Parts = 4;
    TrackRecord bill = Bill({menu, both, second, Item(3, 2), Row(RowType::FixedDiscount, 1, 50)});
    Track_Recompute(bill);
    const int32_t total = bill.RunningTotal;
    EXPECT_EQ(Track_ExpandMenus(bill), MenuExpansion::Done);
    // The price includes the extra of the second menu.
    EXPECT_EQ(Listed(bill), "1 x #21 1100, 1 x #21 1000, 1 x #1 0, 1 x #1 0, 1 x #2 100, 2 x #3 600, -50");
    EXPECT_EQ(bill.RunningTotal, total);
    EXPECT_EQ(bill.Row[3].LinkGroup, bill.Row[1].LinkGroup);
    EXPECT_EQ(bill.Row[4].LinkGroup, bill.Row[1].LinkGroup);

    TrackRecord table = Bill({menu, both, Row(RowType::Promotion, BillItem::RecordDiscount, 0, 7)}); // 5 % of it once
    // Takes the menu with bit 4 out of link group 5, which halves 2100 into 1050 and 1050. The
    // discount row must not be doubled with it: 5 % off 2100 leaves 1995.
    EXPECT_TRUE(Track_SplitOffParts(table, 5, 4));
    EXPECT_EQ(Listed(table), "1 x #21 1050, 1 x #21 1050, 1 x #1 0, 1 x #1 0, 7 x #65534 0");
    EXPECT_EQ(Track_ExpandMenus(table), MenuExpansion::Done);
    EXPECT_EQ(table.RunningTotal, 1995);

    TrackRow lost = menu;
    lost.Amount = 0, lost.OfferReason = 1, lost.OfferedAmount = 2100;
    TrackRecord waste = Bill({lost});
    EXPECT_EQ(Track_ExpandMenus(waste), MenuExpansion::Done);
    // The menus were given away, so their amounts are 0 and the worth has to be divided instead.
    EXPECT_EQ(Row_Worth(waste.Row[0]) + Row_Worth(waste.Row[1]), 2100);

    TrackRecord plain = Bill({Item(1)});
    EXPECT_EQ(Track_ExpandMenus(plain), MenuExpansion::Nothing);
    menu.Quantity = 32;
    menu.Parts = ~0u;
    TrackRecord full = EmptyBill();
    // Seven rows of 32 menus each would grow to 224, more than a bill can hold. The bill must be
    // left as it was, not half expanded.
    for (int i = 0; i < 7; ++i, ++menu.LinkGroup) InsertRows(full, i, {&menu, 1});
    EXPECT_EQ(Track_ExpandMenus(full), MenuExpansion::NoRoom);
    EXPECT_EQ(full.RowCount, 7);
}

TEST_F(TrackSplitting, AGuestKeepsTheChosenPieces) {
    TrackRow three = Row(RowType::Item, 1, 900, 3), none = Item(2), other = Item(3);
    // In a marked row the bits name the units to keep: 5 is binary 101, two of three. A marked row
    // without bits goes entirely, together with the addition behind it, and an unmarked row stays
    // whole.
    three.Parts = 5;
    three.Marked = none.Marked = 1;
    TrackRecord bill = Bill({three, Row(RowType::FixedDiscount, 1, 30), none, Row(RowType::Addition, 1, 5), other});
    Track_KeepSelectedUnits(bill, false);
    EXPECT_EQ(Listed(bill), "2 x #1 600, -20, 1 x #3 300");
}

TEST_F(TrackSplitting, TheLastItemsGoWithWhatFollowsThem) {
    const TrackRow ofRegular = Row(RowType::Promotion, BillItem::PercentDiscount, 0, 1000);
    TrackRecord bill = Bill({Item(1), Item(2), Row(RowType::Addition, 1, 5), Item(3), ofRegular});
    // There are only three items, so four cannot be dropped and nothing is. Dropping two takes the
    // addition along but spares the promotion, which is for the whole bill: 10 % off 100 leaves
    // 90.
    EXPECT_FALSE(Track_DropLastItems(bill, 4));
    EXPECT_TRUE(Track_DropLastItems(bill, 2));
    EXPECT_EQ(bill.RowCount, 2);
    EXPECT_EQ(bill.RunningTotal, 90);
}

TEST_F(TrackSplitting, ASeatGetsItsOwnBill) {
    TrackRecord bill = Bill({Item(1), Item(2), Item(3)}), seat = EmptyBill();
    bill.Row[1].Seat = bill.SeatFilter = 2;
    EXPECT_TRUE(Track_CopySeat(seat, bill));
    EXPECT_EQ(Listed(seat), "1 x #2 200");
    Track_NextSeatBill(bill);
    EXPECT_FALSE(Track_CopySeat(seat, bill));
}

namespace {

// Numbers the rows, as the screen does on which a bill is divided.
void Number(TrackRecord& bill) {
    Track_Recompute(bill);
    for (int i = 0; i < bill.RowCount; ++i) bill.Row[i].WorkIndex = static_cast<uint8_t>(i + 1);
}

} // namespace

TEST_F(TrackSplitting, PiecesGoToAnotherBillAndBack) {
    TrackRecord bill =
        Bill({Row(RowType::Item, 1, 900, 3), Row(RowType::FixedDiscount, 1, 100), Item(5), Row(RowType::Subtotal, 0),
              Row(RowType::FixedDiscount, 1, 130), Row(RowType::PercentDiscount, 1, 0, 1000)});
    Number(bill);
    const int32_t total = bill.RunningTotal;
    const TransferOrder order{.Quantity = 2};
    TrackRecord guest = EmptyBill();

    Track_Mark(bill, 0, true);
    EXPECT_EQ(Track_TransferMarked(guest, bill, order), 0);
    // The subtotal is 900 - 100 + 500 = 1300. The guest takes 600 - 66 = 534 of it, and so 53 of
    // each 130; the 766 left behind bear 77.
    EXPECT_EQ(Listed(guest), "2 x #1 600, -66, subtotal, -53, -53");
    EXPECT_EQ(Listed(bill), "1 x #1 300, -34, 1 x #5 500, subtotal, -77, -77");
    EXPECT_EQ(guest.RunningTotal + bill.RunningTotal, total);

    // On the way back the pieces join the rows they came from instead of standing beside them, and
    // the shares of each discount become 130 again.
    Track_MarkAll(guest, true);
    EXPECT_EQ(Track_TransferMarked(bill, guest, order), 0);
    EXPECT_EQ(guest.RowCount, 0);
    EXPECT_EQ(Listed(bill), "3 x #1 900, -100, 1 x #5 500, subtotal, -130, -130");
}

TEST_F(TrackSplitting, WhatTheWineHasEarnedIsForWhoPaysIt) {
    TrackRow offer = Row(RowType::Promotion, 1, 20), wine = Item(2);
    offer.Promo = PromoKind::Total;
    offer.PromoGroup = wine.UsedByGroup = 1;
    TrackRecord bill = Bill({wine, Item(3), wine, Row(RowType::Subtotal, 0), offer}), guest = EmptyBill();
    Number(bill);
    // The offer takes 20 off two wines, 10 for each. Item 3 has no part in it and moves alone,
    // without a subtotal. The first wine then brings its 10 along, 200 - 10 = 190, and the same is
    // left for the other.
    for (const auto& [moved, total] : {std::pair(1, 300), {0, 300 + 190}}) {
        Track_Mark(bill, moved, true);
        EXPECT_EQ(Track_TransferMarked(guest, bill, {}), 0);
        EXPECT_EQ(guest.RunningTotal, total);
        EXPECT_EQ(AnyRow(guest, RowTypes{RowType::Subtotal}), total != 300) << Listed(guest);
    }
    EXPECT_EQ(bill.RunningTotal, 190);
}

TEST_F(TrackSplitting, AGiftIsWorthAsMuchInAllWhereverItsPiecesAre) {
    TrackRow gift = Row(RowType::Item, 1, 0, 3);
    gift.OfferReason = 2;
    gift.OfferedAmount = 900;
    TrackRecord bill = Bill({gift, Item(2)}), guest = EmptyBill();
    Number(bill);
    Track_Mark(bill, 0, true);
    EXPECT_EQ(Track_TransferMarked(guest, bill, {.Quantity = 2}), 0);
    EXPECT_EQ(Row_Worth(guest.Row[0]), 600);
    EXPECT_EQ(Row_Worth(bill.Row[0]), 300);
    Track_MarkAll(guest, true);
    EXPECT_EQ(Track_TransferMarked(bill, guest, {.Quantity = 2}), 0);
    EXPECT_EQ(Row_Worth(bill.Row[0]), 900);
}

TEST_F(TrackSplitting, ATextGoesAlongWithItsItem) {
    // The Info row is not marked; it goes because it stands behind the marked item. Its Item is an
    // index into Texts, so it has to point to the guest bill's own copy afterwards.
    TrackRecord bill = Bill({Item(1), Item(2), Row(RowType::Info, 0)});
    bill.ExtraRecordCount = 1;
    strcpy(bill.Texts[0].Text, "no salt");
    Number(bill);
    TrackRecord guest = EmptyBill();
    Track_Mark(bill, 1, true);
    EXPECT_EQ(Track_TransferMarked(guest, bill, {}), 0);
    EXPECT_EQ(Listed(bill), "1 x #1 100");
    EXPECT_EQ(bill.ExtraRecordCount, 0);
    ASSERT_EQ(guest.RowCount, 2);
    EXPECT_STREQ(guest.Texts[guest.Row[1].Item].Text, "no salt");
}
