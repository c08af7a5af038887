/*
 * Checks a bill that is split into equal parts and put together again, wholly or in steps. Serve
 * stores a bill at a table, splitting leaves that bill as the base and stores each part under a
 * number made by PartNumber, and Rejoin takes a mask in which bit 0 is part 1. Rejoin answers with
 * the table's number once nothing is outstanding, otherwise with that of the lowest part joined.
 * Throughout, the guests together must owe what the table owed, to the cent. The tests share the
 * stored bills and their index, so the order of saving, splitting and deleting matters.
 */
#include "bill/EqualSplit.h"

#include "DiskModel.h"
#include "bill/BillDesk.h"
#include "bill/Bills.h"
#include "bill/DrinkCards.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "sale/table/TableJoin.h"

#include <gtest/gtest.h>

namespace {

constexpr BillKey Table7{0, 7};

class EqualSplit : public testing::Test {
protected:
    // Runs after the fixture's shop is set up, so the index of open bills starts anew with the
    // stores of this test.
    void SetUp() override { TrackIndex_Startup(); }

    // Takes a copy and recomputes it, so a test can hand over rows without totals and keep its own
    // bill as it was. A failed ASSERT leaves only this function, and the test goes on.
    static void Serve(TrackRecord bill, uint16_t table = Table7.Number) {
        bill.Number = table;
        Track_Recompute(bill);
        ASSERT_TRUE(Track_Save(0, table, bill));
    }
    // Part 0 is the table's own bill, which stays stored as the base while its parts are open.
    static std::string Part(int part) {
        TrackRecord bill{};
        return Track_Load(0, PartNumber(Table7.Number, part), bill) ? Listed(bill) : "none";
    }
    // What the guests would be asked for
    struct Sums {
        int32_t Owed = 0, Points = 0;
        bool operator==(const Sums&) const = default;
    };
    static Sums OfGuests() {
        Sums sums;
        for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) {
            TrackHeader bill;
            // The base still holds the whole bill beside its parts; counting it would double what
            // is owed.
            if (!Track_LoadHeader(0, open.Number, bill) || IsSplitBase(bill)) continue;
            sums.Owed += bill.RunningTotal;
            sums.Points += bill.Points;
        }
        return sums;
    }

    BillShop Store;
};

TEST_F(EqualSplit, DealsOutWhatDividesAndSharesTheRest) {
    Serve(Bill({Item(1, 4), Row(RowType::FixedDiscount, 1, 100), Item(9, 3), Row(RowType::Payment, 1, 500)}));
    // The four pieces divide into 2 and 2 and the discount into 50 and 50. Three pieces don't
    // divide, so each part shows all three at half their price, 2700 / 2 = 1350. The payment stays
    // with part 1. The 5 is the mark by which this split is known afterwards.
    ASSERT_TRUE(Track_SplitEqually(0, 7, 2, 5));
    EXPECT_EQ(Part(1), "2 x #1 200, -50, 3 x #9 1350, paid 500");
    EXPECT_EQ(Part(2), "2 x #1 200, -50, 3 x #9 1350");
    EXPECT_TRUE(Track_SplitPartExists(0, 7, 5));
    EXPECT_FALSE(Track_SplitPartExists(0, 7, 6));
    EXPECT_TRUE(Track_AnySplitPartOpen());
    EXPECT_FALSE(Track_SplitEqually(0, 7, 3, 6)); // once only
}

