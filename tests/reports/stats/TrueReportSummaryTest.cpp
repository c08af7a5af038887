/*
 * Checks the six figures of the summary, for the whole shop and for one kind of table. Counters
 * booked through a StatBatch supply the takings, the covers paid and the voids; bills saved by
 * Open supply the open ones. Voids that are still in the event log of an open bill have to be
 * added to those already counted.
 */
#include "reports/stats/TrueReportSummary.h"

#include "bill/Bills.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "data/records/Discounts.h"
#include "reports/Books.h"
#include "reports/sections/Sections.h"

#include <gtest/gtest.h>

namespace {

std::string Text(const TrueReportSummary& summary) {
    std::string text;
    for (const int32_t figure : {+summary.Taken, +summary.CoversPaid, +summary.Voided, +summary.OnOpenBills,
                                 +summary.OpenBills, +summary.OpenCovers})
        text += std::to_string(figure) + ' ';
    return text;
}

// Items 1 and 2 cost 100 and 200, so each bill opened here stands at 300.
void Open(uint8_t kind, uint16_t number, uint8_t covers) {
    TrackRecord bill = Bill({Item(1), Item(2)});
    Track_Recompute(bill);
    bill.Covers = covers;
    EXPECT_TRUE(Track_Save(kind, number, bill));
}

} // namespace

TEST(TrueReportSummary, OfAllTablesOrOfOneKind) {
    BillShop shop;
    shop.Put<DiscountChargeRecord>(9, "Cover", [](DiscountChargeRecord& charge) { charge.IsCover = 1; });
    TrackIndex_Startup();
    EXPECT_EQ(Text(TrueReport_ReadSummary()), "0 0 0 0 0 0 ");

    StatBatch batch;
    batch.Add(StatOf(StatKind::Document, 1, 0), 100, 1000); // unpaid, paid
    batch.Add(StatOf(StatKind::Document, 2, DocumentUntaxed), 0, 500);
    batch.Add(StatOf(StatKind::Document, 2, DocumentNumbers), 17, 18);
    batch.Add(StatOf(StatKind::Discount, 9), 4, 800);
    batch.Add(StatOf(StatKind::Discount, 8), 1, -50);
    batch.Add(StatOf(1, WaiterItem::Voided), 1, 30);
    batch.Add(StatOf(2, WaiterItem::BillsVoided), 1, 200);
    batch.Add(StatOf(2, WaiterItem::VoidedAfterNote), 1, 200); // the same
    batch.Add(StatOf(2, WaiterItem::Sold), 9, 900);
    batch.Add(StatOf(StatKind::ClosedBills, 2), 3, 700);
    batch.Add(StatOf(StatKind::VoidedTrack, 2), 1, 200);
    EXPECT_TRUE(batch.Commit(CSetupList::Of(false), 1));
    Open(0, 12, 2);
    Open(1, 3, 4);
    // Taken is 100 + 1000 + 500, without the document numbers. Voided is 30 + 200, as
    // VoidedAfterNote tells of the same bill again.
    EXPECT_EQ(Text(TrueReport_ReadSummary()), "1600 4 230 600 2 6 ");
    // Kind 1 is counted under key 2. Covers paid are not split by kind, so they stay 4 even for
    // kind 6.
    EXPECT_EQ(Text(TrueReport_ReadSummary(1)), "700 4 200 300 1 4 ");
    EXPECT_EQ(Text(TrueReport_ReadSummary(6)), "0 4 0 0 0 0 ");

    TrackRecord bill{}; // a dish of table 3 was taken back
    ASSERT_TRUE(Track_Load(1, 3, bill));
    // The round's header with its operator comes first and the void follows it, hence two events.
    bill.Events[0].IsRound = 1;
    bill.Events[0].Operator = 1;
    bill.Events[1].Type = static_cast<uint32_t>(RowType::Item);
    bill.Events[1].Item = 4;
    bill.Events[1].Quantity = 1;
    bill.Events[1].Amount = 400;
    bill.EventCount = 2;
    ASSERT_TRUE(Track_Save(1, 3, bill));
    // Only the voids grow by 400; the open amount comes from the rows.
    EXPECT_EQ(Text(TrueReport_ReadSummary()), "1600 4 630 600 2 6 ");
    EXPECT_EQ(Text(TrueReport_ReadSummary(1)), "700 4 600 300 1 4 ");
    ReportContext run(CSetupList::Of(false), ReportPeriod::Day, ReportKind::Reading);
    TextOut report;
    EXPECT_EQ(WaiterVoidSection(report, run), 400) << report.Text();
}
