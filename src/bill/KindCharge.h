// Service, delivery and the like: what the kind of a bill charges for all of it, or takes off.
#pragma once

#include "data/bill/Rows.h"

inline bool Row_IsKindCharge(const TrackRow& row) {
    return Is(row, RowType::Promotion) &&
           (row.Item == BillItem::RecordSurcharge || row.Item == BillItem::RecordDiscount);
}
