#include "sale/table/InHand.h"

#include "bill/NewOnBill.h"
#include "bill/OrderRounds.h"
#include "bill/SaleInHand.h"
#include "bill/SalesDesk.h"
#include "bill/TrackSplit.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Waiters.h"
#include "link/protocol/AskOnce.h"
#include "sale/screen/OperatorKey.h"
#include "sale/table/OpenTable.h"
#include "sale/table/SendOrder.h"
#include "sale/table/SplitOff.h"
#include "sale/table/StoredBill.h"

namespace {

bool IsAlike(const TrackRecord& one, const TrackRecord& other) {
    return Bill_Checksum(one) == Bill_Checksum(other) && Bill_HasSameLog(one, other);
}

// Of a guest's part: the whole table, which stands there until he has paid.
TrackRecord StoredOf(const TrackRecord& bill) {
    const TrackRecord whole = SplitOff_Rest(bill).value_or(bill);
    const BillKey place = Bill_PlaceOf(whole);
    TrackRecord stored{};
    const bool isIt = whole.State != BillState::New && Track_Load(place.Kind, place.Number, stored);
    return isIt && IsSameBill(stored, whole) ? stored : TrackRecord{};
}

struct Lines {
    int Pieces = 0;
    int32_t Amount = 0;
};

// Nothing but the log of the waiter tells when they are taken back.
Lines LinesUnknownToKitchen(TrackRecord bill) {
    bill.SavedRowCount = bill.RowCount; // on the disk it counts none
    Lines sum;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (!LineRows(row) || !row.Saved || Row_IsOfRound(bill, i)) continue;
        sum.Pieces += row.Quantity;
        sum.Amount += static_cast<int32_t>(row.Amount);
    }
    return sum;
}

// What was taken off a guest's part stands on its table when the power goes: it was not taken back.
void OweAgain(SaleInHand& hand, const TrackRecord& rest) {
    TrackRecord& part = hand.Bill;
    const Lines all = LinesUnknownToKitchen(hand.Stored), there = LinesUnknownToKitchen(rest),
                here = LinesUnknownToKitchen(part);
    const auto slot = Track_SlotFor(part, part.CurrentOperator);
    if (!slot) return;
    const int pieces = all.Pieces - there.Pieces - here.Pieces, amount = all.Amount - there.Amount - here.Amount;
    part.VoidQuantities[*slot] = part.VoidQuantities[*slot] - std::clamp<int>(pieces, 0, part.VoidQuantities[*slot]);
    part.VoidAmounts[*slot] = part.VoidAmounts[*slot] - std::clamp<int>(amount, 0, part.VoidAmounts[*slot]);
}

// Money that was only typed in is given anew.
SaleInHand HandOf(const TrackRecord& bill) {
    SaleInHand hand{};
    hand.Bill = bill;
    hand.Stored = StoredOf(bill);
    hand.Place = SaleInHand_Place(hand);
    hand.LastOrder = LastOrder();
    if (const auto rest = SplitOff_Rest(bill)) OweAgain(hand, *rest);
    Track_ClearMarks(hand.Bill);
    DropRows(hand.Bill, [](const TrackRow& row) { return Is(row, RowType::Payment) && !row.Saved; });
    return hand;
}

// Then its table knows more of it: whether it was sent since.
bool IsAllStored(const SaleInHand& hand) {
    return hand.Stored.RowCount && IsAlike(hand.Bill, hand.Stored) && hand.Bill.Customer == hand.Stored.Customer;
}

bool HasNews(const SaleInHand& hand) {
    const TrackRecord &bill = hand.Bill, &stored = hand.Stored;
    if (TrackRecord part = bill; SplitOff_Rest(part)) // the table has the others
        return !Track_NewRows(part).empty() || Bill_KeepNewVoids(part, stored);
    if (bill.RowCount == 0 && stored.RowCount == 0) return Track_HasTakenBack(bill);
    const bool isUnsent = IsTableBill(bill) && bill.OrderDue; // it was only taken there
    return isUnsent || !IsAllStored(hand);
}

// Its guests may have paid meanwhile, or others sit there. Joined tables have a bill before anything is ordered.
bool IsStillThere(const SaleInHand& hand) {
    const BillKey table{hand.Bill.Kind, hand.Bill.Number};
    TrackHeader there;
    const bool hasBill = Track_LoadHeader(table.Kind, table.Number, there);
    if (hand.Stored.RowCount == 0) return !hasBill || there.RowCount == 0;
    return hasBill && IsSameBill(there, hand.Stored);
}

