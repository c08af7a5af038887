/*
 * Checks that bills on disk and the index over them tell the same story after saving, loading,
 * deleting, purging, joining and moving. Several tests call TrackIndex_Startup again, which builds
 * the index anew from the files, as after a restart. Others damage a file, make it unreadable, cut
 * the writing short at each possible point or kill the writer, and expect a whole bill, old or
 * new. The last one is about the sale a waiter has in hand when another of his is paid.
 */
#include "bill/TrackStore.h"

#include "DiskModel.h"
#include "KillDuring.h"
#include "UnreadableDisk.h"
#include "bill/Bills.h"
#include "bill/SaleInHand.h"
#include "bill/TrackTotals.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/bill/BillNumbers.h"
#include "fiscal/FiscalStarts.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

const Path Tracks = "\\Flash Disk\\Q7R\\Dati\\Tracks";
const Path Table12 = Tracks + "\\Track0\\T0_00012.trk";

void UseTracks() {
    ConfigRecord config{};
    strcpy(config.Folders[static_cast<int>(DataFolders::Tracks)], Tracks.CStr());
    Config_Use(config);
}

class TrackStore : public ::testing::Test {
protected:
    TrackStore() {
        // The folder has to be configured and present before the index starts, since that is where
        // it looks for bills.
        UseTracks();
        Folder_CreatePath(Tracks);
        TrackIndex_Startup();
    }
    ~TrackStore() override {
        // The index is shared by the whole process, so what one test leaves in it would be counted
        // by the next.
        for (uint8_t kind = 0; kind <= CompanionKind; ++kind) TrackIndex_Clear(Held(Track_Lock()), kind);
    }

    TrackRecord Stored(uint16_t number, std::initializer_list<TrackRow> rows) {
        TrackRecord bill = Bill(rows);
        bill.Number = number;
        Track_Recompute(bill);
        EXPECT_TRUE(Track_Save(0, number, bill));
        // Given back as Track_Save left it, with marks such as Saved set in its rows; a loaded
        // copy can thus be compared byte for byte.
        return bill;
    }

    BillShop Shop;
};

} // namespace

TEST_F(TrackStore, ABillComesBackAsItWas) {
    TrackRecord bill = Stored(12, {Item(1), Item(2)});
    EXPECT_TRUE(bill.Row[1].Saved);
    EXPECT_EQ(File_GetSize(Table12), 8819);

    TrackRecord found{};
    ASSERT_TRUE(Track_Load(0, 12, found));
    // Only the part that goes to disk is compared; the record has more behind it.
    EXPECT_EQ(std::memcmp(&found, &bill, sizeof(StoredTrack)), 0);
    EXPECT_FALSE(Track_Load(0, 13, found));
    EXPECT_EQ(found.Number, 12) << "a missing bill leaves the record as it is";

    TrackIndex_Startup();
    EXPECT_EQ(TrackIndex_Count(0), 1);
    EXPECT_EQ(TrackIndex_Totals(AllKinds).Total, 300);
}

TEST_F(TrackStore, ADamagedFileIsPutAside) {
    // An empty file, one that is a byte short, and a full record with nonsense in it.
    for (const size_t size : {size_t{0}, size_t{8818}, sizeof(StoredTrack)}) {
        Stored(12, {Item(1)});
        ASSERT_TRUE(File_Replace(Table12, Buffer(size, 0xFF)));
        TrackRecord bill{};
        EXPECT_FALSE(Track_Load(0, 12, bill));
        EXPECT_EQ(bill.RowCount, 0);
        EXPECT_FALSE(TrackIndex_Contains(0, 12));
        EXPECT_FALSE(Track_Exists(0, 12));
        const auto aside = Folder_Entries(Tracks + "\\Track0\\T0_00012.trk.*", Files);
        ASSERT_EQ(aside.size(), 1u);
        // Removed so that the next round again finds exactly one file put aside.
        File_Delete(aside[0].Full());
    }
}