TEST_F(EqualSplit, LosesNoCentAndComesTogetherAgain) {
    const TrackRow discounts[] = {Row(RowType::FixedDiscount, 1, 1000), Row(RowType::PercentDiscount, 1, 0, 1000)};
    // 101 is odd, so the points don't divide evenly by two either: a part that only rounded down
    // would lose one.
    TrackRow points = Row(RowType::Promotion, 1);
    points.Promo = PromoKind::Points;
    points.Points = 101;
    const TrackRow covers = Row(RowType::Covers, 1, 600, 6);
    TrackRow invited = covers;
    // The same covers again, but counted in the second total and not in what is owed.
    invited.SecondTotal = 1;
    const TrackRow menu = Row(RowType::DayMenu, 1, 1790);
    for (const TrackRow& discount : discounts) {
        // Six pieces divide by 2, 3 and 6 but not by 4 or 5, so over the loop the same rows are
        // now dealt out and now shared.
        TrackRecord bill = Bill({covers, invited, Item(1, 6), Item(5), points, Row(RowType::Addition, 1, 2), menu, menu,
                                 Row(RowType::Subtotal, 0), discount});
        Track_Recompute(bill);
        for (int parts = 2; parts <= MostSplitParts; ++parts) {
            SCOPED_TRACE(parts);
            Serve(bill);
            ASSERT_NE(Bills().Split(Table7, parts), 0);
            EXPECT_EQ(OfGuests(), (Sums{bill.RunningTotal, 101}));
            TrackRecord some{}, joined{};
            // For an odd number, parts 2 and 3 are joined first into part 2. Part 3 no longer
            // exists then, and its bit is taken out: with three parts the second mask is 0b111
            // without 0b100, so 0b011.
            const int gone = parts % 2 ? 0b100 : 0; // two guests pay together, then all do
            EXPECT_TRUE(gone == 0 || Bills().Rejoin(Table7, 0b110, some) == PartNumber(7, 2));
            ASSERT_EQ(Bills().Rejoin(Table7, ((1 << parts) - 1) & ~gone, joined), 7);
            // Shared rows must become whole rows again, in their old order and with their old
            // amounts, and the split's mark has to go.
            EXPECT_EQ(Part(0), Listed(bill));
            EXPECT_EQ(joined.Points, 101);
            EXPECT_EQ(joined.SplitId, 0);
            EXPECT_FALSE(Track_AnySplitPartOpen());
        }
    }
}

TEST_F(EqualSplit, ComesTogetherInTwoGoesAlsoWhereNobodySharesADish) {
    const TrackRecord bill = Bill({Item(1, 3)});
    Serve(bill);
    ASSERT_NE(Bills().Split(Table7, 3), 0);
    TrackRecord more{}, joined{};
    ASSERT_TRUE(Track_LoadSplit(more, 0, Table7.Number, 1));
    // Part 1 orders one more of the same. Parts 1 and 2 then have 2 + 1 = 3 pieces, the number the
    // whole table began with.
    more.Row[0].Quantity = 2;
    more.Row[0].Amount = 200;
    Serve(more, more.Number);
    EXPECT_EQ(Bills().Rejoin(Table7, 0b011, joined), PartNumber(7, 1))
        << "as many as all had, but the third still owes";
    // Part 1 now stands for the first two, and with part 3 all are back: 3 + 1 = 4 pieces, and the
    // table has its own number again.
    EXPECT_EQ(Bills().Rejoin(Table7, 0b101, joined), 7);
    EXPECT_EQ(Part(0), "4 x #1 400");
    EXPECT_FALSE(Track_AnySplitPartOpen());
}

TEST_F(EqualSplit, WhoeverHasPaidIsNotMadeUpForByWhatTheOthersOrder) {
    Serve(Bill({Item(1, 3)}));
    ASSERT_NE(Bills().Split(Table7, 3), 0);
    TrackRecord base{}, more{}, joined{};
    ASSERT_TRUE(Track_Load(0, Table7.Number, base) && Track_LoadSplit(more, 0, Table7.Number, 2));
    // PartMoved has one bit for each part, bit 0 for part 1. It is saved in the base before the
    // part is deleted, so the base knows that this share is settled.
    base.PartMoved = 1; // the first part is booked
    Serve(base);
    Track_DeleteForGood(0, PartNumber(Table7.Number, 1));
    more.Row[0].Quantity = 2;
    more.Row[0].Amount = 200;
    Serve(more, more.Number);
    // Parts 2 and 3 have 2 + 1 = 3 pieces, as many as the table had, but one of them is a new
    // order. The result must remain a part, or the share already paid would come back on the bill.
    EXPECT_EQ(Bills().Rejoin(Table7, 0b110, joined), PartNumber(7, 2)) << "two shares";
}

