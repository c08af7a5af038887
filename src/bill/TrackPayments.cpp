/*
 * Finds, sums, fills and drops the payment rows of a bill, rounds it, and spreads what is due over
 * stored-value cards. SumOf counts only rows for which Row_IsOfPayer holds, so sums are those of
 * the present payer. PaidTotal stands beside the rows: some functions correct it by hand, others
 * call Track_Recompute after changing rows. For a document, Track_CountClosingRows comes first,
 * Track_MarkAdded marks what was added since, and Track_DropAdded takes the marked rows away
 * again.
 */
#include "bill/TrackPayments.h"

#include "bill/TrackTotals.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "data/table/Table.h"

namespace {

constexpr int MostPayments = 50;

bool IsPayment(const TrackRow& row) { return Is(row, RowType::Payment); }
// The Item of a card's row is the number of the card, so cards are ruled out before it is compared
// with a kind of payment.
bool IsAccount(const TrackRow& row) { return IsPayment(row) && !Payment_IsCard(row) && row.Item == PaymentAccount; }
bool IsOwnCard(const TrackRecord& bill, const TrackRow& row) { return Payment_IsCard(row) && Row_IsOfPayer(bill, row); }

bool IsCashRounding(const TrackRow& row) {
    return AdjustmentRows(row) && (row.Item == RoundingDiscount || row.Item == RoundingSurcharge);
}

template<class P> int32_t SumOf(const TrackRecord& bill, P counts) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill)) sum += Row_IsOfPayer(bill, row) && counts(row) ? row.Amount : 0;
    return static_cast<int32_t>(sum);
}

// Takes what is overpaid off one row, or changes nothing if the row holds less than that. With
// 8000 to pay, 10000 paid and 3000 in the row, the row keeps 1000 and PaidTotal becomes 8000.
bool ReduceLast(TrackRecord& bill, int row) {
    const int32_t excess = bill.PaidTotal - bill.RunningTotal;
    if (excess <= 0) return true;
    if (row < 0 || static_cast<int32_t>(bill.Row[row].Amount) < excess) return false;
    bill.Row[row].Amount -= excess;
    bill.PaidTotal -= excess;
    return true;
}

// Fills one card row with as much of due as its credit allows; due must not be negative. The row
// may hold an amount already, which is replaced.
void PayFromCard(TrackRecord& bill, TrackRow& row, int32_t credit, int32_t due) {
    for (const TrackRow* before = bill.Row; before != &row; ++before) // the same card, of a bill that was joined
        if (IsOwnCard(bill, *before) && before->Item == row.Item) credit -= static_cast<int32_t>(before->Amount);
    // Earlier rows may have used up more than the credit; then this one pays 0.
    const int32_t amount = std::clamp(credit, 0, due);
    // Only the difference is booked: a row that goes from 500 to 300 lowers PaidTotal by 200.
    bill.PaidTotal += amount - static_cast<int32_t>(row.Amount);
    row.Amount = amount;
    row.CardCredit = credit - amount;
}

// The last rounding row of the seat that pays, or -1. Each type is compared with its own record,
// so a surcharge with the discount's number is not taken.
int FindRounding(const TrackRecord& bill, RoundingRecords records) {
    return FindRowBack(bill, [&](const TrackRow& row) {
        const bool isRounding = (Is(row, RowType::FixedDiscount) && row.Item == records.Discount) ||
                                (Is(row, RowType::FixedSurcharge) && row.Item == records.Surcharge);
        return isRounding && row.Seat == bill.SeatFilter;
    });
}

} // namespace

int Track_FindCardPayment(const TrackRecord& bill, uint16_t card) {
    return FindRowBack(bill, [&](const TrackRow& row) { return IsOwnCard(bill, row) && row.Item == card; });
}

bool Track_HasPayment2(const TrackRecord& bill) {
    return AnyRow(bill, [&](const TrackRow& row) { return IsAccount(row) && Row_IsOfPayer(bill, row); });
}

int32_t Track_SumPayment2(const TrackRecord& bill) { return SumOf(bill, IsAccount); }

