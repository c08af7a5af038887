#include "data/bill/OrderEvents.h"
#include "data/bill/Rows.h"
#include "data/records/Modifiers.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/BookItems.h"

void BookVoids(StatBatch& batch, const TrackRecord& bill) {
    uint16_t item = 0, waiter = bill.CurrentOperator;
    int32_t total = 0;
    for (const TakenBack& event : OrderEvents(bill)) {
        CModifierCursor modifier;
        const bool isMeasure = event.Type == RowType::ItemSurcharge && modifier.Read(event.Item) &&
                               modifier.Record.Type == ModifierType::Measure;
        if (isMeasure) continue; // its amount is none
        const bool isLine = LineRows(event.Type);
        if (isLine) item = ItemRows(event.Type) ? event.Item : 0;
        const int32_t quantity = isLine ? event.Quantity : 0;
        const int32_t amount = SubtractingRows(event.Type) ? -event.Amount : event.Amount;
        waiter = event.Waiter;
        if (event.Refund) {
            batch.Add(StatOfReason(StatKind::Refund, item, event.Cause), quantity, amount);
            if (amount != 0) batch.Add(StatOfReason(StatKind::WaiterRefunds, waiter, event.Cause), quantity, amount);
            continue;
        }
        batch.Add(StatOf(waiter, event.Provisional ? WaiterItem::VoidedAfterNote : WaiterItem::Voided), quantity,
                  amount);
        batch.Add({StatKind::WaiterVoided, waiter, item}, quantity, amount);
        if (Setup().ReasonOnRefund && amount != 0)
            batch.Add(StatOfReason(StatKind::WaiterVoids, waiter, event.Cause), quantity, amount);
        total += amount;
    }
    if (total != 0) batch.Add(StatOf(StatKind::VoidedTrack, bill.Kind + 1), 1, total);
    if (bill.VoidReason != 0 && bill.RunningTotal != 0)
        batch.Add(StatOfReason(StatKind::WaiterVoids, waiter, bill.VoidReason), -1, -bill.RunningTotal);
}

void BookRefund(StatBatch& batch, const TrackRecord& bill) {
    const auto reason = static_cast<uint8_t>(bill.ReasonIndex);
    int32_t items = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Item)) continue;
        batch.Add(StatOfReason(StatKind::Refund, row.Item, reason), row.Quantity, static_cast<int32_t>(row.Amount));
        items++;
    }
    if (bill.RunningTotal != 0)
        batch.Add(StatOfReason(StatKind::WaiterRefunds, bill.CurrentOperator, reason), items, bill.RunningTotal);
}
