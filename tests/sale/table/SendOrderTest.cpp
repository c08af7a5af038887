/*
 * Takes a table's order from the screen to the store and the printers, and also covers the
 * charging of timed rows and the dividing of a table. A test opens table 12, sells items, calls
 * Reg_SendOrder and compares the messages, the paper and the stored bill. Once stored, the bill on
 * the screen is empty, so a test that goes on with the table has to call OpenTable again. News
 * remembers for each port how far it has read, so a second call shows just what the last step
 * printed.
 */
#include "sale/table/SendOrder.h"

#include "bill/BillDesk.h"
#include "bill/TimedItems.h"
#include "core/DateTime.h"
#include "data/bill/RowMarks.h"
#include "data/system/SystemData.h"
#include "journal/reader/Lookup.h"
#include "sale/bill/ChangeRows.h"
#include "sale/bill/MarkedRows.h"
#include "sale/close/ClosingShop.h"
#include "sale/table/StoreTable.h"

#include <gtest/gtest.h>

namespace {

using Numbers = std::vector<int>;
constexpr BillKey Table12{0, 12};

struct SendOrder : testing::Test, ClosingShop {
    void OpenTable() {
        Bills().Open(Table12, {.Waiter = Anna}, Bill);
        // The rows that come from the store count as saved. Rows sold afterwards lie beyond this
        // count.
        Bill.SavedRowCount = Bill.RowCount;
    }
    // What has come out since the last look
    std::string News(int port) {
        const std::string all = Paper(port).Text();
        // A port not looked at yet starts at 0. The minimum keeps substr from throwing if the
        // paper is shorter than at the last look.
        const std::string news = all.substr(std::min(Read[port], all.size()));
        Read[port] = all.size();
        return news;
    }
    static bool Has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }
    static TrackRecord Stored(uint16_t number = 12) {
        TrackRecord bill{};
        Track_Load(0, number, bill);
        return bill;
    }
    // Reads the whole record before writing it, so that nothing but the port changes.
    void Connect(uint16_t printer, uint8_t port) {
        CPrinterCursor cursor;
        cursor.Read(printer);
        cursor.Record.Port = port;
        cursor.Write();
    }
    std::map<int, size_t> Read;
};

TEST_F(SendOrder, TheKitchenGetsWhatIsNewAndTheTableIsKept) {
    OpenTable();
    Sell(Entrecote);
    Sell(Espresso, 2);
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_EQ(Said, Numbers());
    EXPECT_EQ(Bill.RowCount, 0);
    EXPECT_EQ(Bill.Number, 0);
    EXPECT_TRUE(Has(News(Kitchen), "Entrec"));
    EXPECT_TRUE(Has(News(Bar), "Espresso"));

    OpenTable();
    ASSERT_EQ(Bill.RowCount, 2);
    Sell(Tart);
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    const std::string second = News(Kitchen);
    EXPECT_TRUE(Has(second, "tart"));
    // News has already passed over the first order, so a second entrecote here would mean that its
    // row was printed twice.
    EXPECT_FALSE(Has(second, "Entrec"));
    EXPECT_EQ(News(Bar), "");
    EXPECT_EQ(Stored().RowCount, 3);
    // One entrecote, two espressos at 250 and the tart make 3740.
    EXPECT_EQ(Stored().RunningTotal, 2450 + 500 + 790);
}

TEST_F(SendOrder, APrinterThatIsOffGetsTheOrderNextTime) {
    OpenTable();
    Sell(Entrecote);
    Sell(Espresso);
    Connect(Kitchen, 9);
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    // The order still counts as sent: the table is stored and the bar gets its part, while message
    // 30 tells of the kitchen.
    EXPECT_EQ(Said, Numbers{30});
    EXPECT_EQ(Stored().RowCount, 2);
    EXPECT_TRUE(Has(News(Bar), "Espresso"));

    Connect(Kitchen, 1);
    OpenTable();
    // Nothing was sold since, so the entrecote can only come from the row that failed to print.
    // The bar's row did print and must not come again.
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_TRUE(Has(News(Kitchen), "Entrec"));
    EXPECT_EQ(News(Bar), "");
}

