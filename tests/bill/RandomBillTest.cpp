// Bills as no one would think them up: whatever is done to them, their total must be the sum of its VAT bases and
// taxes.
#include "Repeats.h"
#include "bill/BillJoin.h"
#include "bill/KitchenSplit.h"
#include "bill/RandomBills.h"
#include "bill/RowOrder.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/TrackTransfer.h"
#include "bill/VatTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "sale/bill/ChangeRows.h"
#include "sale/bill/RowSelection.h"

#include <gtest/gtest.h>

namespace {

int Rounds() { return Repeats(300, 20000); }

::testing::AssertionResult IsRight(const TrackRecord& bill) {
    // Three things must hold: bases and taxes add up to the total, MarkedCount agrees with the
    // marks on the rows, and working out the totals once more changes nothing.
    const VatTotals vat = Track_ComputeVatTotals(bill);
    // Starts with what bears no VAT, then adds net and tax of each code. The sum has 64 bits, so
    // it can't wrap round and match by accident.
    int64_t sum = vat.WithoutVat;
    for (int code = 0; code < VatCodes; ++code) sum += int64_t{vat.Net[code]} + vat.Tax[code];
    if (sum != bill.RunningTotal) {
        return ::testing::AssertionFailure() << "total " << bill.RunningTotal << ", bases and taxes " << sum;
    }
    const int marked = std::ranges::count_if(Rows(bill), [](const TrackRow& row) { return row.Marked; });
    if (marked != bill.MarkedCount) return ::testing::AssertionFailure() << "marks " << marked;
    // On a copy, since the bill is only looked at here. A total that moves now was left behind by
    // the operation before.
    TrackRecord again = bill;
    Track_Recompute(again);
    if (again.RunningTotal != bill.RunningTotal) return ::testing::AssertionFailure() << "not at rest";
    return ::testing::AssertionSuccess();
}

int PiecesOf(const TrackRecord& bill) {
    int pieces = 0;
    // Counts rows of type Item alone; menus, additions and the like don't enter.
    for (const TrackRow& row : Rows(bill)) pieces += Is(row, RowType::Item) ? row.Quantity : 0;
    return pieces;
}

void MarkSome(RandomBills& random, TrackRecord& bill) {
    for (int i = 0; i < bill.RowCount; ++i) {
        // Goes through Track_Mark rather than setting the field, because MarkedCount has to keep
        // up with the marks.
        if (ItemRows(bill.Row[i]) && random.OneIn(3)) Track_Mark(bill, i, true);
    }
}

// Moves pieces to another bill: both together hold and cost what was there.
void Transfer(RandomBills& random, TrackRecord& bill) {
    // An earlier step may have left marks, and those rows would be transferred as well.
    Track_ClearMarks(bill);
    for (int i = 0; i < bill.RowCount; ++i) bill.Row[i].WorkIndex = static_cast<uint8_t>(i + 1);
    // Taken after the marks are cleared and the rows numbered, so going back to it leaves no marks
    // behind.
    const TrackRecord before = bill;
    MarkSome(random, bill);
    TrackRecord other = EmptyBill();
    // Both bills have to be taxed alike, or the moved pieces would come to another total.
    other.VatOverride = bill.VatOverride;
    const TransferOrder order{.Quantity = static_cast<uint16_t>(1 + random.Below(2)), .Parts = 1};
    // A failure here leaves just this function. The loops of the tests then stop because they ask
    // HasFailure.
    ASSERT_GE(Track_TransferMarked(other, bill, order), 0);
    EXPECT_TRUE(IsRight(other));
    EXPECT_EQ(PiecesOf(bill) + PiecesOf(other), PiecesOf(before));
    // Whether the merge works or the old state returns, the pieces are all back in one bill. That
    // is why this operation may count as one that keeps everything.
    if (!Track_Merge(bill, other)) bill = before; // too many rows for one
}

const struct {
    const char* Name;
    void (*Do)(RandomBills&, TrackRecord&);
    // False for the operations that are meant to change what is on the bill: void, drop and merge.
    // For these the pieces and the money before and after aren't compared.
    bool KeepsAll = true;
} Operations[] = {
    {"group by course", [](RandomBills&, TrackRecord& bill) { Track_GroupRowsByCourse(bill); }},
    {"sort for print", [](RandomBills&, TrackRecord& bill) { Track_SortRowsForPrint(bill); }},
    {"sort by group", [](RandomBills&, TrackRecord& bill) { Track_SortRowsByGroup(bill); }},
    {"sort by seat", [](RandomBills&, TrackRecord& bill) { Track_SortRowsBySeat(bill); }},
    {"mark", MarkSome},
    {"split a row",
     [](RandomBills& random, TrackRecord& bill) { Track_SplitRowQuantity(bill, -1, 1, random.OneIn(2)); }},
    {"fold", [](RandomBills&, TrackRecord& bill) { Track_FoldEqualLines(bill); }},
    {"expand menus", [](RandomBills&, TrackRecord& bill) { Track_ExpandMenus(bill); }},
    {"transfer", Transfer},
    {"void",
     [](RandomBills& random, TrackRecord& bill) {
         // An empty bill has no row to choose from, and earlier steps may well have emptied it.
         if (bill.RowCount) Track_MarkRow(bill, random.Below(bill.RowCount), false, MarkUnit::Line);
         // Empties both logs, so that many voids in a row don't run out of room in them.
         bill.VoidCount = bill.EventCount = 0;
         Track_VoidMarkedRows(bill, 20, bill.RowCount);
     },
     false},
    {"drop the last", [](RandomBills&, TrackRecord& bill) { Track_DropLastItems(bill, 1); }, false},
    {"merge", [](RandomBills& random, TrackRecord& bill) { Track_Merge(bill, random.Make(40)); }, false},
};

} // namespace

