#include "data/bill/OrderEvents.h"

#include "data/items/PluCursor.h"
#include "data/records/TrackSetups.h"

std::vector<TakenBack> OrderEvents(const TrackRecord& bill) {
    std::vector<TakenBack> events;
    uint16_t waiter = 0;
    bool provisional = false;
    for (const OrderEvent& event : std::span(bill.Events, bill.EventCount)) {
        if (event.IsRound) {
            waiter = event.Operator;
            provisional = event.OnScale;
            continue;
        }
        if (event.Component == MadeAgain) continue;
        const bool refund = event.RefundReason != 0;
        events.push_back({.Type = static_cast<RowType>(event.Type),
                          .Waiter = waiter,
                          .Item = event.Item,
                          .Quantity = event.Quantity,
                          .Amount = static_cast<int32_t>(event.Amount),
                          .Cause = refund ? event.RefundReason : event.Reason,
                          .Refund = refund,
                          .Provisional = provisional});
    }
    return events;
}

uint32_t Row_FormerPrinters(const TrackRecord& bill, const TrackRow& row) {
    CPluCursor item;
    const uint32_t now = item.Read(row.Item) ? item.Record.PrinterMask : 0;
    const CTrackSetupCursor kind = TrackSetup_Of(bill.Kind);
    const uint32_t notItsCooks = kind.Record.CompleteOrderPrinters | kind.Record.DisabledPrinters;
    return row.PrinterMask & bill.PrintedMask & ~(now | notItsCooks);
}
