#include "sale/pay/Adjustments.h"

#include "bill/KindCharge.h"
#include "bill/PortionMasks.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Discounts.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/WaiterRights.h"

namespace {

constexpr RoundingRecords CashRounding{.Discount = RoundingDiscount, .Surcharge = RoundingSurcharge};

int32_t ToNextCoin(int32_t amount) {
    constexpr int32_t step = 5;
    return Amount_DivRound(amount, step) * step - amount;
}

bool IsCash(const TrackRow& row) { return Is(row, RowType::Payment) && row.Sent; }

void RoundAnew(TrackRecord& bill) {
    if (Track_CashRounding(bill) == 0) return;
    if (!bill.SplitParts && !bill.PaysByParts) Track_DropRounding(bill, CashRounding); // shares need theirs
    Track_RoundBy(bill, Track_CashRounding(bill), CashRounding);
}

// In hundredths. The price key has scaled what it took, but for whole numbers that stand for cents.
uint32_t PercentOf(const RegEntry& entry) {
    const bool isWhole = entry.DecimalState == Decimals::None;
    if (entry.Number) return isWhole ? entry.Number * 100 : static_cast<uint32_t>(Reg_TypedAmount(entry));
    return isWhole && !Setup().AutoCents ? entry.Price * 100 : entry.Price;
}

// Puts a typed value into a discount or surcharge. False: it is more than the item or the bill can take.
bool Reprice(TrackRow& row, const RegEntry& entry, int32_t cost) {
    constexpr uint32_t whole = 10000;
    const uint32_t value = entry.Number ? entry.Number : entry.Price ? entry.Price : row.Amount;
    if (Is(row, RowType::FixedDiscount) && std::cmp_less(cost, value)) return false;
    if (Is(row, RowType::FixedDiscount) || Is(row, RowType::FixedSurcharge)) {
        row.Amount = std::min(value, MostAmount);
        return true;
    }
    const uint32_t percent = PercentOf(entry);
    if (std::max<uint32_t>(entry.Number, entry.Price) > whole || percent > whole) return false;
    if (entry.PriceLast) row.Quantity = static_cast<uint16_t>(percent);
    return true;
}

int32_t KindCharge(const TrackRecord& bill) { // a discount lowers it
    int32_t sum = 0;
    for (const TrackRow& row : Rows(bill))
        if (Row_IsKindCharge(row)) sum += Row_BillSign(row) * static_cast<int32_t>(row.Amount);
    return sum;
}

} // namespace

void Track_AddChargeRow(TrackRecord& bill, uint16_t charge) {
    if (bill.RowCount && Row_IsKindCharge(bill.Row[bill.RowCount - 1])) return;
    CDiscountCursor record;
    if (!record.Read(charge) || record.Record.IsCover) return; // it means something else by now

    const uint16_t item = record.Record.IsDiscount ? BillItem::RecordDiscount : BillItem::RecordSurcharge;
    const LineOrder line{.Record = item, .Quantity = charge};
    uint16_t row = 0;
    if (Order_AddLine(bill, line, {.Kind = LineKind::Promotion, .KeepRoom = false}, &row) != LineResult::Done) return;
    bill.Row[row].Extra = record.Record.IsDiscount ? RowMark::Discount : RowMark::Surcharge;
}

