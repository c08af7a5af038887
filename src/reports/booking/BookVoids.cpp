/*
 * Books what was cancelled: single rows taken back while a bill was open, whole bills voided, and
 * refunds. The rows of a bill and its order events are separate sources, and both are read in
 * order, since a condiment or modifier belongs to the line before it. BookVoidedBill covers the
 * events and erased sums that BookTakenBack books too, so a bill goes through one or the other,
 * not both. Both end in one entry by kind of track with the total that was voided.
 */
#include "bill/DrinkCards.h"
#include "bill/OrderRounds.h"
#include "bill/TrackTotals.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/BookItems.h"

namespace {

// A day menu is a line but no item, so its number must not be booked as one. Such lines are booked
// under item 0.
constexpr RowTypes RowsOfItems = ItemRows - RowTypes{RowType::DayMenu};

// Gives the amount that was voided, without refunds.
int32_t BookOrderEvents(StatBatch& batch, const TrackRecord& bill) {
    // Remembers the last line, because the events of condiments and modifiers behind it are booked
    // under its item. They bring quantity 0, as the line has counted the pieces.
    uint16_t item = 0;
    int32_t total = 0;
    for (const TakenBack& event : OrderEvents(bill)) {
        CModifierCursor modifier;
        const bool isMeasure = event.Type == RowType::ItemSurcharge && modifier.Read(event.Item) &&
                               modifier.Record.Type == ModifierType::Measure;
        if (isMeasure) continue; // its amount is none
        const bool isLine = LineRows(event.Type) || event.Type == RowType::Covers;
        if (isLine) item = RowsOfItems(event.Type) ? event.Item : 0;
        const int32_t quantity = isLine ? event.Quantity : 0;
        const int32_t amount = SubtractingRows(event.Type) ? -event.Amount : event.Amount;
        const uint16_t waiter = event.Waiter;
        if (event.Refund) {
            batch.Add(StatOfReason(StatKind::Refund, item, event.Cause), quantity, amount);
            if (amount != 0) batch.Add(StatOfReason(StatKind::WaiterRefunds, waiter, event.Cause), quantity, amount);
            // Refunds have counters of their own and must not reach the total, which stands for
            // voids only.
            continue;
        }
        // What was taken back after the pre-bill is kept apart from what was taken back before it.
        batch.Add(StatOf(waiter, event.Provisional ? WaiterItem::VoidedAfterNote : WaiterItem::Voided), quantity,
                  amount);
        batch.Add({StatKind::WaiterVoided, waiter, item}, quantity, amount);
        if (Setup().ReasonOnRefund && amount != 0)
            batch.Add(StatOfReason(StatKind::WaiterVoids, waiter, event.Cause), quantity, amount);
        total += amount;
    }
    return total;
}

void BookErased(StatBatch& batch, const TrackRecord& bill) {
    for (int slot = 0; slot < WaiterRoom && bill.WaiterSlots[slot] != 0; slot++)
        batch.Add(StatOf(bill.WaiterSlots[slot], WaiterItem::QuickErased), bill.VoidQuantities[slot],
                  bill.VoidAmounts[slot]);
}

// A client's own statistics count only what had been ordered: its server has the rest.
void BookOrderedRows(StatBatch& batch, const TrackRecord& bill) {
    bool isOrdered = false;
    for (const TrackRow& row : Rows(bill)) {
        const bool isLine = LineRows(row) || Is(row, RowType::Covers);
        // Holds for the line and the surcharges and condiments behind it. Lines not sent yet, or
        // of a seat that has paid, are left out together with theirs.
        if (isLine) isOrdered = row.Sent && !IsSeatPaid(bill, row);
        if (isOrdered && (isLine || (SurchargeRows + CondimentRows)(row)))
            batch.Add(StatOf(bill.CurrentOperator, WaiterItem::BillsVoided), isLine ? row.Quantity : 0,
                      SignedWorth(row));
    }
}

bool KitchenHasIt(const TrackRow& row) {
    // An item that no printer gets was not cooked for, even if it was sent. Departments and day
    // menus give false as well.
    CPluCursor item;
    return row.Sent && RowsOfItems(row) && item.Read(row.Item) && item.Record.PrinterMask != 0;
}

// The shop counts the whole bill, and once more each line: as voided when it was cooked for or stood on the pre-bill,
// else as erased. Nothing is worth less because it got a discount first, or a modifier that nobody had heard of. Gives
// the amount that was voided.
int32_t BookAllRows(StatBatch& batch, const TrackRecord& bill) {
    const uint16_t waiter = bill.CurrentOperator;
    const WaiterItem voided = bill.Provisional ? WaiterItem::VoidedAfterNote : WaiterItem::Voided;
    // With no reason given and no row saved yet, the bill counts as a typing error, and no reason
    // is booked for it.
    const bool isMistyped = !bill.VoidReason && !AnyRow(bill, [](const TrackRow& row) { return row.Saved; });
    // Both are set by a line and hold for the rows behind it, so a condiment is voided or erased
    // along with its dish. Rows before the first line count as erased.
    bool isVoided = false, isKnown = false;
    int32_t total = 0;
    for (const TrackRow& row : Rows(bill)) {
        const bool isLine = LineRows(row), isCovers = Is(row, RowType::Covers), isService = Row_Service(row) != 0;
        if (IsSeatPaid(bill, row) || (!isLine && !isCovers && !isService && !(AddingRows + SubtractingRows)(row)))
            continue;
        if (isLine) {
            const bool isKnownToGuest = Row_GuestKnows(bill, row);
            isVoided = isKnownToGuest || KitchenHasIt(row);
            isKnown = isKnownToGuest || row.Sent;
        }
        // Only a modifier on a known line may lower the worth. A line of 500 with a discount of 50
        // is therefore voided with 500.
        if (SubtractingRows(row) && (!isKnown || DiscountRows(row))) continue;
        const auto add = [&](StatPlace place) { batch.Add(place, isLine ? row.Quantity : 0, SignedWorth(row)); };
        // A cooked line of 500 and one of 300 that neither kitchen nor guest knows give 800 here.
        // Below, 500 go to the voided and 300 to the erased, and the total returned is 500.
        add(StatOf(waiter, WaiterItem::BillsVoided));
        if (Setup().ReasonOnRefund && !isMistyped) add(StatOfReason(StatKind::WaiterVoids, waiter, bill.VoidReason));
        // Covers count for the bill and its reason, but are neither voided nor erased as a line
        // would be.
        if (isCovers) continue;
        add(StatOf(waiter, isVoided ? voided : WaiterItem::QuickErased));
        if (isVoided) total += SignedWorth(row);
        if (isLine && isVoided) add({StatKind::WaiterVoided, waiter, RowsOfItems(row) ? row.Item : uint16_t{0}});
    }
    // Adds what had been erased before the bill was voided, which is on no row any more.
    BookErased(batch, bill);
    return total;
}

void BookVoidedOfKind(StatBatch& batch, const TrackRecord& bill, int32_t total) {
    // The key is the kind plus 1, so kind 0 is booked under 1. A total of 0 leaves no entry.
    if (total != 0) batch.Add(StatOf(StatKind::VoidedTrack, bill.Kind + 1), 1, total);
}

int32_t WorthOfCard(const TrackRecord& bill, const TrackRow& row) { // 0: it is no drink card
    CPluCursor item;
    const bool isCard = RowsOfItems(row) && item.Read(row.Item) && item.Record.Type == PluType::DrinkCard;
    return isCard ? DrinkCard_Worth(bill, row, item.Record) : 0;
}

} // namespace

