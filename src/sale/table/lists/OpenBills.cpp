/*
 * Makes the list of open bills of one kind as lines of cells. OpenBills_List takes the numbers
 * from the track index, loads each record, drops what the query does not want and turns the rest
 * into cells with a text to show and a raw value to sort by. The two functions that read the
 * kind's setup come first, since their results fill the query. SortColumn is used as an index
 * without a check, so it must be below the number of columns.
 */
#include "sale/table/lists/OpenBills.h"

#include "bill/EqualSplit.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Customers.h"
#include "data/records/Waiters.h"
#include "link/protocol/LockList.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/TableState.h"

namespace {

// The order of the tests is the rank of the signs: a bill that is both locked and late shows the
// lock.
BillIcon IconOf(const TrackRecord& bill) {
    const TrackLockEntry* lock = TableLocks.Of({bill.Kind, bill.Number});
    if (lock && lock->IsHeld) return BillIcon::Locked;
    if (Table_IsLate(bill, bill.Kind)) return BillIcon::Alert;
    if (bill.EndOfMeal) return BillIcon::Warning;
    if (bill.KeepBill) return BillIcon::PreBill;
    return bill.Covers && bill.RowCount == 1 ? BillIcon::NewTable : BillIcon::None;
}

// Two signs: the course that was called last, and how many there are.
Stringx CourseText(const TrackRecord& bill) {
    const int called =
        FindRowBack(bill, [](const TrackRow& row) { return Is(row, RowType::Course) && row.Amount == CourseCalled; });
    // With no course called, or no courses at all, a blank takes the place, so the text keeps its
    // two signs. A CourseCount of 3 gives the sign 0x83.
    const auto first = static_cast<uint8_t>(called < 0 ? ' ' : bill.Row[called].Item - 117);
    return Stringx("|C|C", {first, bill.CourseCount ? 0x80 + bill.CourseCount : ' '});
}

BillCell CellOf(const TrackRecord& bill, BillColumn column) {
    CWaiterCursor waiter;
    CCustomerCursor customer;
    const auto number = [](const char* form, uint32_t shown, uint32_t value) {
        return BillCell{Stringx(form, {shown}), value};
    };
    // The text drops the seconds, 193045 going into the form as 1930, while the value keeps them
    // for sorting.
    const auto time = [](uint32_t yymmdd, uint32_t hhmmss) {
        return BillCell{Stringx("|O", {hhmmss / 100}), hhmmss, yymmdd};
    };
    const bool isOpened = bill.OpenDate != 0; // a sale that waits at the counter will be when it is closed
    switch (column) {
    case BillColumn::Number: return {IsTableBill(bill) ? Stringx(int{bill.Number}) : "", bill.Number};
    case BillColumn::Waiter: return {waiter.Read(bill.Waiter) ? waiter.Name : ""};
    case BillColumn::Customer:
        if (bill.Customer) customer.Read(bill.Customer);
        return {bill.Customer ? customer.Name : ""};
    case BillColumn::Telephone:
        return {bill.Customer && customer.Read(bill.Customer) ? Text(customer.Record.Telephone1) : ""};
    case BillColumn::Opened: return isOpened ? time(bill.OpenDate, bill.OpenTime) : BillCell{};
    case BillColumn::Changed: return time(bill.StampDate, bill.StampTime);
    case BillColumn::Covers: return number("|i", bill.Covers, bill.Covers);
    case BillColumn::Total: return {Stringx("|E", {Track_Unpaid(bill)}), static_cast<uint32_t>(Track_Unpaid(bill))};
    case BillColumn::CourseLevel: return {CourseText(bill), bill.CourseCount};
    case BillColumn::Date: return isOpened ? number("|1D", bill.OpenDate, bill.OpenDate) : BillCell{};
    case BillColumn::Guest: return {Text(bill.GuestName)};
    default: return {};
    }
}

bool Matches(const BillCell& cell, BillColumn column, const Stringx& search) {
    // Nothing is filtered under Number, because the screen's search opens the typed number
    // instead.
    if (search.IsEmpty() || column == BillColumn::Number) return true;
    if (column == BillColumn::Covers || column == BillColumn::CourseLevel)
        return std::cmp_equal(cell.Value, search.ToLong());
    if (column == BillColumn::Telephone)
        return Telephone_AsDialled(cell.Text).find(Telephone_AsDialled(search)) != std::string::npos;
    // Columns without text are searched in the digits of their raw value, anywhere in it: 1930
    // finds a bill opened at 193045.
    const Stringx text = BillColumn_IsText(column) ? Stringx("|U", {cell.Text}) : Stringx("|l", {cell.Value});
    return text.MatchWildcard(Stringx("*|U*", {search}).CStr());
}

} // namespace

