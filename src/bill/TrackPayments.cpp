#include "bill/TrackPayments.h"

#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/table/Table.h"
#include "sale/order/LineKeys.h"
#include "sale/screen/Sale.h"

namespace {

constexpr int MostPayments = 50;

bool IsPayment(const TrackRow& row) { return Is(row, RowType::Payment); }
bool IsAccount(const TrackRow& row) { return IsPayment(row) && row.Item == PaymentAccount; }
bool IsCard(const TrackRow& row) { return IsPayment(row) && row.Quantity == CardPayment; }

bool IsOfClosing(const TrackRow& row) {
    const bool rounds = row.Item == RoundingDiscount || row.Item == RoundingSurcharge;
    return IsPayment(row) || (AdjustmentRows(row) && rounds);
}

template<class P> int32_t SumOf(const TrackRecord& bill, P counts) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill)) sum += counts(row) ? row.Amount : 0;
    return static_cast<int32_t>(sum);
}

bool ReduceLast(TrackRecord& bill, int row) {
    const int32_t excess = bill.PaidTotal - bill.RunningTotal;
    if (excess <= 0) return true;
    if (row < 0 || static_cast<int32_t>(bill.Row[row].Amount) < excess) return false;
    bill.Row[row].Amount -= excess;
    bill.PaidTotal -= excess;
    return true;
}

void PayFromCard(TrackRecord& bill, TrackRow& row, int32_t credit, int32_t due) {
    const int32_t amount = std::clamp(credit, 0, due);
    bill.PaidTotal += amount - static_cast<int32_t>(row.Amount);
    row.Amount = amount;
    row.CardCredit = credit - amount;
}

// In hundredths. The price key has scaled what it took, but for whole numbers that stand for cents.
uint32_t PercentOf(const RegEntry& entry) {
    const bool isWhole = static_cast<Decimals>(entry.DecimalState) == Decimals::None;
    if (entry.Number) return isWhole ? entry.Number * 100 : static_cast<uint32_t>(Reg_TypedAmount(entry));
    return isWhole && !Setup().AutoCents ? entry.Price * 100 : entry.Price;
}

// Puts a typed value into a discount or surcharge. False: it is more than the item or the bill can take.
bool Reprice(TrackRow& row, const RegEntry& entry, int32_t itemAmount) {
    constexpr uint32_t whole = 10000;
    const uint32_t value = entry.Number ? entry.Number : entry.Price ? entry.Price : row.Amount;
    if (Is(row, RowType::FixedDiscount) && static_cast<uint32_t>(itemAmount) < value) return false;
    if (Is(row, RowType::FixedDiscount) || Is(row, RowType::FixedSurcharge)) {
        row.Amount = std::min(value, MostAmount);
        return true;
    }
    const uint32_t percent = PercentOf(entry);
    if (std::max<uint32_t>(entry.Number, entry.Price) > whole || percent > whole) return false;
    if (entry.PriceLast) row.Quantity = static_cast<uint16_t>(percent);
    row.Amount = Amount_DivRound(int64_t{itemAmount} * row.Quantity, whole);
    return true;
}

} // namespace

int Track_FindCardPayment(const TrackRecord& bill, uint16_t card) {
    return FindRowBack(bill, [&](const TrackRow& row) { return IsCard(row) && row.Item == card; });
}

bool Track_HasPayment2(const TrackRecord& bill) { return AnyRow(bill, IsAccount); }

int32_t Track_SumPayment2(const TrackRecord& bill) { return SumOf(bill, IsAccount); }

bool Track_PaymentRowsBelowLimit(const TrackRecord& bill) {
    return std::ranges::count_if(Rows(bill), IsPayment) <= MostPayments;
}

void Track_DropPaymentRows(TrackRecord& bill) {
    DropRows(bill, RowTypes{RowType::Payment, RowType::Document});
    bill.PrintFailed = 0;
    bill.AccountCharge = 0;
    bill.CloseStamp = 0;
    bill.PaidTotal = 0;
    bill.DocumentType = 0;
}

void Track_DropPayment2Rows(TrackRecord& bill) {
    bill.AccountCharge = 0;
    DropRows(bill, IsAccount);
    bill.PaidTotal = SumOf(bill, IsPayment);
}

void Track_DropEmptyPayments(TrackRecord& bill) {
    DropRows(bill, [](const TrackRow& row) { return IsPayment(row) && (row.Item == 0 || row.Amount == 0); });
    bill.PaidTotal += SumOf(bill, IsPayment);
}

