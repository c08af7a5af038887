/*
 * Gathers the day's figures from two sources: the statistics files of the report folder and the
 * index of open bills. Voids are read from files to which the open bills have been added first;
 * the money taken over all kinds and the covers come from the files as they stand.
 */
#include "reports/stats/TrueReportSummary.h"

#include "data/records/Discounts.h"
#include "reports/sections/waiters/OpenBillSums.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"

namespace {

constexpr int Today = 0;

int32_t Taken(const Path& folder) {
    const StatFile file(folder, StatKind::Document);
    int32_t sum = 0;
    for (const StatRow& document : file.Rows(Today)) {
        // The code DocumentUntaxed itself is included.
        for (int code = 0; code <= DocumentUntaxed; code++) sum += document.Quantity(code) + document.Amount(code);
    }
    return sum;
}

int32_t CoversPaid(const Path& folder) {
    const StatFile file(folder, StatKind::Discount);
    int32_t sum = 0;
    CDiscountCursor discount;
    for (const StatRow& row : file.Rows(Today)) {
        // A discount that can't be read any more counts as no cover.
        if (discount.Read(row.Key) && discount.Record.IsCover) sum += row.Quantity();
    }
    return sum;
}

// The lines of a bill that was voided as a whole are among them.
int32_t Voided(const StatFile& waiters) {
    int32_t sum = 0;
    for (const StatRow& waiter : waiters.Rows(Today)) {
        for (const WaiterItem item : {WaiterItem::Voided, WaiterItem::VoidedAfterNote})
            sum += waiter.Amount(static_cast<int>(item));
    }
    return sum;
}

} // namespace

TrueReportSummary TrueReport_ReadSummary(uint8_t kind) {
    const CSetupList list = CSetupList::Of(false);
    const Path& folder = list.Folder;
    const StatBatch openBills = OpenBills_Count(list);
    // The open bills are counted once, and each file that is asked for here gets the same batch.
    const auto counted = [&](StatKind what) {
        StatFile file(folder, what);
        file.Add(openBills); // whose lines were taken back today, too
        return file;
    };
    const auto ofKind = [&](StatKind what) {
        const StatFile file = counted(what);
        // Rows are numbered from one: kind 0 is in row 1. AllKinds never gets here, as it has its
        // own sums below.
        return file.Row(kind + 1, Today).Amount();
    };
    const TrackTotals open = TrackIndex_Totals(kind);
    return {.Taken = kind == AllKinds ? Taken(folder) : ofKind(StatKind::ClosedBills),
            .CoversPaid = CoversPaid(folder),
            .Voided = kind == AllKinds ? Voided(counted(StatKind::Waiter)) : ofKind(StatKind::VoidedTrack),
            .OnOpenBills = static_cast<int32_t>(open.Total),
            .OpenBills = static_cast<int32_t>(open.Count),
            .OpenCovers = static_cast<int32_t>(open.Covers)};
}