// Rows on hold count here, which Payment_IsMoney leaves out.
int32_t Track_PaidForGood(const TrackRecord& bill) {
    return SumOf(bill, [](const TrackRow& row) { return IsPayment(row) && !Payment_IsCard(row) && !IsAccount(row); });
}

int32_t Track_SumDeposits(const TrackRecord& bill) {
    return SumOf(bill, [](const TrackRow& row) { return row.Saved && Payment_IsMoney(row); });
}

bool Track_PaymentRowsBelowLimit(const TrackRecord& bill) {
    const auto isOwn = [&](const TrackRow& row) { return IsPayment(row) && Row_IsOfPayer(bill, row); };
    // Exactly 50 rows still pass.
    return std::ranges::count_if(Rows(bill), isOwn) <= MostPayments;
}

bool Payment_IsMoney(const TrackRow& row) {
    return IsPayment(row) && !row.OnHold && row.Item != PaymentAccount && !Payment_IsCard(row);
}

void Payment_SetAmount(TrackRow& payment, uint32_t amount) {
    payment.Amount = amount;
    CPaymentCursor kind;
    // A card's Item is no number of a payment record, so nothing may be read for it. Without a
    // record or a currency the foreign amount stays as it was.
    if (Payment_IsCard(payment) || !kind.Read(payment.Item) || !kind.Record.Currency) return;
    payment.ForeignAmount = Currency_Convert(static_cast<int32_t>(amount), kind.Record.Currency);
}

// Rows that already have a till keep it, so a later call signs only what came since. It covers the
// rows of all payers.
void Track_SignPayments(TrackRecord& bill, uint8_t till) {
    for (TrackRow& row : Rows(bill))
        if (Is(row, RowType::Payment) && !row.Till) row.Till = till;
}

void Track_DropPaymentRows(TrackRecord& bill) {
    constexpr RowTypes closing{RowType::Payment, RowType::Document};
    // Rows of other payers stay, while the closing fields below are reset for the whole bill.
    DropRows(bill, [&](const TrackRow& row) { return closing(row) && Row_IsOfPayer(bill, row); });
    bill.PrintFailed = 0;
    bill.AccountCharge = 0;
    bill.CloseStamp = 0;
    bill.PaidTotal = 0;
    bill.DocumentType = 0;
}

void Track_DropPromised(TrackRecord& bill) {
    const auto isPromised = [&](const TrackRow& row) {
        return IsOwnCard(bill, row) || (IsAccount(row) && Row_IsOfPayer(bill, row));
    };
    if (DropRows(bill, isPromised)) Track_Recompute(bill);
}

void Track_DropPayment2Rows(TrackRecord& bill) {
    bill.AccountCharge = 0;
    DropRows(bill, IsAccount);
    // Summed anew from what stays, so it needs no right value before.
    bill.PaidTotal = SumOf(bill, IsPayment);
}

void Track_DropEmptyPayments(TrackRecord& bill) {
    // A card that was only read has no amount yet and goes too.
    DropRows(bill, [](const TrackRow& row) { return IsPayment(row) && (row.Item == 0 || row.Amount == 0); });
    // This adds to what PaidTotal holds, so a second call would count the same payments twice.
    bill.PaidTotal += SumOf(bill, IsPayment);
}

// Counts the rows of all payers, as Track_MarkAdded does; the two must agree.
ClosingRows Track_CountClosingRows(const TrackRecord& bill) {
    return {std::ranges::count_if(Rows(bill), IsPayment), std::ranges::count_if(Rows(bill), IsCashRounding)};
}

void Track_MarkAdded(TrackRecord& bill, ClosingRows keyed) {
    const auto isBelowCoins = [&](const TrackRow& row) {
        return Is(row, RowType::FixedDiscount) && row.Item == Truncation && row.Seat == bill.SeatFilter;
    };
    const bool hasCoins = Setup().TruncationUnit != 0;
    TrackRow* before = nullptr;
    for (TrackRow& row : Rows(bill)) {
        // Each count falls only at rows of its own sort. With 2 payments keyed and 3 in the bill,
        // the first two find 2 and 1 and stay unmarked, the third finds 0 and is marked.
        row.Fresh = (hasCoins && isBelowCoins(row)) || (IsPayment(row) && keyed.Payments-- <= 0) ||
                    (IsCashRounding(row) && keyed.Roundings-- <= 0);
        // A subtotal is unmarked on its own turn and gets its mark from the row behind it, so it
        // goes together with its rounding. A payment behind it doesn't mark it.
        if (before && Is(*before, RowType::Subtotal)) before->Fresh = row.Fresh && !IsPayment(row); // what was rounded
        before = &row;
    }
}

