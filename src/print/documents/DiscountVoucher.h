// A discount on paper, for the guest's next visit.
#pragma once

#include "data/records/Discounts.h"
#include "print/ports/Printing.h"

struct TrackRecord;

PrintOutcome DiscountVoucher_Print(const TrackRecord& bill, const CDiscountCursor&, int32_t value); // as it counts
