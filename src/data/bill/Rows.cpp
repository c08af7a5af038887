/*
 * Changes the row array of a bill together with RowCount, and works out pieces, shares and amounts
 * of single rows. Used rows stand at the front without gaps. InsertRows leaves MarkedCount and
 * SavedRowCount to its caller, while SetRows counts the marks anew.
 */
#include "data/bill/Rows.h"

#include "core/Money.h"
#include "data/records/Modifiers.h"

void EndRows(TrackRecord& bill, int count) {
    std::fill(bill.Row + count, bill.Row + RowRoom, TrackRow{});
    bill.RowCount = static_cast<uint8_t>(count);
}

void CutRows(TrackRecord& bill, int count) {
    int at = 0;
    // Relies on DropRows asking once for each row, from the front.
    DropRows(bill, [&](const TrackRow&) { return at++ >= count; });
}

void DropRow(TrackRecord& bill, int row) {
    int at = 0;
    DropRows(bill, [&](const TrackRow&) { return at++ == row; });
}

bool InsertRows(TrackRecord& bill, int at, std::span<const TrackRow> rows, int most) {
    const int count = static_cast<int>(rows.size());
    if (count == 0) return true;
    // Nothing has changed yet when this fails. The caller's most must not exceed RowRoom.
    if (bill.RowCount + count > most) return false;
    // Copied from the back, because the old and new places overlap.
    std::copy_backward(bill.Row + at, bill.Row + bill.RowCount, bill.Row + bill.RowCount + count);
    std::copy(rows.begin(), rows.end(), bill.Row + at);
    bill.RowCount = static_cast<uint8_t>(bill.RowCount + count);
    return true;
}

bool SetRows(TrackRecord& bill, std::span<const TrackRow> rows) {
    if (rows.size() > RowRoom) return false;
    std::copy(rows.begin(), rows.end(), bill.Row);
    // Clears what lies behind the new rows, so rows must not be a part of bill.Row: their marks
    // are counted after it.
    EndRows(bill, static_cast<int>(rows.size()));
    bill.MarkedCount =
        static_cast<uint8_t>(std::ranges::count_if(rows, [](const TrackRow& row) { return row.Marked; }));
    return true;
}

void Row_ShareNewPieces(TrackRow& first, TrackRow& rest) {
    const int both = rest.NewPieces;
    // With 5 new pieces and a rest of 3, the rest takes 3 and first keeps 2.
    rest.NewPieces = static_cast<uint8_t>(std::min<int>(both, rest.Quantity));
    first.NewPieces = static_cast<uint8_t>(both - rest.NewPieces);
}

void Row_MakeNew(TrackRow& row) { row.PrinterMask = row.Sent = row.StockBooked = row.Saved = 0; }

void Row_JoinNewPieces(TrackRow& row, const TrackRow& more) {
    const auto unread = [](const TrackRow& line) { return line.OnPreBill ? +line.NewPieces : +line.Quantity; };
    // Must be summed before OnPreBill is merged: a row with 1 new piece and another of 2 that is
    // not on the pre-bill make 3.
    const int both = unread(row) + unread(more);
    row.OnPreBill |= more.OnPreBill;
    row.NewPieces = row.OnPreBill ? static_cast<uint8_t>(std::min(both, UINT8_MAX)) : uint8_t{0};
}

int32_t UnitAmount(const TrackRow& row) {
    return row.Quantity ? Amount_DivRound(row.Amount, row.Quantity) : row.Amount;
}

std::optional<uint32_t> Row_ModifierPercentage(const TrackRow& row) {
    if (!RowTypes{RowType::PercentOff, RowType::PercentOn}(row)) return {};
    // A percentage in the row itself goes before that of the record, which may be of an amount
    // instead.
    if (row.Percentage) return row.Percentage;
    CModifierCursor modifier;
    if (!modifier.Read(row.Item) || modifier.Record.IsAmount) return {};
    return uint32_t{modifier.Record.Value};
}

// A gift has what it is worth in the place of its portions.
bool Row_IsPortion(const TrackRow& row) { return row.Shared && !row.OfferReason && row.PortionsTaken > 1; }

bool Row_IsShare(const TrackRow& row) { return row.ExtraSelection || Row_IsPortion(row); }

int32_t Row_Pieces(const TrackRow& row) {
    if (row.PortionPaid) return 0;
    // A quantity of 6 with 2 MoreShares is divided by 3 and gives 2 pieces.
    return Row_IsPortion(row) ? row.Portions : row.Quantity / (row.MoreShares + 1);
}

int32_t Row_Worth(const TrackRow& row) {
    return LineRows(row) && row.OfferReason ? +row.OfferedAmount : static_cast<int32_t>(row.Amount);
}