TEST_F(EqualSplit, SharesWhatEachTableIsCharged) {
    // A fixed 1.00 for each bill, not a percentage. Three parts that each worked it out for
    // themselves would pay 3.00.
    Store.Put<DiscountChargeRecord>(8, "Service", [](DiscountChargeRecord& service) {
        service.IsAmount = 1;
        service.Value = 100;
    });
    Serve(Bill({Item(5), Row(RowType::Promotion, BillItem::RecordSurcharge, 0, 8)}));
    ASSERT_NE(Bills().Split(Table7, 3), 0);
    std::vector<int32_t> owed;
    for (int part = 1; part <= 3; ++part) {
        TrackHeader bill;
        ASSERT_TRUE(Track_LoadHeader(0, PartNumber(Table7.Number, part), bill));
        owed.push_back(bill.RunningTotal);
    }
    // 500 for the item and 100 for the service make 600, so 200 for each of the three.
    EXPECT_EQ(owed, (std::vector<int32_t>{200, 200, 200}));

    TrackRecord second{}, joined{};
    ASSERT_TRUE(Track_LoadSplit(second, 0, Table7.Number, 2));
    second.Row[0] = Item(1);
    // With the selection cleared, the charge no longer counts as the share dealt out and is worked
    // out anew when the part is saved.
    second.Row[1].ExtraSelection = 0; // anew since they have ordered
    Serve(second, second.Number);
    ASSERT_NE(Bills().Rejoin(Table7, 0b110, joined), 0);
    // 133 is the new item at 100 with 33 of the service, 200 is the third part's share. One charge
    // row is left for both.
    EXPECT_EQ(joined.RunningTotal, 133 + 200);
    const auto isCharge = [](const TrackRow& row) { return row.Item == BillItem::RecordSurcharge; };
    EXPECT_EQ(std::ranges::count_if(Rows(joined), isCharge), 1) << "as when they pay";
}

TEST_F(EqualSplit, ARegularsTableThatIsChargedForServiceHasItsDiscountOnce) {
    Store.Put<DiscountChargeRecord>(8, "Service", [](DiscountChargeRecord& service) {
        service.IsAmount = 1;
        service.Value = 100;
    });
    TrackRow subtotal = Row(RowType::Subtotal, 0),
             percentage = Row(RowType::Promotion, BillItem::PercentDiscount, 0, 500);
    // Marks the second subtotal and its percentage as those that come from the customer, apart
    // from the 10 % given by hand before them.
    subtotal.Extra = percentage.Extra = RowMark::Customer;
    TrackRecord bill = Bill({Item(9, 3), Row(RowType::Subtotal, 0), Row(RowType::PercentDiscount, 1, 0, 1000), subtotal,
                             percentage, Row(RowType::Promotion, BillItem::RecordSurcharge, 0, 8)});
    bill.Customer = 12;
    Track_Recompute(bill);
    Serve(bill);
    ASSERT_NE(Bills().Split(Table7, 2), 0);
    TrackRecord joined{};
    EXPECT_EQ(Bills().Rejoin(Table7, 0b11, joined), 7);
    // The total holds two percentages and a fixed charge, each worked out on what stands before
    // it. Any of them taken twice or on another base would show here.
    EXPECT_EQ(joined.RunningTotal, bill.RunningTotal);
}

