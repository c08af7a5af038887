// Another till, a handheld or a damaged file may bring a bill that holds anything. Only its counts are checked on the
// way in: the rest must neither hang the till nor make it touch what isn't the bill's. The sanitizers tell.
#include "Repeats.h"
#include "bill/BillJoin.h"
#include "bill/Bills.h"
#include "bill/ConsolidateByGroup.h"
#include "bill/KitchenSplit.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "bill/TrackPayments.h"
#include "bill/TrackSplit.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/TrackTransfer.h"
#include "bill/VatTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowUpkeep.h"
#include "sale/bill/ChangeRows.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// What is tried on each bill, with the name a failure is reported by. Functions that take just a
// bill stand here directly; lambdas without captures supply fixed arguments to the others. Where a
// second bill is needed, it is mostly a copy of the same one, so both sides hold arbitrary rows.
const struct {
    const char* Name;
    void (*Do)(TrackRecord&);
} Operations[] = {
    {"recompute", Track_Recompute},
    {"VAT", Track_StoreVatTotals},
    {"courses", Track_GroupRowsByCourse},
    {"called courses", Track_FoldCalledCourses},
    {"sort for print", Track_SortRowsForPrint},
    {"sort by group", Track_SortRowsByGroup},
    {"compact", Track_CompactRows},
    {"one row a group", Track_ConsolidateByGroup},
    {"expand menus", [](TrackRecord& bill) { Track_ExpandMenus(bill); }},
    {"renumber portions", Track_RenumberPortions},
    {"keep units", [](TrackRecord& bill) { Track_KeepSelectedUnits(bill, false); }},
    {"split a row", [](TrackRecord& bill) { Track_SplitRowQuantity(bill, -1, 1, true); }},
    {"texts", Track_CompactInfoTexts},
    {"seat", [](TrackRecord& bill) { Track_CopySeat(bill, TrackRecord(bill)); }},
    {"order round", [](TrackRecord& bill) { Track_RegisterOrderRound(bill, bill.RowCount, false); }},
    {"undo a round", [](TrackRecord& bill) { Track_UndoLastRoundItem(bill); }},
    {"void", [](TrackRecord& bill) { Track_VoidMarkedRows(bill, 20, bill.RowCount); }},
    {"mark", [](TrackRecord& bill) { Track_MarkRow(bill, 3, true, MarkUnit::Menu); }},
    {"payments", Track_DropPaymentRows},
    {"kitchen", [](TrackRecord& bill) { KitchenSplit(bill, {.SortByGroup = true}).Finish(); }},
    {"merge", [](TrackRecord& bill) { Track_Merge(bill, TrackRecord(bill)); }},
    {"join a part", [](TrackRecord& bill) { Track_MergeSplitPart(bill, TrackRecord(bill)); }},
    {"transfer",
     [](TrackRecord& bill) {
         // The target starts empty and is thrown away. The bill that the rows are taken from is
         // the one checked afterwards.
         TrackRecord other = EmptyBill();
         Track_TransferMarked(other, bill, {.Quantity = 2, .Parts = 5});
     }},
    {"look",
     [](TrackRecord& bill) {
         // Gives no result to compare: it is run for each row to see that it comes to an end
         // within the bill's own data.
         for (const TrackRow& row : Rows(bill)) Row_Look(bill, row);
     }},
};

// The seed alone decides the bill, so the round named in a failure is enough to build the same one
// again.
TrackRecord AnyBill(int seed) {
    constexpr uint32_t notTooMuch = (1 << 20) - 1; // amounts are checked when they are entered
    std::mt19937 random(seed);
    TrackRecord bill{};
    // Fills the stored part of the record with random bytes; the rest of the TrackRecord stays as
    // the braces left it.
    for (uint8_t& byte : RoomOf(static_cast<StoredTrack&>(bill))) byte = static_cast<uint8_t>(random());
    // Odd seeds give up to 11 rows, even ones anything up to a full bill. The + 1 here and below
    // lets each count reach its full room but not pass it, since the counts are what a bill is
    // checked for on its way in.
    bill.RowCount = random() % (seed % 2 ? 12 : RowRoom + 1);
    bill.ExtraRecordCount = random() % (TextRoom + 1);
    bill.EventCount = random() % (EventRoom + 1);
    bill.VoidCount = random() % (VoidRoom + 1);
    // Seven times in eight a field gets a value near the real ones: types 0 to 28, items 0 to 23,
    // which include the shop's items and menus, and quantities 0 to 3. Otherwise the random bytes
    // stay. With random bytes alone, few rows would name a record that exists. Rows behind
    // RowCount are filled as well.
    for (TrackRow& row : bill.Row) {
        if (random() % 8) row.Type = static_cast<RowType>(random() % 29);
        if (random() % 8) row.Item = random() % 24;
        if (random() % 8) row.Quantity = random() % 4;
        // Leaves at most 1048575, so that adding up a bill's amounts stays within bounds.
        row.Amount = row.Amount & notTooMuch;
    }
    // The operator at work is the one in the first waiter slot, as in EmptyBill.
    bill.CurrentOperator = bill.WaiterSlots[0];
    // A bill that failed this check would be turned away before any operation, and trying them on
    // it would prove nothing.
    EXPECT_TRUE(Track_IsSound(bill));
    return bill;
}

} // namespace

TEST(HostileBill, DoesNoHarm) {
    const BillShop shop;
    const int rounds = Repeats(100, 20000);
    for (int round = 0; round < rounds; ++round) {
        const TrackRecord bill = AnyBill(round);
        for (const auto& operation : Operations) {
            SCOPED_TRACE(std::string(operation.Name) + ", round " + std::to_string(round));
            // Each operation starts from the same untouched bill, so a failure belongs to the one
            // named in the trace and not to those before it.
            TrackRecord changed = bill;
            operation.Do(changed);
            // Whatever the rows held, the result must pass the check that the bill passed before.
            // The first failure ends the test.
            ASSERT_TRUE(Track_IsSound(changed));
        }
    }
}
