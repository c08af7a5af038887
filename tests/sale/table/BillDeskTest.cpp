/*
 * Checks how bills are opened, stored, released, moved, joined and linked, and who may do so while
 * another waiter or device holds a table. The tests work on stored bills and on the global lock
 * list and table index, which the fixture resets. The later ones cut the power at the steps of an
 * operation, run what a start would do, and check that an order is neither lost nor there twice.
 * For these, everything that must already be on disk is written before the DiskModel is made,
 * since the cuts concern what happens after it.
 */
#include "bill/BillDesk.h"

#include "DiskModel.h"
#include "UnreadableDisk.h"
#include "bill/Bills.h"
#include "bill/ChronoFiles.h"
#include "bill/SaleInHand.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "core/file/DataFolders.h"
#include "data/bill/BillNumbers.h"
#include "data/records/TrackSetups.h"
#include "link/protocol/LockList.h"
#include "sale/table/InHand.h"
#include "sale/table/TableJoin.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Camille = 1, Hugo = 2, Manager = 3, Trainee = 4;

class Desk : public testing::Test {
protected:
    // The index and the locks are global and would carry tables over from the test before. The
    // four waiters differ only in their rights: Manager and Trainee each have one flag set,
    // Camille and Hugo none.
    void SetUp() override {
        TrackIndex_Startup();
        TableLocks = {};
        PutWaiter(Camille, [](WaiterRecord&) {});
        PutWaiter(Hugo, [](WaiterRecord&) {});
        PutWaiter(Manager, [](WaiterRecord& waiter) { waiter.Manager = 1; });
        PutWaiter(Trainee, [](WaiterRecord& waiter) { waiter.Training = 1; });
    }
    void PutWaiter(uint16_t n, auto change) { Store.Put<WaiterRecord>(n, "Waiter", change); }

    static OpenAnswer Open(uint16_t table, uint16_t waiter, TrackRecord& bill) {
        // Cleared first, so that rows found after opening come from the store and not from an
        // earlier use of the same variable.
        bill = {};
        return Bills().Open({0, table}, {.Waiter = waiter}, bill);
    }
    static OpenAnswer Open(uint16_t table, uint16_t waiter) {
        TrackRecord bill;
        return Open(table, waiter, bill);
    }
    // Adds the row at the end and computes the totals before storing, so that the stored bill
    // already has the right sum. It doesn't release the table.
    static void Order(TrackRecord& bill, uint16_t item) {
        const TrackRow row = Item(item);
        InsertRows(bill, bill.RowCount, {&row, 1});
        Track_Recompute(bill);
        ASSERT_TRUE(Bills().Store(bill));
    }
    // A table with one order
    static TrackRecord Serve(uint16_t table, uint16_t waiter, uint16_t item) {
        TrackRecord bill;
        Open(table, waiter, bill);
        Order(bill, item);
        // Frees the table, so that a test can open it for another waiter and gets an answer about
        // rights, not about a lock.
        Bills().Release({0, table});
        return bill;
    }
    // What Camille has in her hand: an order of table 5, and one more line that nobody has stored yet.
    static SaleInHand AddedToTable5() {
        SaleInHand hand{};
        // Both copies start as the stored bill with item 1; only Bill then gets item 2. The
        // difference between the two is what nobody has stored.
        hand.Bill = hand.Stored = Serve(5, Camille, 1);
        const TrackRow fresh = Item(2);
        InsertRows(hand.Bill, 1, {&fresh, 1});
        return hand;
    }
    // Reads the stored bill without opening the table, so it takes no lock. "none" means that
    // there is no bill, which differs from the empty text of a bill without rows.
    static std::string Stored(uint16_t table) {
        TrackRecord bill{};
        return Track_Load(0, table, bill) ? Listed(bill) : "none";
    }

    BillShop Store;
};

TEST_F(Desk, KeepsATableThatIsOpenedOrderedTwiceAndOpenedAfterARestart) {
    TrackRecord bill;
    EXPECT_EQ(Open(5, Camille, bill), OpenAnswer::New);
    Order(bill, 1);
    EXPECT_EQ(Open(5, Camille, bill), OpenAnswer::Loaded);
    Order(bill, 2);
    // Builds the index again as a start does. The table must then be found from what was stored,
    // with both orders.
    TrackIndex_Startup();
    EXPECT_EQ(Open(5, Camille, bill), OpenAnswer::Loaded);
    EXPECT_EQ(Listed(bill), "1 x #1 100, 1 x #2 200");
    EXPECT_EQ(bill.RunningTotal, 300);
    EXPECT_EQ(bill.CurrentOperator, Camille);
}