TEST_F(EqualSplit, WhatOneGuestWasGivenIsHisWhenAllPayTogether) {
    const TrackRow tenOff = Row(RowType::PercentDiscount, 1, 0, 1000);
    TrackRow menus = Row(RowType::ComboMenu, BillShop::Combo, 2000, 2);
    menus.LinkGroup = 1;
    menus.Parts = 0b11;
    const struct {
        int Behind;
        std::vector<TrackRow> Given;
        int32_t Worth;
    } cases[] = {
        {0, {tenOff}, 100}, {1, {tenOff}, 30}, {2, {tenOff}, 20}, {2, {Row(RowType::Subtotal, 0), tenOff}, 150}};
    for (const auto& given : cases) {
        Serve(Bill({menus, Item(6), Item(2, 2)}));
        ASSERT_NE(Bills().Split(Table7, 2), 0);
        TrackRecord part{};
        ASSERT_TRUE(Track_LoadSplit(part, 0, 7, 2));
        // The row goes right behind the one it is for, as a percentage refers to what stands
        // before it.
        InsertRows(part, given.Behind + 1, given.Given);
        Track_Recompute(part);
        ASSERT_TRUE(Track_Save(0, part.Number, part));
        EXPECT_EQ(OfGuests().Owed, 3000 - given.Worth);
        TrackRecord joined{};
        ASSERT_EQ(Bills().Rejoin(Table7, 0b11, joined), 7);
        // In the joined bill the rows are whole again, with 2000, 600 and 400. The discount must
        // still be worth 10 % of one guest's share, not of the whole row.
        EXPECT_EQ(joined.RunningTotal, 3000 - given.Worth) << Listed(joined);
        // Clears the table, since the next case serves and splits the same number.
        Track_Delete(0, 7);
    }
}

TEST_F(EqualSplit, ADrinkCardIsOwedOnceByAllGuestsTogether) {
    const TrackRow card = Row(RowType::Item, 30);
    Store.Put<PluRecord>(card.Item, "Card", [](PluRecord& item) {
        item.Type = PluType::DrinkCard;
        item.Prices[0] = 2000;
    });
    Serve(Bill({card, Item(5)}));
    ASSERT_NE(Bills().Split(Table7, 4), 0);
    TrackRecord joined{};
    ASSERT_NE(Bills().Rejoin(Table7, 0b0110, joined), 0);
    // The card costs 2000 and covers the 500 of item 5, so the table owes 2000 in all. A quarter
    // is 500, and part 2 carries two quarters after the joining.
    const std::pair<int, int32_t> shares[] = {{1, 500}, {2, 1000}, {4, 500}};
    for (const auto& [part, owed] : shares) {
        TrackRecord bill{};
        ASSERT_TRUE(Track_LoadSplit(bill, 0, 7, part));
        EXPECT_TRUE(Track_SettleDrinkCards(bill));
        EXPECT_EQ(bill.RunningTotal, owed);
        InsertRows(bill, bill.RowCount, {&card, 1}); // one of his own
        // Settling may be asked for again and again on the same bill; the second time must not add
        // the card once more.
        for (int asked = 0; asked < 2; ++asked) Track_SettleDrinkCards(bill);
        EXPECT_EQ(bill.RunningTotal, owed + 2000);
    }
    constexpr BillKey table8{0, 8};
    Serve(Bill({card}), table8.Number);
    ASSERT_NE(Bills().Split(table8, 3), 0);
    int32_t sum = 0;
    for (int part = 1; part <= 3; ++part) {
        TrackRecord bill{};
        ASSERT_TRUE(Track_LoadSplit(bill, 0, table8.Number, part));
        Track_SettleDrinkCards(bill);
        sum += bill.RunningTotal;
    }
    // 2000 doesn't divide by three. The parts may differ by a cent, but their sum may not.
    EXPECT_EQ(sum, 2000);
}