TEST_F(TrackStore, ClosedSalesThatWaitForTheirPaperOutlastAStart) {
    const Path waiting = Tracks + "\\Track255\\T255_00001.trk";
    ASSERT_TRUE(File_Replace(waiting, Buffer(sizeof(StoredTrack))));
    TrackIndex_Startup();
    EXPECT_TRUE(File_Exists(waiting));
}

TEST_F(TrackStore, DeletingABillTakesItsCompanionAlong) {
    TrackRecord bill = Stored(12, {Item(1)});
    ASSERT_TRUE(Track_Save(CompanionKind, 12, bill));
    Track_Delete(0, 12);
    EXPECT_FALSE(Track_Exists(CompanionKind, 12));
    EXPECT_FALSE(TrackIndex_AnyOpen());
}

TEST_F(TrackStore, PurgingAKindLeavesTheOthers) {
    ASSERT_TRUE(NF525_Start());
    TrackRecord bill = Stored(12, {Item(1)});
    ASSERT_TRUE(Track_Save(1, 12, bill));
    ASSERT_TRUE(Track_Save(QueueKind, 7, bill));
    for (const uint8_t kind : {0, 1}) ASSERT_TRUE(StockFile_Write({{1, 2, 3}}, kind, 12));
    // The index alone knows number 13, yet the purge has to clear it too: TrackIndex_Count(0) must
    // come to 0 below.
    Track_UpdateIndex(0, 13, bill); // opened, never stored
    for (const uint8_t kind : {QueueKind, uint8_t{0}}) {
        EXPECT_TRUE(Track_PurgeKind(1, kind));
        EXPECT_EQ(Folder_Entries(Tracks + Stringx("\\Track|i\\*", {kind}).View(), Files).size(), 0u);
    }
    std::vector<StockLevel> levels;
    // The stock file of a bill goes with its kind; the one of kind 1 stays.
    EXPECT_FALSE(StockFile_Read(levels, 0, 12));
    EXPECT_TRUE(StockFile_Read(levels, 1, 12));
    EXPECT_EQ(TrackIndex_Count(0), 0);
    EXPECT_TRUE(Track_Exists(1, 12));
}

TEST_F(TrackStore, PurgingAKindLeavesWhatCannotBeReadJustNow) {
    Stored(12, {Item(1)});
    Stored(13, {Item(2)});
    {
        // The file is unreadable only while this object lives. The purge must report failure and
        // spare bill 12, but still go on to bill 13.
        const UnreadableDisk disk(Table12.View());
        EXPECT_FALSE(Track_PurgeKind(1, 0));
    }
    TrackRecord bill{};
    EXPECT_TRUE(Track_Load(0, 12, bill));
    EXPECT_FALSE(Track_Exists(0, 13));
}

TEST_F(TrackStore, JoiningStoresTheResult) {
    Stored(12, {Item(1)});
    TrackRecord bill = Stored(13, {Item(2)});
    // The stored bill 12 is joined into the one in memory and the sum is saved under 12: 100 + 200
    // = 300.
    ASSERT_TRUE(Track_LoadMerge(0, 12, bill));
    TrackRecord found{};
    ASSERT_TRUE(Track_Load(0, 12, found));
    EXPECT_EQ(found.RunningTotal, 300);

    TrackRecord paid = Stored(14, {Item(1), Row(RowType::Payment, BillShop::Cash, 100)});
    const TrackRecord before = paid;
    // A bill with a payment on it is refused and must not have been touched, not even in part.
    EXPECT_FALSE(Track_LoadMerge(0, 12, paid));
    EXPECT_EQ(std::memcmp(&paid, &before, sizeof(paid)), 0);
}

TEST_F(TrackStore, ABillThatWasDividedCountsOnce) {
    // The whole bill is 200 and its two parts are 100 each. Only the whole counts, so with the 300
    // of number 5000 the total is 500 and not 700.
    for (const uint16_t number : {uint16_t{12}, PartNumber(12, 1), PartNumber(12, 2)}) {
        TrackRecord bill = Bill({Item(1, number == 12 ? 2 : 1)});
        bill.Number = number;
        bill.SplitParts = 2;
        Track_Recompute(bill);
        ASSERT_TRUE(Track_Save(0, number, bill));
        EXPECT_EQ(TableNumberOf(bill), 12);
    }
    EXPECT_EQ(TableNumberOf(Stored(5000, {Item(3)})), 5000);
    EXPECT_EQ(TrackIndex_Totals(0).Total, 500);
}