// Opening alone enters the table in the index. Releasing it without an order must remove it again,
// or it would look occupied.
TEST_F(Desk, ForgetsATableWhereNobodyOrdered) {
    Open(5, Camille);
    EXPECT_TRUE(TrackIndex_Contains(0, 5));
    Bills().Release({0, 5});
    EXPECT_FALSE(TrackIndex_Contains(0, 5));
}

TEST_F(Desk, GivesATableToItsWaiterAndToThoseWhoMayHaveAll) {
    Serve(5, Camille, 1);
    EXPECT_EQ(Open(5, Hugo), OpenAnswer::NotAllowed);
    EXPECT_EQ(Open(5, Manager), OpenAnswer::Loaded);
    EXPECT_EQ(Open(5, Trainee), OpenAnswer::NotAllowed); // his sales don't count
}

TEST_F(Desk, KnowsWhoWorksOnATableElsewhere) {
    Serve(5, Camille, 1);
    const Holder handheld{.Letter = 'n', .Node = {1, 2, 3, 4, 5, 6}, .Terminal = 9, .Waiter = Hugo};
    // The part is kept in the bits above the table number: 5 | 1 << 12 is 4101, part 1 of table 5.
    // Asking for table 5 itself must still meet this lock, and releasing table 5 frees it.
    TableLocks.Take({0, 5 | 1 << 12}, handheld); // a part of the bill: the whole table is locked
    EXPECT_EQ(Open(5, Camille), OpenAnswer::InUse);
    EXPECT_EQ(TableLocks.HolderAgainst({0, 5}, {.Waiter = Camille}), Hugo);
    // A holder isn't in its own way: 0 means that nobody else stands against it.
    EXPECT_EQ(TableLocks.HolderAgainst({0, 5}, handheld), 0);
    TableLocks.Release({0, 5});
    EXPECT_EQ(Open(5, Camille), OpenAnswer::Loaded);
}

TEST_F(Desk, LetsAWaiterGoOnAtHisTillWhileHisHandheldHasATable) {
    const Holder till{.Letter = 'G', .Waiter = Camille};
    const Holder handheld{.Letter = 'n', .Node = {1, 2, 3, 4, 5, 6}, .Waiter = Camille};
    // This is the place of her waiting sale, not table 5. The lock of the handheld is on the
    // table, yet it is reported against this place as well.
    const BillKey place{0, WaitingSaleOf(Camille)};
    TableLocks.Take({0, 5}, handheld);
    EXPECT_EQ(TableLocks.HolderAgainst(place, till), Camille) << "who signs on works nowhere else";
    // Once the till has taken the place with the last argument true, the handheld's lock no longer
    // counts against it.
    TableLocks.Take(place, till, true);
    EXPECT_EQ(TableLocks.HolderAgainst(place, till), 0);
}

// The bill in memory follows the move: it gets the new number and kind, and nothing stays at the
// old table.
TEST_F(Desk, MovesABillToAFreeTable) {
    TrackRecord bill = Serve(5, Camille, 1);
    EXPECT_EQ(Bills().MoveOrJoin(bill, {2, 7}), MoveAnswer::Moved);
    EXPECT_EQ(Stored(5), "none");
    EXPECT_EQ(bill.Number, 7);
    EXPECT_EQ(bill.Kind, 2);
    EXPECT_TRUE(Track_Exists(2, 7));
}

TEST_F(Desk, JoinsTwoTables) {
    Serve(7, Camille, 2);
    TrackRecord bill = Serve(5, Camille, 1);
    EXPECT_EQ(Bills().MoveOrJoin(bill, {0, 7}), MoveAnswer::Joined);
    EXPECT_EQ(Stored(5), "none");
    // The rows of the table that was joined come first, the arriving ones behind them. The bill
    // passed in becomes the joined one, with 200 + 100 = 300.
    EXPECT_EQ(Stored(7), "1 x #2 200, 1 x #1 100");
    EXPECT_EQ(bill.RunningTotal, 300);
}

// The single entry goes from table 5 to 6 by a move, then from 6 to 7 by a join. The second round
// starts from the bill's number, which the first has changed to 6. Each time the old table must
// have no history left and the new one exactly one entry.
TEST_F(Desk, TakesTheHistoryOfABillAlong) {
    Store.Put<TrackSetupRecord>(1, "Tables", [](TrackSetupRecord& kind) { kind.DangerTime = 3; });
    Chrono_Init();
    const ChronoRecord ordered[]{{ChronoCode::RowAdded}};
    TrackRecord bill = Serve(5, Camille, 1);
    Serve(7, Camille, 2);
    ASSERT_TRUE(Chrono_Append(BillKey{0, 5}, ordered));
    for (const auto answer : {MoveAnswer::Moved, MoveAnswer::Joined}) {
        const BillKey from{0, bill.Number}, to{0, static_cast<uint16_t>(answer == MoveAnswer::Moved ? 6 : 7)};
        ASSERT_EQ(Bills().MoveOrJoin(bill, to), answer);
        EXPECT_TRUE(Chrono_Load(from).empty());
        EXPECT_EQ(Chrono_Load(to).size(), 1u);
    }
}