TEST_F(EqualSplit, ADrinkCardIsOwedByItsOwnGuestUnlessItIsGivenToHim) {
    TrackRow card = Row(RowType::Item, 30), drink = Item(5);
    Store.Put<PluRecord>(card.Item, "Card", [](PluRecord& item) {
        item.Type = PluType::DrinkCard;
        item.Prices[0] = 2000;
    });
    card.Seat = drink.Seat = 1;
    TrackRecord bill = Bill({card, drink});
    card.Seat = 2;
    InsertRows(bill, bill.RowCount, {&card, 1});
    for (const int seat : {0, 1, 2}) { // 0: together
        // Seat 0 takes both cards, 4000; seats 1 and 2 have one each, 2000.
        bill.SeatFilter = bill.SplitCounter = seat;
        EXPECT_TRUE(Track_SettleDrinkCards(bill));
        EXPECT_EQ(bill.RunningTotal, seat ? 2000 : 4000) << seat;
        // The charge is what the card adds to the drinks already on the bill: 4000 - 500 = 3500
        // together, 2000 - 500 = 1500 for seat 1, and the full 2000 for seat 2, which has had
        // nothing.
        EXPECT_EQ(DrinkCards_Charge(bill), bill.RunningTotal - (seat == 2 ? 0 : +drink.Amount)) << seat;
    }
    bill.SeatFilter = bill.SplitCounter = 0;
    // The cards now count in the second total only. Nothing is owed for them, and the drink is no
    // longer covered: its own 500 remains.
    for (TrackRow& row : Rows(bill)) row.SecondTotal = row.Item == card.Item;
    Track_SettleDrinkCards(bill);
    EXPECT_EQ(bill.RunningTotal, drink.Amount);
}

TEST_F(EqualSplit, LeavesTheDessertsToBeChosenWithTheFirstPart) {
    TrackRow menus = Row(RowType::ComboMenu, BillShop::Combo, 2000, 2), open = Row(RowType::OpenCombo, 1, 0, 2);
    // Both rows belong to the two menus, which are bits 0 and 1 of Parts.
    for (TrackRow* row : {&menus, &open}) row->LinkGroup = 1, row->Parts = 0b11;
    Serve(Bill({menus, Item(2, 2), open}));
    ASSERT_NE(Bills().Split(Table7, 2), 0);
    // Menus and items are dealt out one to each, but the row still to be chosen stays whole, with
    // quantity 2, in part 1 alone.
    EXPECT_EQ(Part(1), "1 x #21 1000, 1 x #2 200, 2 x #1 0");
    EXPECT_EQ(Part(2), "1 x #21 1000, 1 x #2 200");
}

TEST_F(EqualSplit, KnowsWhatWasOrderedSinceThePreBill) {
    TrackRow grown = Item(1, 8);
    grown.OnPreBill = 1;
    grown.NewPieces = 2;
    // With four parts there are two pieces each, and the two new ones go to parts 2 and 4. Eight
    // don't divide by three, so each part has a share of the whole row and keeps its count of 2.
    // Joined, both ways must give 8 pieces with 2 new.
    for (const int parts : {4, 3}) { // two pieces each, or a share of all
        Serve(Bill({grown}));
        ASSERT_NE(Bills().Split(Table7, parts), 0);
        for (int index = 1; index <= parts; ++index) {
            TrackRecord part{};
            ASSERT_TRUE(Track_LoadSplit(part, 0, 7, index));
            EXPECT_EQ(part.Row[0].NewPieces, parts == 3 ? 2 : index % 2 ? 0 : 1) << index;
        }
        TrackRecord joined{};
        ASSERT_EQ(Bills().Rejoin(Table7, (1 << parts) - 1, joined), 7);
        EXPECT_EQ(std::pair(+joined.Row[0].Quantity, +joined.Row[0].NewPieces), std::pair(8, 2));
        Track_Delete(0, 7);
    }
}

