/*
 * Checks the stock count: StockControl keeps a level per item and, apart from it, the pieces that
 * open bills hold; what is available is the level less those. ApplyTrack books a bill's rows in
 * place of what the same bill held before, and ApplyClosedTrack turns the hold into a change of
 * the stored level. The fixture writes items, refund reasons and a level file before it loads,
 * since loading keeps only items that are counted.
 */
#include "bill/stock/StockControl.h"

#include "FullDisk.h"
#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/Texts.h"
#include "data/system/SetupEdit.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

const Path StockFile = "\\Flash Disk\\StockControlData.bin";
constexpr uint8_t Returned = 4, Lost = 5; // why a bill was refunded

// Item 1 has 10 pieces and a minimum of 8, item 2 has 5 and a minimum of 0, item 3 has one piece
// and a minimum of one. Only item 2 is locked. Shop is declared before Stock, so it is built first
// and destroyed last.
class Stocked : public ::testing::Test {
protected:
    Stocked() {
        for (const uint16_t n : {1, 2, 3}) {
            Shop.Put<PluRecord>(n, "Item", [&](PluRecord& item) {
                item.Stock = n == 1 ? 1 : 2;
                item.StockLock = n == 2;
            });
        }
        Shop.Put<RefundReasonRecord>(Returned, "", [](RefundReasonRecord& reason) { reason.UpdateStock = 1; });
        Shop.Put<RefundReasonRecord>(Lost);
        Store({{1, 10, 8}, {2, 5, 0}, {3, 1, 1}});
        EXPECT_TRUE(Stock.Load(StockFile));
    }

    // Writes the levels as raw records of six bytes, past the StockControl, which sees them at its
    // next Load.
    static void Store(const std::vector<StockLevel>& levels) {
        File_Replace(StockFile, {reinterpret_cast<const uint8_t*>(levels.data()), levels.size() * sizeof(StockLevel)});
    }
    static TrackRow Counted(uint16_t item, uint16_t quantity) {
        TrackRow row = Item(item, quantity);
        row.StockTracked = 1;
        return row;
    }

    BillShop Shop;
    StockControl Stock;
};

} // namespace

TEST_F(Stocked, OnlyItemsThatAreCountedStayInTheFile) {
    Store({{1, 10, 8}, {4, 7, 0}, {77, 7, 0}});
    ASSERT_TRUE(Stock.Load());
    EXPECT_EQ(Stock.Entries().size(), 1u);
    // One record is left: loading has dropped the items that are not counted from the file too,
    // not just from memory.
    EXPECT_EQ(File_GetSize(StockFile), 6);
    EXPECT_TRUE(Stock.PutEntries(std::array{StockLevel{4, 3, 0}}));
    ASSERT_TRUE(Stock.Save());
    ASSERT_TRUE(Stock.Load());
    EXPECT_EQ(Stock.GetLevel(4).Level, 3) << "it is counted now";
}

TEST_F(Stocked, AnOpenBillHoldsWhatItsRowsName) {
    const BillKey bill{0, 12};
    const StockChange change = Stock.Book(bill, 1, 3);
    // 10 - 3 = 7 is below the minimum of 8 while 10 was above it, so the two flags together show
    // that this booking crossed the line.
    EXPECT_TRUE(change.IsLow);
    EXPECT_FALSE(change.WasLow);
    // A new level leaves the hold alone: 20 - 3 = 17.
    Stock.SetEntry({1, 20, 8});
    EXPECT_EQ(Stock.GetLevel(1).Available, 17);
    EXPECT_TRUE(Stock.ReleaseTrack(bill));
    EXPECT_EQ(Stock.GetLevel(1).Available, 20);
}

TEST_F(Stocked, WhatAnOpenBillHoldsOverNightIsNoneOfTheNextDays) {
    Shop.Put<PluRecord>(1, "Item", [](PluRecord& item) { item.Stock = item.StockAutoReset = 1; });
    TrackRecord bill = Bill({Counted(1, 3)});
    EXPECT_TRUE(Stock.ApplyTrack(bill, true));
    // The item goes to 0 and the 3 pieces held from the day before are forgotten with it.
    // Otherwise -3 would be available, and closing the bill would take the level below 0.
    EXPECT_EQ(Stock.EmptyDaily().size(), 1u);
    EXPECT_EQ(Stock.GetLevel(1).Available, 0);
    Stock.ApplyClosedTrack(bill);
    EXPECT_TRUE(Stock.GetLevel(1).Level == 0 && Stock.GetLevel(1).Available == 0);
}