int Track_CountClosingRows(const TrackRecord& bill) {
    return static_cast<int>(std::ranges::count_if(Rows(bill), IsOfClosing));
}

void Track_MarkAdded(TrackRecord& bill, int keyed) {
    for (TrackRow& row : Rows(bill)) row.Fresh = IsOfClosing(row) && keyed-- <= 0;
}

bool Track_DropAdded(TrackRecord& bill) {
    if (!DropRows(bill, [](const TrackRow& row) { return IsOfClosing(row) && row.Fresh; })) return false;
    bill.Changed = 1;
    Track_Recompute(bill);
    return true;
}

bool Track_TopUpFirstPayment(TrackRecord& bill) {
    const int32_t missing = bill.RunningTotal - SumOf(bill, IsPayment);
    if (missing <= 0) return true;
    const int first = FindRow(bill, IsPayment);
    if (first < 0) return false;
    bill.Row[first].Amount += missing;
    return true;
}

bool Track_ReduceOverpayment2(TrackRecord& bill) { return ReduceLast(bill, FindRowBack(bill, IsAccount)); }

int32_t Track_AddCashRounding(Sale& sale) {
    constexpr int32_t step = 5;
    const TrackRecord& bill = sale.Bill;
    if (Setup().Country != Region::Australia || bill.RowCount == 0 || IsPayment(bill.Row[bill.RowCount - 1])) return 0;
    const int32_t rounded = Amount_DivRound(bill.RunningTotal, step) * step;
    const int32_t rounding = rounded - bill.RunningTotal;
    if (rounding == 0) return 0;

    RegEntry entry{}; // what was typed is for the payment
    entry.Quantity = 1;
    Sale line{sale.Event, sale.Bill, entry};
    if (!LineAdded(Order_AddLineChecked(line, LineKind::Subtotal))) return 0;
    entry = {};
    entry.Number = std::abs(rounding);
    entry.Record = rounding < 0 ? RoundingDiscount : RoundingSurcharge;
    const LineKind kind = rounding < 0 ? LineKind::FixedDiscount : LineKind::FixedSurcharge;
    return LineAdded(Order_AddLineChecked(line, kind)) ? rounding : 0;
}

Repriced Track_RepriceMarkedDiscounts(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    TableCursor<WaiterRecord> waiter;
    waiter.Read(bill.CurrentOperator);
    Repriced result = Repriced::NoneMarked;
    int item = 0; // or subtotal: what the discount is on
    for (int i = 0; i < bill.RowCount && bill.MarkedCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (!AttachedRows(row)) item = i;
        if (!row.Marked || !AdjustmentRows(row)) continue;
        if (!May(waiter.Record, Right::DiscountSurcharge)) return Repriced::NotAllowed;
        const bool taken = Reprice(row, sale.Entry, bill.Row[item].Amount);
        bill.Changed |= taken;
        Track_Mark(bill, i, false);
        if (!taken)
            result = Repriced::TooMuch;
        else if (result == Repriced::NoneMarked)
            result = Repriced::Done;
    }
    return result;
}

CardResult Track_PayWithCards(TrackRecord& bill, const CardCredit& creditOf) {
    CardResult result = CardResult::NotCovered;
    for (TrackRow& row : Rows(bill)) {
        if (!IsCard(row) || row.Amount != 0) continue;
        const auto credit = creditOf(row.Item);
        if (!credit) return CardResult::NotConfirmed;
        const int32_t due = std::max(bill.RunningTotal - bill.PaidTotal, 0);
        PayFromCard(bill, row, *credit, due);
        row.Sent = 1;
        bill.Changed = 1;
        bill.HasCardPayment = 1;
        result = *credit < due ? CardResult::NotCovered : CardResult::Covered;
    }
    return result;
}

CardResult Track_RedistributeCardPayments(TrackRecord& bill, const CardCredit& creditOf) {
    int32_t due = bill.RunningTotal - SumOf(bill, [](const TrackRow& row) { return IsPayment(row) && !IsCard(row); });
    if (due <= 0) return CardResult::NothingDue;
    for (TrackRow& row : Rows(bill)) {
        if (!IsCard(row)) continue;
        const auto credit = creditOf(row.Item);
        if (!credit) return CardResult::NotConfirmed;
        PayFromCard(bill, row, *credit, due);
        due -= row.Amount;
    }
    return due == 0 ? CardResult::Covered : CardResult::NotCovered;
}