TEST_F(EqualSplit, SharesWholeCoins) {
    Store.Settings([](SetupRecord& settings) { settings.TruncationUnit = 5; }); // 1.00
    const TrackRecord bill = Bill({Item(8), Row(RowType::Addition, 1, 53)});
    const auto owes = [](int part) {
        TrackHeader share;
        return Track_LoadHeader(0, PartNumber(7, part), share) ? share.RunningTotal : -1;
    };
    for (const uint16_t joins : {0b011, 0b111}) {
        Serve(bill);
        ASSERT_NE(Bills().Split(Table7, 3), 0);
        // 800 + 53 = 853 is cut to 800 in whole coins, dealt out as 300, 300 and 200. The first
        // parts bear the coins that don't divide.
        EXPECT_EQ(std::tuple(owes(1), owes(2), owes(3)), std::tuple(300, 300, 200));
        TrackRecord joined{};
        ASSERT_NE(Bills().Rejoin(Table7, joins, joined), 0);
        // When all are back, the table has its exact 853 again. Two of three keep the sum of what
        // they were asked for, 600.
        EXPECT_EQ(joined.RunningTotal, joins == 0b111 ? 853 : 600);
        // In the first round part 3 is still open beside the joined one, so everything stored is
        // deleted and not only table 7.
        for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) Track_Delete(0, open.Number);
    }
}

TEST_F(EqualSplit, LeavesATableAloneThatHasTheNumberOfAPart) {
    Serve(Bill({Item(1)}));
    // An ordinary bill under the number that part 2 of table 7 would take. The number alone must
    // not make it a part: splitting is refused, and clearing up stray parts leaves it in place.
    Serve(Bill({Item(2)}), PartNumber(7, 2));
    Serve(Bill({Item(3)}), 65523);
    EXPECT_FALSE(Track_SplitPartExists(0, 7));
    EXPECT_FALSE(Track_AnySplitPartOpen());
    EXPECT_EQ(Bills().Split(Table7, 2), 0);
    Track_DropStrayParts();
    EXPECT_EQ(Part(2), "1 x #2 200");
}

TEST_F(EqualSplit, LeavesATableWholeThatHasPaidMoreThanAPart) {
    Serve(Bill({Item(9), Row(RowType::Payment, 1, 500)}));
    // Half of 900 is 450, less than the 500 already paid, so part 1 would be owed money. Nothing
    // is changed then: no part is stored, and the table reads as before.
    EXPECT_EQ(Bills().Split(Table7, 2), 0);
    EXPECT_EQ(Part(1), "none");
    EXPECT_EQ(Part(0), "1 x #9 900, paid 500");
    // With the last argument set, the split is carried out all the same.
    EXPECT_TRUE(Track_SplitEqually(0, 7, 2, 5, true)) << "which an older server has done";
}

TEST_F(EqualSplit, FreesTheTableWithTheLastPart) {
    Serve(Bill({Item(1)}));
    ASSERT_NE(Bills().Split(Table7, 2), 0);
    for (const int index : {1, 2}) {
        // Asked before each part goes: the table's bill must still be there for the second, after
        // the first has gone.
        EXPECT_NE(Part(0), "none");
        TrackRecord part{};
        ASSERT_TRUE(Track_LoadSplit(part, 0, 7, index));
        Track_Delete(0, part.Number);
        // Follows the deletion, as the base is freed by the end of the split that finds no other
        // part open.
        Track_EndSplit(part);
    }
    EXPECT_EQ(Part(0), "none");
}

TEST_F(EqualSplit, OwesTheSameWhateverMomentThePowerGoes) {
    Serve(Bill({Item(1, 3), Item(7)}));
    // Begins after the table is served, so the cuts fall within the splitting and joining below.
    DiskModel disk;
    ASSERT_NE(Bills().Split(Table7, 3), 0);
    TrackRecord joined{};
    ASSERT_EQ(Bills().Rejoin(Table7, 0b110, joined), PartNumber(7, 2));
    // Two of the three shares: 2 x 100, and 467 of the 700, which leaves 233 for part 1. With its
    // 100 that part owes 333, and 333 + 667 = 1000.
    EXPECT_EQ(Part(2), "2 x #1 200, 2 x #7 467");
    // For each state the disk could be left in, this goes through a start of the till: read the
    // index, finish a join that was begun, then drop parts without a valid split. The guests must
    // owe 1000 whichever step was cut off.
    disk.EachCut([&] {
        TrackIndex_Startup();
        Table_FinishJoin();
        Track_DropStrayParts();
        EXPECT_EQ(OfGuests().Owed, 1000);
    });
}

} // namespace