TEST_F(Stocked, WhatIsInHandHereIsTakenOffWhatTheServerSays) {
    Stock.Book({0, 7}, 1, 3);
    // The entry says a level of 10 with 6 available. The 3 held here are not in that number yet,
    // so 3 remain until the bill lets go.
    Stock.FollowServer({{1, 10, 8}, 6});
    EXPECT_EQ(Stock.GetLevel(1).Available, 3);
    Stock.ReleaseTrack({0, 7});
    EXPECT_EQ(Stock.GetLevel(1).Available, 6);

    StockControl uncounted; // until the server sends the first level
    // Booked and released before a level is known, the pieces must leave no trace, so that the
    // server's 6 stands as it is.
    uncounted.Book({0, 7}, 1, 3);
    uncounted.ReleaseTrack({0, 7});
    uncounted.FollowServer({{1, 10, 8}, 6});
    EXPECT_EQ(uncounted.GetLevel(1).Available, 6);
}

TEST_F(Stocked, AClosedBillTakesItsItemsOrBringsThemBack) {
    const struct {
        const char* What;
        uint16_t Number, LinkedTrack;
        uint8_t Reason;
        int16_t Level;
        bool IsPractice = false;
    } cases[] = {
        {"table", 12, 0, 0, 7},
        {"counter sale", 0, 0, 0, 7},
        {"linked table", 12, 3, 0, 7},
        {"returned", 12, 0, Returned, 13},
        {"lost", 12, 0, Lost, 10},
        {"practice", 0, 0, 0, 10, true},
        {"practice, returned", 12, 0, Returned, 10, true},
    };
    for (const auto& c : cases) {
        Store({{1, 10, 8}});
        ASSERT_TRUE(Stock.Load());
        TrackRecord bill = Bill({Counted(1, 3), Item(2)});
        bill.Number = c.Number;
        bill.LinkedTrack = c.LinkedTrack;
        bill.Training = c.IsPractice;
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(Stock.ApplyTrack(bill, true)); // each change of the bill books anew
        EXPECT_EQ(Stock.GetLevel(1).Available, c.IsPractice ? 10 : 7) << c.What;
        // The reason decides at closing: without one the 3 pieces go off, Returned brings them
        // back to make 13, and Lost leaves 10. Practice changes nothing in either case.
        bill.ReasonIndex = c.Reason;
        Stock.ApplyClosedTrack(bill);
        EXPECT_EQ(Stock.GetLevel(1).Level, c.Level) << c.What;
        EXPECT_EQ(Stock.GetLevel(1).Available, c.Level) << c.What;
        // Loading again shows that closing has written the file as well.
        ASSERT_TRUE(Stock.Load());
        EXPECT_EQ(Stock.GetLevel(1).Level, c.Level) << c.What << ": stored";
    }
}

TEST_F(Stocked, OthersHearOfPiecesThatAnOrderHasNoMore) {
    Store({{1, 10, 8}});
    ASSERT_TRUE(Stock.Load());
    // Each bill is a new record under the same key, so its hold replaces the one before. From 1 to
    // 3 to 3 pieces nothing comes free, and there is no news.
    for (const uint16_t pieces : {1, 3, 3}) {
        TrackRecord bill = Bill({Counted(1, pieces)});
        Stock.ApplyTrack(bill, true);
    }
    EXPECT_FALSE(Stock.TakeNews());
    TrackRecord bill = Bill({Counted(1, 1)});
    // Going back from 3 pieces to 1 frees two, and that is news.
    Stock.ApplyTrack(bill, true);
    EXPECT_TRUE(Stock.TakeNews());
}