TEST_F(SendOrder, WhatCannotBeStoredStaysOnTheScreen) {
    struct : Disk {
        int Write(int, std::span<const uint8_t>, int64_t) override { return -1; }
    } full;
    OpenTable();
    Sell(Entrecote);
    Disk_Use(&full);
    const bool sent = Reg_SendOrder(Keys, false);
    // The disk is a local object and must be out of use before it goes out of scope. The second
    // sending below also needs writes that succeed.
    Disk_Use(nullptr);
    EXPECT_FALSE(sent);
    EXPECT_EQ(Said, Numbers{28});
    EXPECT_EQ(Bill.RowCount, 1);
    EXPECT_EQ(Bill.Number, 12);
    // Had the kitchen printed before the bill was stored, sending again would make the dish come
    // twice.
    EXPECT_EQ(News(Kitchen), "");
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_TRUE(Has(News(Kitchen), "Entrec"));
}

TEST_F(SendOrder, ACounterSaleWaitsForItsWaiter) {
    Sell(Espresso);
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_EQ(Bill.RowCount, 1);
    EXPECT_TRUE(Reg_SendOrder(Keys, true));
    EXPECT_EQ(Bill.RowCount, 0);
    // A counter sale has no table number, so it waits under one counted down from 0xFFFF by its
    // waiter: waiter 2 would have 65533.
    const TrackRecord waiting = Stored(0xFFFF - Anna);
    EXPECT_EQ(waiting.RowCount, 1);
    EXPECT_EQ(waiting.Waiter, Anna);
    EXPECT_EQ(News(Bar), "");
}

TEST_F(SendOrder, AnEmptyTableIsForgotten) {
    OpenTable();
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_FALSE(TrackIndex_Contains(0, 12));
}

TEST_F(SendOrder, ATableWhoseWholeOrderWasTakenBackIsBookedAsVoided) {
    Put<WaiterRecord>(Anna, "Anna", [](WaiterRecord& waiter) { waiter.Manager = 1; });
    OpenTable();
    Sell(Entrecote);
    Sell(Tart);
    ASSERT_TRUE(Reg_SendOrder(Keys, false));
    // Called just to move past the first order, so that the entrecote found at the end must come
    // from the voiding.
    News(Kitchen);
    OpenTable();
    Track_Mark(Bill, 0, true);
    Track_Mark(Bill, 1, true);
    ASSERT_EQ(Track_VoidMarkedRows(Bill, 0, Bill.SavedRowCount), RowChange::Done);
    ASSERT_EQ(Bill.RowCount, 0);
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    EXPECT_FALSE(Track_Exists(0, 12));
    EXPECT_TRUE(Has(News(Kitchen), "Entrec"));
    EXPECT_EQ(JournalList_Fill(Journal::Main, 10).size(), 1);
}

TEST_F(SendOrder, MarkedRowsGetTheTypedQuantity) {
    OpenTable();
    Sell(Espresso);
    Track_Mark(Bill, 0, true);
    Entry.QuantityTaken = 1;
    Entry.Quantity = 3;
    // With a marked row and a typed quantity the same key changes the row and sends nothing: one
    // espresso becomes three, 3 * 250 = 750, and the bill stays on the screen.
    EXPECT_TRUE(Reg_SendOrder(Keys, false));
    ASSERT_EQ(Bill.RowCount, 1);
    EXPECT_EQ(Bill.Row[0].Quantity, 3);
    EXPECT_EQ(Bill.RunningTotal, 750);
    EXPECT_EQ(Bill.MarkedCount, 0);
    EXPECT_EQ(News(Bar), "");
}

