/*
 * Sets and clears the Marked flag of rows and keeps bill.MarkedCount in step. Track_FirstMarkedRow
 * looks at no row while that count is 0, so a flag set without it would not be found.
 */
#include "data/bill/RowMarks.h"

#include "data/bill/Rows.h"

namespace {
bool IsMarked(const TrackRow& row) { return row.Marked; }
} // namespace

void Track_ClearMarks(TrackRecord& bill, int rows) {
    // A number above RowCount is cut down to it, so that no unused rows are touched.
    for (TrackRow& row : Rows(bill).first(rows ? std::min<int>(rows, bill.RowCount) : bill.RowCount)) row.Marked = 0;
    bill.MarkedCount = 0;
}

void Track_MarkAll(TrackRecord& bill, bool on) {
    for (TrackRow& row : Rows(bill)) row.Marked = on;
    bill.MarkedCount = on ? bill.RowCount : 0;
}

void Track_Mark(TrackRecord& bill, int row, bool on) {
    // A row that is already as wanted must not be counted again.
    if (bill.Row[row].Marked == on) return;
    bill.Row[row].Marked = on;
    if (on)
        ++bill.MarkedCount;
    else if (bill.MarkedCount > 0)
        --bill.MarkedCount;
}

void Track_KeepMarksInLinkGroup(TrackRecord& bill, int row) {
    const uint8_t group = bill.Row[row].LinkGroup;
    if (!bill.Row[row].Marked || group == 0) return;
    for (int i = 0; i < bill.RowCount; ++i) {
        // With a marked row of group 2, marks in group 3 go, while rows without a group keep
        // theirs.
        if (bill.Row[i].LinkGroup != 0 && bill.Row[i].LinkGroup != group) Track_Mark(bill, i, false);
    }
}

int Track_FirstMarkedRow(const TrackRecord& bill) { return bill.MarkedCount ? FindRow(bill, IsMarked) : -1; }

bool Track_FirstMarkedSaved(const TrackRecord& bill) {
    const int row = Track_FirstMarkedRow(bill);
    return row >= 0 && bill.Row[row].Saved && RowTypes{RowType::Item, RowType::Menu, RowType::ComboMenu}(bill.Row[row]);
}

bool Track_MarkedRowHasSelection(const TrackRecord& bill) {
    return AnyRow(bill, [](const TrackRow& row) { return row.Marked && row.ExtraSelection; });
}