bool BillColumn_IsText(BillColumn column) {
    using enum BillColumn;
    return column == Waiter || column == Customer || column == Telephone || column == Guest;
}

std::vector<BillColumn> OpenBills_Columns(const TrackSetupRecord& kind) {
    constexpr size_t roomForNumber = 2;
    std::vector<BillColumn> columns;
    for (const BillColumn column : kind.InfoColumns)
        if (column != BillColumn::None && column <= BillColumn::Guest) columns.push_back(column);
    // A setup without a usable column ends up with Number alone, which keeps the result from being
    // empty. Three or more columns stay as they are, even without Number.
    if (columns.size() <= roomForNumber && !std::ranges::count(columns, BillColumn::Number))
        columns.push_back(BillColumn::Number);
    return columns;
}

size_t OpenBills_DefaultColumn(const TrackSetupRecord& kind, std::span<const BillColumn> columns) {
    using enum BillColumn;
    const auto isWanted = [mode = kind.SortMode](BillColumn column) {
        if (mode >= 3) return column == Customer || column == Guest;
        return column == (mode == 0 ? Number : mode == 1 ? Opened : Changed);
    };
    // The loop runs to the end, so the last match wins: in mode 3 with Customer at 1 and Guest at
    // 4 it gives 4. Without a match it is the first column.
    size_t found = 0;
    for (size_t i = 0; i < columns.size(); ++i)
        if (isWanted(columns[i])) found = i;
    return found;
}

std::vector<OpenBillLine> OpenBills_List(const OpenBillsQuery& query) {
    const size_t key = query.SortColumn;
    std::vector<OpenBillLine> lines;
    for (const TrackSummary& open : TrackIndex_CollectKinds(static_cast<uint8_t>(1 << query.Kind))) {
        TrackRecord bill{};
        if (MayBePart(open.Number)) continue;
        // The index may name a bill that cannot be loaded or has no rows; neither gets a line.
        if (!Track_Load(query.Kind, open.Number, bill) || bill.RowCount == 0) continue;
        if (query.Waiter && !Waiter_Serves(query.Waiter, bill)) continue;
        OpenBillLine line{bill.Number, IconOf(bill), {}};
        for (const BillColumn column : query.Columns) line.Cells.push_back(CellOf(bill, column));
        if (Matches(line.Cells[key], query.Columns[key], query.Search)) lines.push_back(std::move(line));
    }
    const bool byText = BillColumn_IsText(query.Columns[key]);
    // Descending order swaps the two sides instead of negating the result, so the comparison stays
    // strict and equal lines keep the order of the index both ways.
    std::ranges::stable_sort(lines, [&](const OpenBillLine& a, const OpenBillLine& b) {
        const BillCell &x = (query.Ascending ? a : b).Cells[key], &y = (query.Ascending ? b : a).Cells[key];
        // The date ranks first, so 23:50 of yesterday comes before 00:10 of today. Columns without
        // a time have date 0 throughout and are ranked by value alone.
        return byText ? x.Text < y.Text : std::tie(x.Date, x.Value) < std::tie(y.Date, y.Value);
    });
    return lines;
}