// Two reasons to refuse: table 7 belongs to another waiter, and table 8 is full. With 1 + 199 =
// 200 rows it has no room for the one row of table 5. After both refusals tables 5 and 7 are
// stored as before.
TEST_F(Desk, LeavesBothBillsAloneWhenTheyCannotBeJoined) {
    TrackRecord bill = Serve(5, Hugo, 1);
    Serve(7, Camille, 2);
    EXPECT_EQ(Bills().MoveOrJoin(bill, {0, 7}), MoveAnswer::NotAllowed);
    TrackRecord large = Serve(8, Hugo, 3);
    const std::vector<TrackRow> rows(199, Item(3));
    ASSERT_TRUE(InsertRows(large, 1, rows, 210));
    ASSERT_TRUE(Bills().Store(large));
    EXPECT_EQ(Bills().MoveOrJoin(bill, {0, 8}), MoveAnswer::Full);
    EXPECT_EQ(Stored(5), "1 x #1 100");
    EXPECT_EQ(Stored(7), "1 x #2 200");
}

TEST_F(Desk, LinksTablesThatHaveNoOrderOfTheirOwn) {
    Serve(5, Camille, 1);
    Serve(9, Camille, 2);
    // In the first group only table 5 has an order and in the second none has. The third is
    // refused because 5 and 9 both have one, and table 8 must not be left half linked.
    const uint16_t served[] = {5, 6, 7}, empty[] = {1, 2}, two[] = {5, 8, 9};
    EXPECT_FALSE(Bills().Link(LinkAction::Link, two));
    EXPECT_EQ(Stored(8), "none");
    EXPECT_EQ(Stored(9), "1 x #2 200");

    ASSERT_TRUE(Bills().Link(LinkAction::Link, served) && Bills().Link(LinkAction::Link, empty));
    // Without a list of tables, this dissolves the group that has no order. Tables 6 and 7 stay
    // linked to 5, which has one.
    EXPECT_TRUE(Bills().Link(LinkAction::Dissolve, {}));
    EXPECT_EQ(Stored(1) + Stored(2), "nonenone");
    EXPECT_EQ(Track_ReadOwner(0, 7), 5);

    // Table 5 keeps its order when the group is released, and 7 is free again. No group is left
    // then, so the last call returns false.
    ASSERT_TRUE(Bills().Link(LinkAction::Release, served));
    EXPECT_EQ(Stored(5), "1 x #1 100");
    EXPECT_EQ(Stored(7), "none");
    EXPECT_FALSE(Bills().Link(LinkAction::Dissolve, {}));
}

TEST_F(Desk, JoinsEachRowOnceWhateverMomentThePowerGoes) {
    Serve(7, Camille, 2);
    TrackRecord bill = Serve(5, Camille, 1);
    DiskModel disk;
    ASSERT_EQ(Bills().MoveOrJoin(bill, {0, 7}), MoveAnswer::Joined);
    // From here on a cut may no longer undo the join. The second mark below does the same for the
    // new order at table 5.
    disk.Acknowledge();
    // Somebody sits down at the table that became free.
    Serve(5, Camille, 4);
    disk.Acknowledge();
    disk.EachCut([&] {
        // Completes a join that the cut interrupted, as the next start would, before anything is
        // compared.
        Table_FinishJoin();
        const std::string first = Stored(5), second = Stored(7);
        // Before the first mark either state is right, but only as a whole: both bills as before,
        // or all joined.
        if (disk.Acknowledged() == 0) {
            EXPECT_TRUE((first == "1 x #1 100" && second == "1 x #2 200") ||
                        (first == "none" && second == "1 x #2 200, 1 x #1 100"))
                << first << " / " << second;
        } else {
            EXPECT_EQ(second, "1 x #2 200, 1 x #1 100");
            // Between the two marks the new order may still be missing. After the second it must
            // be there, and finishing the join must not have wiped it out.
            EXPECT_TRUE(first == "1 x #4 400" || (first == "none" && disk.Acknowledged() == 1)) << first;
        }
    });
}

// The power goes at each step, and the next start looks whether a waiter still has something in his hand.
template<class F> void EachStart(DiskModel& disk, F expect) {
    disk.EachCut([&] {
        Table_FinishJoin();
        SaleInHand_Start();
        expect(!SaleInHand_Owners().empty());
        // Leaves nothing in hand, or the next cut would find the sale of this one.
        SaleInHand_Forget();
        SaleInHand_Stop();
    });
}

