/*
 * Checks what the room map shows for a table, which follows from its stored bill, the locks, the
 * day's reservations and the clock. Store saves a bill with one change made to it, and Now asks
 * for the state of table 12 afresh, so a test can overwrite the bill and ask again. The index, the
 * locks and the clock are shared by the whole program, which is why SetUp prepares them before
 * each test.
 */
#include "sale/table/TableState.h"

#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"
#include "data/records/TrackSetups.h"
#include "link/protocol/LockList.h"

#include <gtest/gtest.h>

namespace {

constexpr uint16_t Table = 12, Head = 7;

class MapStates : public testing::Test {
protected:
    void SetUp() override {
        Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = 13, .Day = 1, .Month = 6, .Year = 26});
        TrackIndex_Startup();
        TableLocks = {};
    }
    void TearDown() override { Clock_SetPacked(Before); }

    // A bill with two rows, unless it is changed
    static void Store(uint16_t table, auto change) {
        TrackRecord bill = Bill({Item(1), Item(2)});
        bill.Number = table;
        change(bill);
        ASSERT_TRUE(Track_Save(0, table, bill));
    }
    static TableState Now(const DayBook& today = {}) { return TableState_Of({0, Table}, today); }

    // Read while the fixture is built, which is before SetUp changes the clock. Read any later, it
    // would give TearDown the test's own time to restore.
    const PackedClock Before = Clock_ReadPacked();
    BillShop Data;
};

TEST_F(MapStates, FollowFromTheBill) {
    EXPECT_TRUE(Now().Picture.IsEmpty()); // free
    // Cases with two flags settle which one wins: KeepBill over EndOfMeal, a failed print over
    // KeepBill, OnServer over a failed print. An Owner of 0xFFFF puts "Link" before the picture
    // that the rest of the bill asks for.
    const struct {
        const char* Picture;
        void (*Change)(TrackRecord&);
    } cases[] = {
        {"BUSY", [](TrackRecord&) {}},
        {"New", [](TrackRecord& bill) { bill.RowCount = 1, bill.Covers = 2; }},
        {"WARNING", [](TrackRecord& bill) { bill.EndOfMeal = 1; }},
        {"PREBILL", [](TrackRecord& bill) { bill.EndOfMeal = bill.KeepBill = 1; }},
        {"PrintingErr", [](TrackRecord& bill) { bill.KeepBill = 1, bill.PrintFailMask = 2; }},
        {"OnServer", [](TrackRecord& bill) { bill.OnServer = bill.PrintFailed = 1; }},
        {"LinkBUSY", [](TrackRecord& bill) { bill.Owner = 0xFFFF; }},
        {"LinkPrintingErr", [](TrackRecord& bill) { bill.Owner = 0xFFFF, bill.PrintFailed = 1; }},
    };
    for (const auto& [picture, change] : cases) {
        Store(Table, change);
        EXPECT_EQ(Now().Picture, picture);
    }
}

TEST_F(MapStates, OfJoinedTablesAreThoseOfTheOneWithTheBill) {
    Store(Head, [](TrackRecord& bill) {
        bill.Owner = 0xFFFF;
        bill.KeepBill = 1;
        bill.Covers = 5;
    });
    // This bill has no rows and just points to table 7, so the picture, the group and the covers
    // must all come from there.
    Store(Table, [](TrackRecord& bill) { bill.Owner = Head, bill.RowCount = 0; });
    EXPECT_EQ(Now().Picture, "LinkPREBILL");
    EXPECT_EQ(Now().Group, Head);
    EXPECT_EQ(Now().Covers, 5);
}

TEST_F(MapStates, TellThatSomebodyWorksThere) {
    TableLocks.Take({0, Table}, {.Waiter = 2});
    EXPECT_EQ(Now().Picture, "BUSY"); // a new table has no bill yet
    EXPECT_TRUE(Now().IsLocked);
    // The lock is still held here, but a bill on the server hides it.
    Store(Table, [](TrackRecord& bill) { bill.OnServer = 1; });
    EXPECT_FALSE(Now().IsLocked);
    TableLocks.Release({0, Table});
    Store(Table, [](TrackRecord&) {});
    EXPECT_FALSE(Now().IsLocked);
}

TEST_F(MapStates, TellWhoIsExpected) {
    DayBook today;
    ReservationEntry entry;
    entry.Record.Table = Table;
    // Time and service come from the clock, so the guest is expected in the service that is
    // running now.
    entry.Record.Time = static_cast<uint16_t>(Time_NowHHMM());
    entry.Record.Service = static_cast<uint8_t>(ServiceRanges::Current().ServiceOf(Time_NowHHMM()));
    strcpy(entry.Record.Name, "Martin");
    today.All = {entry};
    EXPECT_EQ(Now(today).Picture, "Reserved");
    EXPECT_EQ(Now(today).Guest, "Martin");
    today.All[0].Record.State = ReservationDone;
    EXPECT_TRUE(Now(today).Picture.IsEmpty());
}

TEST_F(MapStates, TellWhoWaitsTooLong) {
    Data.Put<TrackSetupRecord>(1, "Table", [](TrackSetupRecord& setup) { setup.DangerTime = 3; });
    // The clock stands at a full hour, so an order at 12:44 is 16 minutes old and late, while one
    // at 12:46 is 14 minutes old and not. A time later than now on the same day isn't late. The
    // last two cases count across midnight into the day before.
    const struct {
        uint8_t Hour;
        uint32_t Date, LastOrder;
        bool IsLate;
    } cases[] = {{13, 260601, 124400, true},
                 {13, 260601, 124600, false},
                 {13, 260601, 235900, false},
                 {0, 260531, 234400, true},
                 {0, 260531, 234600, false}};
    for (const auto& [hour, date, lastOrder, isLate] : cases) {
        Clock_SetPacked({.Second = 0, .Minute = 0, .Hour = hour, .Day = 1, .Month = 6, .Year = 26});
        Store(Table, [&](TrackRecord& bill) { bill.StampDate = date, bill.StampTime = lastOrder; });
        EXPECT_EQ(Now().IsLate, isLate) << date << ' ' << lastOrder;
    }
    Store(Table, [](TrackRecord& bill) { bill.StampTime = 120000, bill.TimerStopped = 1; });
    EXPECT_FALSE(Now().IsLate);
}

} // namespace