TEST_F(TrackStore, NobodyOwesWhatIsPractised) {
    Stored(12, {Item(1)});
    TrackRecord practice = Bill({Item(2)});
    practice.Training = 1;
    Track_Recompute(practice);
    ASSERT_TRUE(Track_Save(0, 13, practice) && Track_Save(0, WaitingSaleOf(2), practice));
    EXPECT_TRUE(TrackIndex_HasOpenHigh(true));
    EXPECT_FALSE(TrackIndex_HasOpenHigh()) << "or the owner looks for it at the counter when he closes his day";
    EXPECT_EQ(TrackIndex_Totals(0).Total, 100);
    EXPECT_EQ(TrackIndex_CollectOwed(AllKinds).size(), 1u);
    EXPECT_TRUE(TrackIndex_HasOpenBills(0));
    Track_Delete(0, 12);
    EXPECT_FALSE(TrackIndex_HasOpenBills(0)) << "or only the learner could let the owner close his day";
    EXPECT_TRUE(TrackIndex_AnyOpen());
}

TEST_F(TrackStore, HeadsOfJoinedTablesKnowTheirMembers) {
    // The first owner, 0xFFFF, is a mark and not a table number, so Track_ReadOwner answers 0 for
    // table 1. Table 2 belongs to table 1 and is the only one deleted with it.
    for (const auto& [number, owner] : {std::pair(1, 0xFFFF), std::pair(2, 1), std::pair(3, 0)}) {
        TrackRecord bill = Bill({Item(1)});
        bill.Owner = owner;
        Track_Save(0, number, bill);
    }
    TrackRecord empty{};
    empty.Owner = HeadOfGroup;
    Track_Save(0, 4, empty);
    EXPECT_EQ(TrackIndex_Totals(0).Count, 2u);
    EXPECT_EQ(Track_ReadOwner(0, 2), 1);
    EXPECT_EQ(Track_ReadOwner(0, 1), 0);
    EXPECT_EQ(Track_DeleteByOwner(0, 1), std::vector<uint16_t>{2});
    EXPECT_EQ(TrackIndex_ListOwned(AllKinds).size(), 2u);
}

TEST_F(TrackStore, WhatNoKitchenKnowsYetIsForThePrintersOfItsNewKind) {
    constexpr uint8_t room = 0, takeAway = 2;
    constexpr uint32_t bar = 2, packing = 4;
    for (const auto& [kind, leftOut] : {std::pair(room, packing), std::pair(takeAway, bar)})
        Shop.Put<TrackSetupRecord>(kind + 1, "Kind", [&](auto& setup) { setup.DisabledPrinters = leftOut; });
    TrackRecord bill = Bill({Item(1), Item(2), Item(3)});
    for (TrackRow& row : Rows(bill)) row.PrinterMask = packing;
    bill.Row[0].Saved = bill.Row[1].Saved = 1; // the guest has it
    bill.Row[1].OnHold = 1;                    // once it is called
    bill.Row[2].Type = RowType::Menu;
    ASSERT_TRUE(Track_MoveToKind(room, takeAway, bill, 40));
    // The first dish is known to the kitchen, so the bit of its new kind is added to the old one:
    // 4 | 2 = 6. The other two, one on hold and one not saved, take over the new kind's bits
    // alone.
    EXPECT_EQ(bill.Row[0].PrinterMask, packing | bar);
    for (const int untold : {1, 2}) EXPECT_EQ(bill.Row[untold].PrinterMask, bar);
    EXPECT_TRUE(bill.OrderDue);
}