class RandomBill : public ::testing::TestWithParam<bool> {}; // VAT in the prices, or on top

TEST_P(RandomBill, TotalIsBasePlusTaxThroughEveryOperation) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = GetParam(); });
    for (int round = 0; round < Rounds() && !HasFailure(); ++round) {
        // The round number is the seed, so the round in a message is enough to build the same bill
        // again.
        RandomBills random(round, true);
        TrackRecord bill = random.Make(RowRoom);
        EXPECT_TRUE(IsRight(bill)) << "round " << round;
        for (int step = 0; step < 12 && !HasFailure(); ++step) {
            const auto& operation = Operations[random.Below(std::size(Operations))];
            const int pieces = PiecesOf(bill);
            operation.Do(random, bill);
            // The operations may leave totals out of date. They are brought up to date before
            // IsRight compares them.
            Track_Recompute(bill);
            EXPECT_TRUE(IsRight(bill)) << "round " << round << ": " << operation.Name;
            EXPECT_TRUE(!operation.KeepsAll || PiecesOf(bill) == pieces) << "round " << round << ": " << operation.Name;
            EXPECT_LE(bill.RowCount, RowRoom);
        }
    }
}

TEST_P(RandomBill, NoCentIsLostUnlessItIsAPercentage) {
    BillShop shop;
    shop.Settings([](SetupRecord& settings) { settings.TaxExcluded = GetParam(); });
    for (int round = 0; round < Rounds() && !HasFailure(); ++round) {
        // The flag is false here, true in the test above: with percentages, rounding may shift a
        // cent when lines are divided or joined, and this test allows none.
        RandomBills random(round, false);
        TrackRecord bill = random.Make(RowRoom);
        for (int step = 0; step < 12 && !HasFailure(); ++step) {
            const auto& operation = Operations[random.Below(std::size(Operations))];
            // Leaves out VAT that was put on top and adds the second total, so an amount that
            // moves between the two totals isn't taken for a loss. A total of 1190 with 190 added
            // VAT and 50 in the second gives 1050. It is worked out in 64 bits, as the difference
            // may be negative.
            const int64_t total = int64_t{bill.RunningTotal} - bill.AddedVat + bill.SecondTotal;
            operation.Do(random, bill);
            Track_Recompute(bill);
            const int64_t after = int64_t{bill.RunningTotal} - bill.AddedVat + bill.SecondTotal;
            EXPECT_TRUE(!operation.KeepsAll || after == total)
                << "round " << round << ": " << operation.Name << ' ' << total << ", then " << after;
        }
    }
}

// Runs both tests with VAT in the prices and again with VAT on top. The names must differ from
// each other and consist of letters and digits, as GoogleTest requires.
INSTANTIATE_TEST_SUITE_P(Vat, RandomBill, ::testing::Bool(),
                         [](const auto& info) { return info.param ? "OnTop" : "InThePrices"; });