TEST_F(SendOrder, TimeIsChargedByWholeQuarters) {
    Clock_SetPacked({.Second = 0, .Minute = 30, .Hour = 12, .Day = 15, .Month = 1, .Year = 27}); // a minute begins
    const int now = Time_NowMinutes();
    // The item costs 10 a minute, so a tenth of the amount is the minutes charged. Mode 0 takes
    // them as they are, mode 1 goes down to a full quarter (37 to 30, 100 to 90) and mode 2 goes
    // up (37 to 45). A start two minutes ahead of the clock costs nothing, not nearly a whole day.
    const struct {
        uint8_t Mode;
        int Minutes;
        uint32_t Charged;
    } cases[] = {{0, 37, 37}, {1, 37, 30}, {2, 37, 45}, {3, 100, 100}, {1, 100, 90}, {0, -2, 0}};
    for (const auto& c : cases) {
        Put<PluRecord>(50, "Billiards", [&](PluRecord& item) {
            item.TimerMode = c.Mode;
            item.Prices[0] = 10;
        });
        // Adding a day before the remainder keeps the start from going below zero. At 12:30,
        // minute 750, a start 37 minutes ago is minute 713, which is stored as 1153.
        const int start = (now - c.Minutes + 24 * 60) % (24 * 60);
        TrackRecord bill{};
        bill.RowCount = 1;
        TrackRow& row = bill.Row[0];
        row = With(RowType::Item, 50);
        row.Timed = row.TimerRuns = 1;
        row.StartTime = static_cast<uint16_t>(start / 60 * 100 + start % 60);
        Track_Mark(bill, 0, true);
        ASSERT_TRUE(Reg_ChargeTimedRow(bill));
        EXPECT_EQ(row.Amount / 10, c.Charged) << c.Minutes;
        EXPECT_FALSE(row.TimerRuns);
        // The first call stopped the timer, so there is nothing left to charge.
        EXPECT_FALSE(Reg_ChargeTimedRow(bill));
        EXPECT_EQ(bill.MarkedCount, 0);
    }
}

TEST_F(SendOrder, ATimerThatRunsForDaysIsChargedInFull) {
    Put<PluRecord>(50, "Boat", [](PluRecord& item) { item.Prices[0] = 10; });
    TrackRow boat = With(RowType::Item, 50);
    Clock_SetPacked({.Second = 0, .Minute = 30, .Hour = 12, .Day = 30, .Month = 1, .Year = 27});
    Track_StartTimer(boat);
    Clock_SetPacked({.Second = 0, .Minute = 10, .Hour = 12, .Day = 2, .Month = 2, .Year = 27});
    ASSERT_TRUE(Track_StopTimer({&boat, 1}));
    // From the 30th at 12:30 to the 2nd at 12:10 is three days less 20 minutes, 4300 in all. The
    // times of day alone would not show the days between.
    EXPECT_EQ(boat.Amount / 10, 3 * 24 * 60 - 20u);
}

TEST_F(SendOrder, ATableIsDividedIntoPartsOrDocuments) {
    Put<WaiterRecord>(Anna, "Anna", [](WaiterRecord& waiter) { waiter.Manager = 1; });
    const struct {
        uint32_t Typed;
        bool Twice;
        StoreStep Step;
    } cases[] = {{0, false, StoreStep::ToTableScreen}, {2, false, StoreStep::ToPayment},
                 {16, false, StoreStep::NothingToSay}, {14, true, StoreStep::ToSplitMenu},
                 {15, true, StoreStep::Refused},       {1, true, StoreStep::NothingToSay}};
    OpenTable();
    Sell(Espresso, 2);
    ASSERT_TRUE(Reg_SendOrder(Keys, false));
    for (const auto& c : cases) {
        // Each case starts from the stored table, whatever the one before left on the screen.
        OpenTable();
        Entry.Number = c.Typed;
        Event.DoublePress = c.Twice;
        EXPECT_EQ(Reg_StoreTable(Keys), c.Step) << c.Typed;
    }
    // Writes the waiter anew without the manager's right, and the 2 that led to payment above is
    // now refused.
    Put<WaiterRecord>(Anna, "Anna");
    Event.DoublePress = false;
    Entry.Number = 2;
    EXPECT_EQ(Reg_StoreTable(Keys), StoreStep::Refused);
}

} // namespace