TEST_F(TrackStore, ACutLeavesTheOldOrTheNewBill) {
    TrackRecord bill = Stored(12, {Item(1)});
    // Made after the first save, so a bill of 100 is the state from which the cuts start.
    DiskModel disk;
    TrackRow more = Item(5);
    InsertRows(bill, 1, {&more, 1});
    Track_Recompute(bill);
    ASSERT_TRUE(Track_Save(0, 12, bill));
    disk.Acknowledge();
    ASSERT_TRUE(Track_MoveToKind(0, 2, bill, 40));
    disk.Acknowledge();
    // Acknowledged tells how many steps were complete before the cut. The old amount of 100 may
    // appear only before the first, and the old place only before the second. If both places have
    // a bill, the new one is taken.
    disk.EachCut([&] {
        TrackRecord old{}, moved{};
        const bool atOld = Track_Load(0, 12, old), atNew = Track_Load(2, 40, moved);
        ASSERT_TRUE(atOld || atNew);
        const TrackRecord& found = atNew ? moved : old;
        EXPECT_TRUE(found.RunningTotal == 600 || (found.RunningTotal == 100 && disk.Acknowledged() == 0));
        EXPECT_EQ(found.Number, atNew ? 40 : 12);
        EXPECT_TRUE(atNew || disk.Acknowledged() < 2);
    });
}

TEST_F(TrackStore, NoNoteTellsOfAPlaceThatACutKeptOutOfTheHeader) {
    // The bill says it is number 12 of kind 0. Saved under another number or kind, it must come
    // back without its signature.
    for (const auto& [kind, number] : {std::pair<uint8_t, uint16_t>(0, 12), {0, 40}, {2, 12}}) {
        TrackRecord bill = Stored(12, {Item(1)}), found{};
        strcpy(bill.ShortSignature, "abcd");
        ASSERT_TRUE(Track_Save(kind, number, bill) && Track_Load(kind, number, found));
        const bool isAtHome = kind == 0 && number == 12;
        EXPECT_STREQ(found.ShortSignature, isAtHome ? "abcd" : "") << int{kind} << " " << number;
    }
}

TEST_F(TrackStore, KillsLeaveTheOldOrTheNewBill) {
    for (int round = 0; round < Rounds(); ++round) {
        TrackRecord bill = Bill({Item(1)});
        const int saved = KillDuring(
            [&](int i) {
                // Fields in different places get the same number, so a file that mixes two saves
                // would show.
                bill.Row[0].Amount = i;
                std::fill_n(bill.TaxIdentifier, sizeof(bill.TaxIdentifier), static_cast<char>(i));
                bill.Voids[VoidRoom - 1].Item = static_cast<uint16_t>(i); // the end of the file
                return Track_Save(0, 12, bill);
            },
            100 + round * 37 % 3000);
        TrackRecord found{};
        ASSERT_TRUE(Track_Load(0, 12, found));
        // May be more than saved, as the write that was interrupted can have got through.
        EXPECT_GE(static_cast<int>(found.Row[0].Amount), saved);
        // Item has only 16 bits, so the amount is cut to the same width: 65537 would be stored as
        // 1.
        EXPECT_EQ(found.Voids[VoidRoom - 1].Item, found.Row[0].Amount & 0xFFFF);
    }
}

TEST_F(TrackStore, ASaleThatIsPaidLeavesTheNextOneInTheHand) {
    constexpr uint32_t day = 260105;
    SaleInHand next{};
    next.Bill = Bill({Item(1)});
    next.Bill.CurrentOperator = 7;
    next.Date = day;
    next.Time = 120010;
    SaleInHand_Leave(next);
    TrackRecord paid = next.Bill;
    paid.OpenDate = paid.StampDate = day;
    paid.OpenTime = 120005;
    paid.StampTime = 120030; // its printer is slow
    // What counts is when the paid sale was opened: 120005 is before 120010, so the sale in hand
    // is a later one and stays, although the stamp of 120030 is later still. Opened at 120020, the
    // paid sale is the newer one and the hand is emptied.
    SaleInHand_Settle(paid);
    EXPECT_EQ(SaleInHand_Owners(), std::vector<uint16_t>{7});
    paid.OpenTime = 120020;
    SaleInHand_Settle(paid);
    EXPECT_TRUE(SaleInHand_Owners().empty());
}