// That of the kind where the guests sat before, or waited for their parcel, goes. Who pays a part of the bill has his
// share of it, and who is given all owes nothing.
void Track_AddKindCharge(TrackRecord& bill) {
    if (bill.PaysByParts || bill.ServiceMode >= BillOffer::Whole) return;
    const uint16_t charge = TrackSetup_Of(bill.Kind).Record.DiscountSurcharge;
    const int last = FindRowBack(bill, LineRows), there = FindRow(bill, Row_IsKindCharge);
    const bool isAlone = there == FindRowBack(bill, Row_IsKindCharge),
               isSame = there >= 0 && bill.Row[there].Quantity == charge;
    // He has it on paper what he owes. But who fetches his pizza pays no delivery.
    if (there >= 0 && charge == 0 && Row_BillSign(bill.Row[there]) > 0) bill.KeepBill = 0;
    if (bill.KeepBill) return;
    if (last >= 0 && there > last && isAlone && isSame) return;           // who has only sat down owes none
    const bool hadDiscount = isSame && Row_BillSign(bill.Row[there]) < 0; // it only grows with what was ordered since
    const int32_t before = KindCharge(bill);
    int stored = 0; // else what is ordered next would count as served
    for (int i = 0; i < bill.RowCount; ++i) stored += Row_IsKindCharge(bill.Row[i]) && Row_IsStored(bill, i);
    bill.SavedRowCount -= stored;
    if (DropRows(bill, Row_IsKindCharge)) Track_Recompute(bill);
    if (last >= 0 && charge) Track_AddChargeRow(bill, charge);
    const int32_t saved = before - KindCharge(bill);
    if (bill.Provisional && !hadDiscount && saved > 0) Track_CountVoided(bill, 1, saved); // the guest may have paid it
}

int32_t Track_CashRounding(const TrackRecord& bill) {
    if (Setup().Country != Region::Australia || bill.RowCount == 0) return 0;
    int32_t due = bill.RunningTotal - bill.PaidTotal; // in cash: a card pays to the cent
    for (const TrackRow& row : Rows(bill))
        if (IsCash(row) && Row_IsOfPayer(bill, row)) due += static_cast<int32_t>(row.Amount);
    return due > 0 ? ToNextCoin(due) : 0;
}

void Track_AddCashRounding(TrackRecord& bill) {
    const auto isPaid = [&](const TrackRow& row) { return Is(row, RowType::Payment) && Row_IsOfPayer(bill, row); };
    if (AnyRow(bill, isPaid)) return RoundAnew(bill); // the rest
    const int32_t rounding = Track_CashRounding(bill), wanted = bill.RunningTotal + rounding;
    if (rounding == 0) return;

    RegEntry entry{}; // what was typed is for the payment
    entry.Quantity = 1;
    if (!LineAdded(Order_AddLine(bill, entry, {.Kind = LineKind::Subtotal, .KeepRoom = false}))) return;
    entry = {};
    entry.Number = std::abs(rounding);
    entry.Record = rounding < 0 ? RoundingDiscount : RoundingSurcharge;
    const LineKind kind = rounding < 0 ? LineKind::FixedDiscount : LineKind::FixedSurcharge;
    Order_AddLine(bill, entry, {.Kind = kind, .KeepRoom = false});
    Track_BringTo(bill, wanted, CashRounding); // a regular's share
}

void Track_RenewCashRounding(TrackRecord& bill) {
    if (AnyRow(bill, IsCash)) RoundAnew(bill);
}

void Track_DropCashRounding(TrackRecord& bill) {
    const bool isPaid = AnyRow(bill, RowTypes{RowType::Payment});
    if (Setup().Country == Region::Australia && !isPaid && !bill.SplitParts) Track_DropRounding(bill, CashRounding);
}

Repriced Track_RepriceMarkedDiscounts(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const WaiterRecord waiter = CurrentWaiter(bill);
    Repriced result = Repriced::NoneMarked;
    int item = 0; // or subtotal: what the discount is on
    for (int i = 0; i < bill.RowCount && bill.MarkedCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (!AttachedRows(row)) item = i;
        if (!row.Marked || !AdjustmentRows(row)) continue;
        if (!May(waiter, Right::DiscountSurcharge)) return Repriced::NotAllowed;
        const TrackRow before = row;
        const int32_t cost = Track_LastLineAmount(bill, i - 1) + Menu_Supplements(bill, bill.Row[item]);
        const bool taken = Reprice(row, sale.Entry, cost);
        if (taken) bill.KeepBill = 0;     // the guest owes something else now
        if (taken) Track_Recompute(bill); // now a percentage has its amount
        Track_TellLowerCharge(bill, before, row);
        if (taken && DiscountRows(row)) row.WaiterSlot = bill.CurrentWaiterSlot;
        bill.Changed |= taken;
        Track_Mark(bill, i, false);
        if (!taken)
            result = Repriced::TooMuch;
        else if (result == Repriced::NoneMarked)
            result = Repriced::Done;
    }
    return result;
}
