// What a shop has set up for its tables and its waiters.

#include "data/records/Macros.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"

#include "till/Serving.h"

namespace {

TEST(TableHabits, ANewTableBeginsWithItsMacro) {
    static constexpr uint16_t welcome = 9, cheeseBoard = 1001;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            MacroRecord macro{};
            macro.SlotCount = 1;
            macro.Steps[0].Code = Command::Item;
            macro.Steps[0].Argument = cheeseBoard;
            macro.Steps[0].HasArgument = 1;
            CTrackSetupCursor tables;
            tables.Read(1);
            tables.Record.StartMacro = welcome;
            EXPECT_TRUE(Table_Write(welcome, macro) && tables.Write());
        });
        Serving waiter(till);
        for (int visit = 0; visit < 2; ++visit) {
            waiter.OpenTable("5");
            ASSERT_EQ(waiter.Bill().RowCount, 1);
            EXPECT_EQ(+waiter.Bill().Row[0].Item, cheeseBoard);
            till.TouchKey(Command::Done);
        }
    });
}

TEST(TableHabits, AWaiterWhoIsLockedOnTheBillCannotAddToWhatTheGuestHasSeen) {
    constexpr uint32_t preBill = 2;
    TillFolder().Run([](Till& till) {
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        till.TouchKey(Command::Document, preBill);
        till.Do([] {
            CWaiterCursor camille;
            camille.Read(1);
            camille.Record.LockedOnBill = 1;
            EXPECT_TRUE(camille.Write());
        });
        waiter.OpenTable("5");
        EXPECT_EQ(waiter.Bill().RowCount, 0);
    });
}

} // namespace
