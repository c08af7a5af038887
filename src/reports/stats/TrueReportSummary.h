// The day so far in six figures, for other tills and for the owner's phone.
#pragma once

#include "bill/TrackIndex.h"
#include "core/Types.h"

struct [[gnu::packed]] TrueReportSummary {
    Any<int32_t> Taken;      // by closed bills
    Any<int32_t> CoversPaid; // covers that were charged
    Any<int32_t> Voided;
    Any<int32_t> OnOpenBills;
    Any<int32_t> OpenBills, OpenCovers; // joined tables count as one
};
static_assert(sizeof(TrueReportSummary) == 24);

TrueReportSummary
TrueReport_ReadSummary(uint8_t kind = AllKinds); // the covers that were charged are always those of all

bool Print_TracksSummary(const TrueReportSummary&, uint8_t printer, uint16_t waiter = 0); // false: it did not come out