bool Track_DropAdded(TrackRecord& bill) {
    constexpr RowTypes added = AdjustmentRows + RowTypes{RowType::Payment, RowType::Subtotal};
    bill.AccountCharge = 0; // else it would be charged when the bill is paid in cash
    // The mark alone is not enough: rows of other types stay even if they carry it.
    if (!DropRows(bill, [&](const TrackRow& row) { return row.Fresh && added(row); })) return false;
    bill.Changed = 1;
    Track_Recompute(bill);
    return true;
}

std::optional<int32_t> Track_SlipChange(const TrackRecord& bill) {
    int64_t money = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!IsPayment(row) || !Row_IsOfPayer(bill, row) || row.Amount == 0) continue; // a card that was only read
        // Any card, or a payment on account, rules a slip out. A row with Sent set counts as money
        // below, whatever its Item is.
        if (Payment_IsCard(row) || (!row.Sent && row.Item == PaymentAccount)) return std::nullopt;
        CPaymentCursor payment;
        const bool isVoucher =
            !row.Sent && (row.Item == PaymentCoupon || (payment.Read(row.Item) && payment.Record.Company));
        if (!isVoucher) money += row.Amount;
    }
    const int64_t over = int64_t{bill.PaidTotal} - Bill_Payable(bill) - bill.VoucherExcess; // a tip is given away
    // Money is given back first and the slip takes the rest. A voucher of 5000 for 4200 leaves a
    // slip of 800. With 5500 to pay, the same voucher and 1000 in cash, 500 is over, which the
    // cash covers: no slip.
    return money < over ? std::optional(static_cast<int32_t>(over - money)) : std::nullopt;
}

bool Track_TopUpFirstPayment(TrackRecord& bill) {
    // Reckoned from the rows, not from PaidTotal, which isn't brought up to date here either.
    const int32_t missing = bill.RunningTotal - SumOf(bill, IsPayment);
    if (missing <= 0) return true;
    const int first = FindRow(bill, IsPayment);
    if (first < 0) return false;
    Payment_SetAmount(bill.Row[first], bill.Row[first].Amount + static_cast<uint32_t>(missing));
    return true;
}

bool Track_ReduceOverpayment2(TrackRecord& bill) { return ReduceLast(bill, FindRowBack(bill, IsAccount)); }

void Track_RoundBy(TrackRecord& bill, int32_t change, RoundingRecords records) {
    if (change == 0) return;
    TrackRow subtotal{};
    subtotal.Type = RowType::Subtotal;
    subtotal.Quantity = 1;
    subtotal.Amount = RowAmount(bill.RunningTotal);
    subtotal.VatCode = NoVat;
    subtotal.WaiterSlot = bill.CurrentWaiterSlot;
    subtotal.Course = bill.CurrentCourse;
    subtotal.Seat = bill.SeatFilter;
    TrackRow rounding = subtotal;
    // The type carries the sign, the amount is positive: a change of -3 becomes a discount of 3.
    rounding.Type = change < 0 ? RowType::FixedDiscount : RowType::FixedSurcharge;
    rounding.Item = change < 0 ? records.Discount : records.Surcharge;
    rounding.Amount = RowAmount(std::abs(change));
    const TrackRow rows[] = {subtotal, rounding};
    // Behind the last row that is no payment; in a bill without such a row this is 0.
    const int end = FindRowBack(bill, [](const TrackRow& row) { return !IsPayment(row); }) + 1;
    // Taken before the rows go in, because Track_Recompute changes RunningTotal.
    const int32_t wanted = bill.RunningTotal + change;
    if (!InsertRows(bill, end, rows)) return;
    if (bill.PaysByParts) bill.RunningTotal = wanted; // what a share costs doesn't come from its rows
    Track_Recompute(bill);
    Track_BringTo(bill, wanted, records);
}

