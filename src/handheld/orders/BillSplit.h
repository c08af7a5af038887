// A guest pays some rows at the table. The order tells of each row how many stay.
#pragma once

#include "handheld/protocol/HxuOrder.h"

struct BillParts {
    TrackRecord Paid;
    TrackRecord Rest; // without rows: all is paid
};

std::optional<BillParts> HxuBill_Split(const HxuOrder&, const TrackRecord& stored); // nothing: it can't be paid so