// The sale can be in the waiter's hand, at the waiting place or in the bill of table 7. The three
// tests add up to 1 when it is in exactly one of them; 0 would be a lost sale and 2 a doubled one.
TEST_F(Desk, TakesANewSaleToATableOnceWhateverMomentThePowerGoes) {
    Serve(7, Camille, 2);
    SaleInHand hand{};
    hand.Bill = Bill({Item(1)});
    hand.Bill.CurrentOperator = Camille;
    SaleInHand_Keep(hand);
    SaleInHand_Stop(); // it is written
    TrackRecord bill = hand.Bill;
    bill.Number = WaitingSaleOf(Camille);
    DiskModel disk;
    ASSERT_EQ(Bills().MoveOrJoin(bill, {0, 7}), MoveAnswer::Joined);
    EachStart(disk, [&](bool isInHand) {
        const bool waits = Track_Exists(0, WaitingSaleOf(Camille));
        EXPECT_EQ(isInHand + waits + (Stored(7) == "1 x #2 200, 1 x #1 100"), 1);
    });
}

TEST_F(Desk, ATableThatMovesKeepsWhatIsNewWhateverMomentThePowerGoes) {
    SaleInHand hand = AddedToTable5();
    hand.Place = SaleInHand_Place(hand);
    SaleInHand_Keep(hand);
    SaleInHand_Stop(); // it is written
    DiskModel disk;
    ASSERT_EQ(Bills().MoveOrJoin(hand.Bill, {0, 7}), MoveAnswer::Moved);
    // Only a bill with both rows counts. Table 5 with its first row alone is right as long as the
    // new line is still in hand, so the sum must be 1 here too.
    EachStart(disk, [&](bool isInHand) {
        const std::string both = "1 x #1 100, 1 x #2 200";
        EXPECT_EQ(isInHand + (Stored(5) == both) + (Stored(7) == both), 1) << Stored(5) << " / " << Stored(7);
    });
}

// Table 5 already has item 1, so only the unstored item 2 is put away when Hugo comes. At each cut
// it is either still in hand or at Camille's waiting place.
TEST_F(Desk, WhatIsPutAwayForAWaiterIsThereOnceWhateverMomentThePowerGoes) {
    SaleInHand hand = AddedToTable5();
    SaleInHand_Leave(hand);
    DiskModel disk;
    InHand_PutAway(Hugo);
    ASSERT_EQ(Stored(WaitingSaleOf(Camille)), "1 x #2 200");
    EachStart(disk, [](bool isInHand) { EXPECT_EQ(isInHand + Track_Exists(0, WaitingSaleOf(Camille)), 1); });
}

TEST_F(Desk, WhatWaitsForItsWaiterOutlivesTheNextStartThoughOthersOrderAtItsTable) {
    SaleInHand hand{};
    hand.Bill = hand.Stored = Serve(5, Camille, 1);
    hand.Place = SaleInHand_Place(hand);
    SaleInHand_Keep(hand);
    // Goes round twice, because a sale could survive the first start and be dropped by it for the
    // second.
    for (int start = 0; start < 2; start++) {
        SaleInHand_Stop();
        SaleInHand_Start();
        EXPECT_EQ(SaleInHand_Owners(), std::vector<uint16_t>{Camille});
        // Keep returns false while a sale from before the start still waits, so that one isn't
        // overwritten.
        EXPECT_FALSE(SaleInHand_Keep(hand)); // nor does his next sale take its place
        Serve(5, Hugo, 2);
    }
    SaleInHand_Forget();
    SaleInHand_Stop();
}

TEST_F(Desk, WhatWaitsForItsWaiterStaysThoughItCannotBeReadForAMoment) {
    // Signs on with an empty bill, takes back what waits and keeps the result at once, as a till
    // would.
    const auto signOn = [] {
        TrackRecord bill{};
        bill.CurrentOperator = Camille;
        InHand_GiveBack(bill);
        InHand_Keep(bill);
        return Listed(bill);
    };
    SaleInHand_Leave(AddedToTable5());
    {
        // The file can't be read until the end of this block. The empty bill that is kept
        // meanwhile must not replace it: the second sign-on still finds both rows.
        const UnreadableDisk disk((DataFolder(DataFolders::Tracks) + "\\InHand1.bin").View());
        EXPECT_EQ(signOn(), "");
    }
    EXPECT_EQ(signOn(), "1 x #1 100, 1 x #2 200");
    SaleInHand_Forget();
}

} // namespace
