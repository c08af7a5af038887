/*
 * Lists what was taken back from a bill according to its log, and works out which kitchen printers
 * are concerned with an item. Printers are handled as masks with printer n in bit n - 1.
 * Row_FormerPrinters combines the other two printer rules with what was printed; the bill itself
 * is only read.
 */
#include "data/bill/OrderEvents.h"

#include "data/bill/BillNumbers.h"
#include "data/items/PluCursor.h"
#include "data/records/Printers.h"
#include "data/records/TrackSetups.h"

std::vector<TakenBack> OrderEvents(const TrackRecord& bill) {
    std::vector<TakenBack> events;
    uint16_t waiter = 0;
    bool provisional = false;
    // A round stands before its events, and its waiter and state hold until the next round: rounds
    // by 7 and 9 with two events and one give 7, 7, 9. Events before any round get waiter 0.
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

bool Printer_TakesOrders(const PrinterRecord& printer, const TrackHeader& bill) {
    // Kinds without a range of their own aren't limited, nor is a range of 0 to 0. A part is
    // judged by its table: number 8197 is part 2 of table 5, and a range of 1 to 20 takes it.
    if (bill.Kind >= std::size(printer.RangeMin)) return true;
    const uint16_t min = printer.RangeMin[bill.Kind], max = printer.RangeMax[bill.Kind];
    const uint16_t table = bill.LinkedTrack ? bill.LinkedTrack : TableNumberOf(bill);
    return (min == 0 && max == 0) || (table >= min && table <= max);
}

uint32_t Item_Cooks(const TrackHeader& bill, const PluRecord& item) {
    return item.PrinterMask & ~TrackSetup_Of(bill.Kind).Record.DisabledPrinters;
}

uint32_t Row_FormerPrinters(const TrackRecord& bill, const TrackRow& row) {
    const CTrackSetupCursor kind = TrackSetup_Of(bill.Kind);
    const uint32_t notItsCooks = kind.Record.CompleteOrderPrinters | kind.Record.DisabledPrinters;
    const uint32_t printed = row.PrinterMask & bill.PrintedMask & ~notItsCooks;
    CPluCursor item;
    // An item that can't be read has no cooks, so all that printed it count as former.
    const uint32_t cooks = item.Read(row.Item) ? item.Record.PrinterMask : 0;
    // Rows name those that the kind leaves out from the beginning. But none could have made it here.
    if (row.Sent && cooks && !Item_Cooks(bill, item.Record)) return cooks & bill.PrintedMask;
    // With printed 7 and cooks 6, now starts as 6. If printer 3 doesn't take this table, 2 is
    // left, and the result is 5: printers 1 and 3.
    uint32_t now = printed & cooks;
    for (uint16_t n = 1; n <= KitchenPrinters; n++) {
        CPrinterCursor printer;
        const uint32_t one = 1u << (n - 1);
        if (now & one && printer.Read(n) && !Printer_TakesOrders(printer.Record, bill)) now &= ~one;
    }
    return printed & ~now;
}
