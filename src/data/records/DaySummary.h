// The day so far in six figures, as tills send it to each other.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] TrueReportSummary {
    Any<int32_t> Taken;      // by closed bills
    Any<int32_t> CoversPaid; // covers that were charged
    Any<int32_t> Voided;
    Any<int32_t> OnOpenBills;
    Any<int32_t> OpenBills, OpenCovers; // joined tables count as one
};
static_assert(sizeof(TrueReportSummary) == 24);