// Corrects the rounding row by what is missing and reckons again, since each correction can move
// the total once more. It gives up after five tries or without a rounding row, so the total may
// still differ.
void Track_BringTo(TrackRecord& bill, int32_t total, RoundingRecords records) {
    constexpr int mostTries = 5;
    for (int tries = 0; tries < mostTries && bill.RunningTotal != total; ++tries) {
        const int row = FindRounding(bill, records);
        if (row < 0) return;
        const int32_t missing = total - bill.RunningTotal;
        // A discount works the other way: if 2 are missing, it becomes smaller by 2.
        bill.Row[row].Amount += Is(bill.Row[row], RowType::FixedDiscount) ? -missing : missing;
        Track_Recompute(bill);
    }
}

void Track_DropRounding(TrackRecord& bill, RoundingRecords records) {
    const int row = FindRounding(bill, records);
    if (row < 1 || !Is(bill.Row[row - 1], RowType::Subtotal)) return;
    // The later row goes first, so that the place of the subtotal stays right.
    DropRow(bill, row);
    DropRow(bill, row - 1);
    Track_Recompute(bill);
}

// Each card finds PaidTotal raised by those before it, so the result of the last one holds for
// all. With 2000 due and cards of 1500 and 800, the first pays 1500, the second 500 and keeps 300:
// Covered. Without a row to fill it is NotCovered.
CardResult Track_PayWithCards(TrackRecord& bill, const CardCredit& creditOf) {
    CardResult result = CardResult::NotCovered;
    for (TrackRow& row : Rows(bill)) {
        if (!IsOwnCard(bill, row) || row.Amount != 0) continue;
        const auto credit = creditOf(row.Item);
        // Cards that were filled before this one keep their amounts.
        if (!credit) return CardResult::NotConfirmed;
        const int32_t due = std::max(bill.RunningTotal - bill.PaidTotal, 0);
        PayFromCard(bill, row, *credit, due);
        bill.Changed = 1;
        bill.HasCardPayment = 1;
        result = static_cast<int32_t>(row.Amount) < due ? CardResult::NotCovered : CardResult::Covered;
    }
    return result;
}

CardResult Track_RedistributeCardPayments(TrackRecord& bill, const CardCredit& creditOf) {
    const int32_t paid = SumOf(bill, Payment_IsCard);
    // What the cards have to pay: the total without the other payments.
    int32_t due = bill.RunningTotal - (SumOf(bill, IsPayment) - paid);
    if (due < paid) { // for what they lacked more was given: that is change or a tip, as the guest was told
        const int32_t cash = SumOf(bill, [](const TrackRow& row) { return IsPayment(row) && row.Sent && !row.OnHold; });
        // With a total of 3000, 2000 from cards and 1500 in cash, 1500 would be due. The cash is
        // put on top, up to what the cards had paid, so they keep their 2000.
        due = std::min(due + std::max(cash, +bill.VoucherExcess), paid);
    }
    if (due <= 0 && paid) return CardResult::NothingDue;
    if (due <= 0) { // they may be empty by now, or their guest gave a note: then they are on no paper
        if (DropRows(bill, [&](const TrackRow& row) { return IsOwnCard(bill, row); })) Track_Recompute(bill);
        return CardResult::Covered;
    }
    // Filled from the top, so the earlier rows of the same card, which PayFromCard subtracts,
    // already hold their new amounts.
    for (TrackRow& row : Rows(bill)) {
        if (!IsOwnCard(bill, row)) continue;
        const auto credit = creditOf(row.Item);
        if (!credit) return CardResult::NotConfirmed;
        PayFromCard(bill, row, *credit, due);
        due -= row.Amount;
    }
    Track_Recompute(bill); // what the cards pay less now was no tip
    return due == 0 ? CardResult::Covered : CardResult::NotCovered;
}