bool PutInto(TrackRecord& bill, const SaleInHand& hand) {
    const bool isEmpty = bill.RowCount == 0 && !Track_HasTakenBack(bill);
    const bool isItsPlace = hand.Bill.Number == bill.Number && hand.Bill.Kind == bill.Kind;
    if (!isEmpty && bill.Training != hand.Bill.Training) return false; // a true sale stays one
    const bool isTheSame = IsAlike(bill, hand.Stored) && !Bill_HasCalled(bill, hand.Stored);
    const bool isAsItWas = isItsPlace && (hand.Stored.RowCount ? isTheSame : isEmpty);
    TrackRecord own = hand.Bill;
    if (!isAsItWas) {
        own.Kind = bill.Kind;
        own.Number = Bill_PlaceOf(bill).Number;
        if (!Bill_PutOnto(own, hand.Stored, isEmpty ? std::nullopt : std::optional(bill), nullptr)) return false;
    }
    bill = own;
    Track_Recompute(bill);
    if (bill.HasStockItems) Stock().ApplyTrack(bill, true);
    return true;
}

bool PutIntoWaitingSale(const SaleInHand& hand) {
    TrackRecord bill{};
    bill.CurrentOperator = hand.Waiter();
    Track_New(bill);
    CounterSale_Resume(bill);
    if (!PutInto(bill, hand)) return false;
    SaleInHand_Keep(HandOf(bill)); // from its new place the next start knows whether it was stored
    SaleInHand_Write();
    return Order_PutAway(bill);
}

// Who is gone, perhaps since a backup was restored, can't come back for it. One at a time.
void LeaveTo(uint16_t next, SaleInHand hand) {
    const uint16_t gone = hand.Waiter();
    CWaiterCursor waiter;
    const bool isAlike = waiter.Read(next) && waiter.Record.Training == hand.Bill.Training; // a true sale stays one
    if (!isAlike || std::ranges::count(SaleInHand_Owners(), next)) return SaleInHand_Leave(hand);
    hand.Bill.CurrentOperator = hand.Bill.Waiter = next;
    SaleInHand_Leave(hand);
    SaleInHand_Drop(gone);
}

} // namespace

void InHand_Keep(const TrackRecord& bill) {
    static TrackRecord seen{};
    static bool isNew = false;
    const uint16_t waiter = bill.CurrentOperator;
    if (std::ranges::equal(BytesOf(bill), BytesOf(seen)) && isNew == SaleInHand_IsKept(waiter)) return;
    if (seen.CurrentOperator != waiter) SaleInHand_Drop(seen.CurrentOperator);
    seen = bill;
    const SaleInHand hand = HandOf(bill);
    isNew = waiter && HasNews(hand) && SaleInHand_Keep(hand);
    if (!isNew) SaleInHand_Drop(waiter);
}

void InHand_GiveBack(TrackRecord& bill) {
    const auto hand = SaleInHand_TakeUp(bill.CurrentOperator);
    if (!hand) return;
    if (!Sales().HasTakenSince(hand->LastOrder)) {
        if (bill.RowCount == 0 && IsTableBill(hand->Bill) && IsStillThere(*hand))
            Table_Take(bill, {hand->Bill.Kind, hand->Bill.Number});
        if (!IsAllStored(*hand) && !PutInto(bill, *hand)) return SaleInHand_Leave(*hand);
    }
    InHand_Keep(bill);
}

void InHand_PutAway(uint16_t next) {
    for (const uint16_t waiter : SaleInHand_Owners()) {
        if (waiter == next) continue;
        auto hand = SaleInHand_TakeUp(waiter);
        if (!hand) continue;
        if (IsAllStored(*hand) || Sales().HasTakenSince(hand->LastOrder)) {
            SaleInHand_Drop(waiter);
            continue;
        }
        hand->LastOrder = LastOrder(); // the next ones are of others
        if (!CWaiterCursor().Read(waiter)) {
            LeaveTo(next, *hand);
            continue;
        }
        const OpenAnswer answer = Sales().SignOn(waiter, false);
        const bool isFree = answer == OpenAnswer::New || answer == OpenAnswer::Loaded; // else he works at another till
        if (isFree && PutIntoWaitingSale(*hand))
            SaleInHand_Drop(waiter);
        else if (SaleInHand_IsKept(waiter)) // else it is stored, though not signed
            SaleInHand_Leave(*hand);
        if (isFree) Sales().SignOff(waiter);
    }
}