int32_t SignedWorth(const TrackRow& row) { return SubtractingRows(row) ? -Row_Worth(row) : Row_Worth(row); }

void BookVoidedBill(StatBatch& batch, const TrackRecord& bill) {
    if (Till_IsClient()) BookOrderedRows(batch, bill);
    // A client counts its ordered rows above and adds none of them to the total. Its order events
    // still count in full.
    const int32_t total = Till_IsClient() ? 0 : BookAllRows(batch, bill);
    BookVoidedOfKind(batch, bill, total + BookOrderEvents(batch, bill));
}

void BookTakenBack(StatBatch& batch, const TrackRecord& bill) {
    BookVoidedOfKind(batch, bill, BookOrderEvents(batch, bill));
    BookErased(batch, bill);
}

void BookCause(StatBatch& batch, const TrackRecord& bill, int32_t worth) {
    if (bill.VoidReason != 0 && worth != 0)
        batch.Add(StatOfReason(StatKind::WaiterVoids, bill.CurrentOperator, bill.VoidReason), 1, worth);
}

void BookRefund(StatBatch& batch, const TrackRecord& bill, int32_t worth) {
    const auto reason = static_cast<uint8_t>(bill.ReasonIndex);
    const int charge = FindRow(bill, Row_IsForCards); // which drink cards have in place of a price
    int32_t pieces = 0, forCards = charge < 0 ? 0 : static_cast<int32_t>(bill.Row[charge].Amount);
    int32_t worthOfCards = 0;
    // This sum must run over the same rows as the loop below, which shares the charge out in
    // relation to it and uses it up.
    for (const TrackRow& row : Rows(bill)) worthOfCards += WorthOfCard(bill, row);
    uint16_t item = 0; // whose price the condiments and modifiers behind it change
    for (const TrackRow& row : Rows(bill)) {
        const bool hasPrice = row.Amount != 0 || WorthOfCard(bill, row) != 0; // unlike the dishes of a menu
        if (LineRows(row) && hasPrice) pieces += row.Quantity;
        if (LineRows(row)) item = RowsOfItems(row) ? row.Item : 0;
        // Condiments and modifiers are refunded under the item before them, with their sign and
        // without pieces.
        if ((CondimentRows + ModifierRows)(row))
            batch.Add(StatOfReason(StatKind::Refund, item, reason), 0, SignedWorth(row));
        if (!RowsOfItems(row)) continue;
        auto amount = static_cast<int32_t>(row.Amount);
        if (const int32_t ofCard = WorthOfCard(bill, row)) {
            // Each card takes its part of what is left, so no cent is lost to rounding: a charge
            // of 100 on three cards worth 300 each gives 33, then 67 * 300 / 600 = 33, then 34.
            // The product needs 64 bits.
            const auto charged = static_cast<int32_t>(int64_t{forCards} * ofCard / worthOfCards);
            amount += charged;
            forCards -= charged;
            worthOfCards -= ofCard;
        }
        batch.Add(StatOfReason(StatKind::Refund, row.Item, reason), row.Quantity, amount);
    }
    if (worth != 0) // also of covers alone: what has no lines stands in no report
        batch.Add(StatOfReason(StatKind::WaiterRefunds, bill.CurrentOperator, reason), std::max(pieces, 1), worth);
}
