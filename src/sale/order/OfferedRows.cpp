#include "sale/order/OfferedRows.h"

#include "bill/Chronology.h"
#include "bill/TimedItems.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"

namespace {

bool IsOfferedWithItem(const TrackRow& row) {
    constexpr RowTypes types = AdjustmentRows + CondimentRows + ModifierRows + RowTypes{RowType::Instruction};
    return types(row) && !Row_IsForCards(row);
}

// A gift has no portions: a bottle is given away before its guests share it.
bool MayOffer(const TrackRecord& bill, int row) { return row >= 0 && !Row_IsPortion(bill.Row[row]); }

void Offer(const TrackRecord& bill, TrackRow& row, uint8_t reason) {
    row.OfferReason = reason;
    row.WaiterSlot = bill.CurrentWaiterSlot; // whoever had sold it
    row.OfferedAmount = static_cast<int32_t>(row.Amount);
    row.Amount = 0;
}

std::span<TrackRow> BelongingRows(TrackRecord& bill, int row) {
    return Rows(bill).subspan(row + 1, EndOfRun(bill, row, IsOfferedWithItem) - row - 1);
}

// What is given away with an item makes it worth more. A discount makes it worth nothing less.
void GiveWith(TrackRow& item, TrackRow& belonging, uint32_t left) {
    const int64_t given = belonging.Amount - left;
    if (AddingRows(belonging)) item.Amount = RowAmount(item.Amount + given);
    if ((SubtractingRows - DiscountRows)(belonging)) item.Amount = RowAmount(item.Amount - given);
    belonging.Amount = left;
}

void OfferBelonging(TrackRecord& bill, int row, uint8_t reason) {
    for (TrackRow& belonging : BelongingRows(bill, row)) {
        belonging.OfferReason = reason;
        GiveWith(bill.Row[row], belonging, 0);
    }
}

// Leaves the quantity in the row and puts the rest behind it, with the rows that belong to the item. Who has made them
// makes none again.
bool SplitOff(TrackRecord& bill, int row, uint16_t quantity) {
    TrackRow& offered = bill.Row[row];
    TrackRow rest = offered;
    const uint32_t amount = offered.Amount / offered.Quantity * quantity;
    rest.Quantity = offered.Quantity - quantity;
    rest.Amount = offered.Amount - amount;
    if (!InsertRows(bill, row + 1, {&rest, 1}, JoinedRows)) return false;

    offered.Amount = amount;
    const auto leftOf = [&](int64_t all) { return Amount_DivRound(all * rest.Quantity, offered.Quantity); };
    for (TrackRow& belonging : BelongingRows(bill, row + 1)) {
        GiveWith(offered, belonging, static_cast<uint32_t>(leftOf(belonging.Amount)));
        if (HasSumInExtra(belonging)) belonging.Extra = static_cast<int32_t>(leftOf(belonging.Extra));
    }
    offered.Quantity = quantity;
    Row_ShareNewPieces(offered, bill.Row[row + 1]);
    return true;
}

void Finish(TrackRecord& bill) {
    bill.Changed = 1;
    bill.OrderDue = 1;
    Track_Recompute(bill);
}

} // namespace

bool Row_OfferQuantity(TrackRecord& bill, uint16_t quantity, uint8_t reason) {
    const int row = bill.RowCount == 1 ? 0 : Track_FirstMarkedRow(bill);
    if (!MayOffer(bill, row)) return false;
    TrackRow& offered = bill.Row[row];
    const bool inPart = quantity != 0 && quantity < offered.Quantity;
    if (inPart && offered.RoundQuantity) return false; // the kitchen must know first what was taken off it
    if (inPart && !SplitOff(bill, row, quantity)) return false;
    Track_ClearMarks(bill);
    Track_StopTimer(Rows(bill).subspan(row)); // a gift has a price, too
    if (!inPart) OfferBelonging(bill, row, reason);
    Offer(bill, offered, reason);
    Chrono(bill, {ChronoCode::Offered, static_cast<uint16_t>(offered.Type), offered.Item, offered.Quantity,
                  static_cast<uint32_t>(offered.OfferedAmount), reason});
    Finish(bill);
    return true;
}
