// Service, delivery and the like: what the kind of a bill charges for all of it, or takes off.
#pragma once

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"

inline bool Row_IsKindCharge(const TrackRow& row) {
    return Is(row, RowType::Promotion) &&
           (row.Item == BillItem::RecordSurcharge || row.Item == BillItem::RecordDiscount);
}

// Goes where the line before it goes. What is for the whole bill only stands behind the last one.
inline bool Row_IsOfLine(const TrackRow& row) { return AttachedRows(row) && !Row_IsForBill(row); }
