// What a shop has set up for its tables and its waiters.

#include "data/records/Discounts.h"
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

TEST(TableHabits, OfSeveralCoverChargesTheWaiterChoosesOnce) {
    static constexpr uint16_t terrace = 21;
    TillFolder().Run([](Till& till) {
        till.Do([] {
            DiscountChargeRecord inside{.Name = "Salle", .IsAmount = 1, .IsCover = 1, .Value = 150};
            DiscountChargeRecord outside{.Name = "Terrasse avec vue", .IsAmount = 1, .IsCover = 1, .Value = 250};
            EXPECT_TRUE(Table_Write(terrace - 1, inside) && Table_Write(terrace, outside));
        });
        Serving waiter(till);
        waiter.OpenTable("5");
        waiter.Sell("Coffee", "Noisette");
        const int32_t coffee = waiter.Bill().RunningTotal;
        waiter.Function(Command::Covers);
        waiter.Keep("covers-number");
        till.Type("3\r");
        waiter.Keep("covers-choice");
        till.TouchText("Terrasse");
        waiter.Keep("covers-chosen");
        EXPECT_EQ(+waiter.Bill().Row[0].Item, terrace);
        EXPECT_EQ(+waiter.Bill().RunningTotal, coffee + 3 * 250);

        waiter.Function(Command::Covers);
        till.Type("4\r");
        EXPECT_EQ(+waiter.Bill().Covers, 4);
        EXPECT_EQ(+waiter.Bill().RunningTotal, coffee + 4 * 250);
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