TEST_F(Stocked, AfterAStartOpenBillsHoldTheSame) {
    ConfigRecord config{};
    strcpy(config.Folders[static_cast<int>(DataFolders::Tracks)], "\\Flash Disk\\Tracks");
    Config_Use(config);
    Folder_CreatePath("\\Flash Disk\\Tracks");
    TrackIndex_Startup();
    TrackRecord bill = Bill({Counted(1, 2), Counted(1, 1)});
    bill.LinkedTrack = 3;
    ASSERT_TRUE(Track_Save(0, 12, bill));
    SetupEdit()->Networked = 1; // a client, whose server will say the same
    ASSERT_TRUE(Stock.Reload());
    // The server's 7 already leaves out the 3 pieces of the open bill. Taking them off again would
    // give 4.
    Stock.FollowServer({{1, 10, 8}, 7});
    EXPECT_EQ(Stock.GetLevel(1).Available, 7);
    SetupEdit()->Networked = 0;
    // Without a server the hold is rebuilt from the saved bill: 10 - 2 - 1 = 7.
    ASSERT_TRUE(Stock.Reload());
    EXPECT_EQ(Stock.GetLevel(1).Available, 7);
    Stock.ApplyTrack(bill, true);
    EXPECT_EQ(Stock.GetLevel(1).Available, 7) << "not twice";
    Track_Delete(0, 12);
}

TEST_F(Stocked, WhatAClientSoldIsTakenOnceAndStored) {
    constexpr uint32_t mark = 99;
    const SoldStock sold[] = {{1, 3}};
    {
        const FullDisk full;
        EXPECT_FALSE(Stock.TakeSold(sold, mark));
    }
    // The failed try may leave neither its deduction nor its mark behind: the same mark is
    // accepted now, and the level ends at 7, not at 4 or 10.
    EXPECT_TRUE(Stock.TakeSold(sold, mark));
    ASSERT_TRUE(Stock.Load());
    EXPECT_EQ(Stock.GetLevel(1).Level, 7);
}

TEST_F(Stocked, AYearWithoutADeliveryEndsAtTheLowestLevel) {
    // The marks differ, so each sale counts. 10 - 45,000 does not fit into 16 bits and stops at
    // -32,767; the booking after it must not wrap round to a positive number.
    for (const uint32_t month : {1, 2, 3}) EXPECT_TRUE(Stock.TakeSold(std::array{SoldStock{1, 15'000}}, month));
    Stock.Book({0, 7}, 1, 3);
    EXPECT_EQ(Stock.GetLevel(1).Level, -INT16_MAX);
    EXPECT_EQ(Stock.GetLevel(1).Available, -INT16_MAX);
}

TEST_F(Stocked, ADeliveryThatCannotBeStoredIsNotThere) {
    const int before = Stock.GetLevel(1).Level;
    {
        const FullDisk full;
        EXPECT_FALSE(Stock.StoreEntry({1, 50, 0}));
    }
    EXPECT_EQ(Stock.GetLevel(1).Level, before);
}

TEST_F(Stocked, ALockedItemCannotBeOversold) {
    // Item 1 may go over its 10 pieces because it is not locked. The two rows of item 2 are added
    // up: 3 + 2 just fits into 5, and 3 + 3 does not.
    TrackRecord bill = Bill({Counted(1, 99), Counted(2, 3), Counted(2, 2)});
    EXPECT_TRUE(Stock.CheckTrack(bill));
    bill.Row[2].Quantity = 3;
    EXPECT_FALSE(Stock.CheckTrack(bill));
    bill.Row[1].Sent = 1;
    EXPECT_TRUE(Stock.CheckTrack(bill)) << "the kitchen has those already";
    bill.Row[1].Sent = 0, bill.Row[1].Saved = 1;
    EXPECT_TRUE(Stock.CheckTrack(bill)) << "they wait for their course";
    // The marked row gives its 3 pieces back, so 5 + 3 is just enough for 8.
    bill.Row[1].Marked = 1;
    bill.Row[2].Quantity = 8;
    EXPECT_TRUE(Stock.CheckTrack(bill)) << "and are taken back";
}

TEST_F(Stocked, HandheldsHearOfWhatIsSoldOut) {
    Stock.Book({0, 1}, 1, 5);
    // Item 1 has 5 left with a minimum of 8, and item 3 is at its minimum of one. Both are under
    // stock, but only item 3, whose Stock is 2, is listed as sold out while it still has a piece.
    EXPECT_EQ(Stock.UnderStock().size(), 2u);
    ASSERT_EQ(Stock.SoldOut().size(), 1u);
    EXPECT_EQ(Stock.SoldOut()[0].Item, 3);
}
