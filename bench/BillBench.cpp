// After every key the totals of the bill are made anew; its lines are folded before the kitchen's paper moves.
#include "bill/Bills.h"
#include "bill/KitchenSplit.h"
#include "bill/RowOrder.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"

#include <benchmark/benchmark.h>

namespace {

// Nothing is longer: 210 rows of four courses, a third of them modifiers and condiments.
TrackRecord LongestBill() {
    TrackRecord bill = EmptyBill();
    while (bill.RowCount + 3 <= RowRoom) {
        const int n = bill.RowCount;
        TrackRow rows[] = {Item(1 + n % 9, 1 + n % 2), Row(RowType::PercentOff, BillShop::TenOff), Item(1 + n % 7)};
        if (n % 5 == 0) rows[1] = Row(RowType::Addition, 1, 50);
        if (n % 60 == 57) rows[2] = Row(RowType::Payment, BillShop::Cash, 100);
        for (TrackRow& row : rows) row.Course = n / 50;
        InsertRows(bill, n, rows);
    }
    return bill;
}

void BillTotals(benchmark::State& state) {
    const BillShop shop;
    TrackRecord bill = LongestBill();
    for (auto _ : state) Track_Recompute(bill);
}
BENCHMARK(BillTotals);

void BillVat(benchmark::State& state) {
    const BillShop shop;
    TrackRecord bill = LongestBill();
    Track_Recompute(bill);
    for (auto _ : state) benchmark::DoNotOptimize(Track_ComputeVatTotals(bill));
}
BENCHMARK(BillVat);

void BillCourses(benchmark::State& state) {
    const BillShop shop;
    TrackRecord bill = LongestBill();
    for (auto _ : state) Track_GroupRowsByCourse(bill);
}
BENCHMARK(BillCourses);

void BillForKitchen(benchmark::State& state) {
    const BillShop shop;
    TrackRecord bill = LongestBill();
    Track_Recompute(bill);
    for (auto _ : state) KitchenSplit(bill, {.SkipAdjustments = true, .NoSubtotalBreak = true, .SortByGroup = true});
}
BENCHMARK(BillForKitchen);

} // namespace
