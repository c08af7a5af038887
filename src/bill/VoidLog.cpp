/*
 * Keeps in the bill itself what was taken off it: a log of voided rows with room for VoidRoom
 * entries, and a running quantity and amount for each waiter slot. Track_LogVoids writes both. The
 * functions that tell of cheaper lines, charges, discounts and payments compare a row or bill
 * before and after a change and add the difference through Track_CountVoided. Voided pieces are
 * RoundQuantity less Quantity, so both must be set on the rows before they are logged.
 */
#include "bill/VoidLog.h"

#include "bill/Chronology.h"
#include "bill/ItemPrices.h"
#include "bill/OrderRounds.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"

namespace {

// The part of an amount that goes with the voided pieces. Nothing is left of it when all of them go.
class VoidedShare {
public:
    // One of one, so the whole amount counts as voided until a head row sets another share.
    VoidedShare() = default;
    // The lower bound of 1 keeps the divisor in Of from being 0 for a row without a RoundQuantity.
    explicit VoidedShare(const TrackRow& item)
        : Before(std::max<int32_t>(item.RoundQuantity, 1)), Pieces(item.RoundQuantity - item.Quantity) {}

    // Multiplied in 64 bits, as a large amount times the pieces may not fit in 32. With
    // RoundQuantity 3 and Quantity 1, two pieces go, and 900 gives 900 * 2 / 3 = 600.
    int32_t Of(uint32_t amount) const { return Amount_DivRound(int64_t{amount} * Pieces, Before); }
    uint16_t Quantity() const { return static_cast<uint16_t>(Pieces); }

private:
    int32_t Before = 1, Pieces = 1;
};

// Quantity and amount stay 0 for rows that neither add nor subtract; Track_LogVoids fills them in
// for heads. A subtracting row gets a negative amount, so that the log entries of a line add up to
// what it was worth.
VoidEntry EntryFor(const TrackRow& row, const VoidedShare& share) {
    VoidEntry entry{.Type = row.Type, .Quantity = 0, .Item = row.Item, .Amount = 0, .VatCode = row.VatCode};
    if ((AddingRows + SubtractingRows)(row)) {
        entry.Quantity = CondimentRows(row) ? +row.RoundQuantity : 1;
        entry.Amount = SubtractingRows(row) ? -share.Of(row.Amount) : share.Of(row.Amount);
    }
    return entry;
}

// Not what the till rounds by itself, nor a slip that the guest gives for it.
bool IsOfWaiter(const TrackRow& row) {
    // The coupon counts as a slip only while the BonusTicket setting is on; otherwise it is a
    // discount like others.
    const bool isRounding = row.Item == Truncation || row.Item == RoundingDiscount;
    const bool isSlip = Is(row, RowType::FixedDiscount) && row.Item == PaymentCoupon && Setup().BonusTicket;
    return DiscountRows(row) && !isRounding && !isSlip;
}

// Discounts that a guest got on lines of his pre-bill after he had read it. It is asked for each row in turn.
class LateDiscounts {
public:
    // It has a memory: an attached row is judged by the last row before it that was not attached.
    // So the rows must come in bill order from the first one, with a new object for each pass. A
    // head that is no line, such as a subtotal, counts as read.
    bool operator()(const TrackRow& row) {
        if (!AttachedRows(row)) IsOnRead = !LineRows(row) || row.OnPreBill;
        return IsOnRead && IsOfWaiter(row) && !row.OnPreBill && !row.SecondTotal;
    }

private:
    bool IsOnRead = false;
};

// On a subtotal, or for service. What late discounts take off it is told with them.
int32_t ChargedBesideLines(TrackRecord bill) {
    // The bill is a copy, so rows can be dropped here. Without this step the service that a late
    // discount saves would count twice, as Track_TellLateDiscounts adds it by Track_WithService.
    if (bill.Provisional && bill.MarksDiscounts && DropRows(bill, LateDiscounts())) Track_Recompute(bill);
    int32_t sum = 0;
    bool isOnSubtotal = false;
    for (const TrackRow& row : Rows(bill)) {
        // Attached rows keep the answer of their head, so a surcharge below an item line is left
        // out of the sum.
        if (!AttachedRows(row)) isOnSubtotal = Is(row, RowType::Subtotal);
        if (isOnSubtotal && SurchargeRows(row)) sum += row.Amount;
        sum += Row_Service(row);
    }
    return sum;
}

} // namespace

void Track_CountVoided(TrackRecord& bill, int slot, uint16_t quantity, int32_t amount) {
    using Limits = std::numeric_limits<int32_t>;
    const int64_t before = bill.VoidAmounts[slot]; // another till may have sent any
    bill.VoidQuantities[slot] = bill.VoidQuantities[slot] + quantity;
    // A sum beyond the range stays at the limit instead of wrapping: 2147483647 and 100 more
    // remain 2147483647.
    bill.VoidAmounts[slot] = static_cast<int32_t>(std::clamp<int64_t>(before + amount, Limits::min(), Limits::max()));
}

void Track_CountVoided(TrackRecord& bill, uint16_t quantity, int32_t amount) {
    // The current place may be that of the table's owner. An eighth waiter shares the last one: nothing is forgotten.
    if (bill.CurrentOperator == 0) return;
    const auto slot = Track_SlotFor(bill, bill.CurrentOperator);
    Track_CountVoided(bill, slot.value_or(WaiterRoom - 1), quantity, amount);
}

// Each percentage is taken of the amount passed in, not of the growing sum: two charges of 10
// percent on 1000 give 1200, not 1210. Charges of a fixed amount don't shrink with the bill and
// are skipped.
int32_t Track_WithService(const TrackRecord& bill, int32_t amount) {
    int32_t sum = amount;
    for (const TrackRow& row : Rows(bill)) {
        CDiscountCursor charge;
        const bool isPaid = Is(row, RowType::Promotion) && row.Item == BillItem::RecordSurcharge && !row.SecondTotal;
        // In such a row Quantity is the number of the discount record to read, not a count of
        // pieces.
        if (!isPaid || !charge.Read(row.Quantity) || charge.Record.IsAmount || charge.Record.IsDiscount) continue;
        sum += static_cast<int32_t>(Amount_Percent(amount, charge.Record.Value));
    }
    return sum;
}

void Track_TellLowerCharge(TrackRecord& bill, const TrackRow& before, const TrackRow& now) {
    // If the row is no surcharge any more, nothing is left and its whole former amount counts. One
    // lowered from 500 to 200 counts 300, plus service.
    const uint32_t left = SurchargeRows(now) ? +now.Amount : 0;
    if (SurchargeRows(before) && before.Amount > left)
        Track_CountVoided(bill, 1, Track_WithService(bill, static_cast<int32_t>(before.Amount - left)));
    // A discount works the other way round: it takes money off when it grows, and matters only if
    // the guest had read the smaller one. From 100 to 250 it counts 150.
    const bool wasRead = bill.Provisional && before.OnPreBill && DiscountRows(before) && DiscountRows(now);
    if (wasRead && now.Amount > before.Amount)
        Track_CountVoided(bill, 1, Track_WithService(bill, static_cast<int32_t>(now.Amount - before.Amount)));
}

void Track_TellLateDiscounts(TrackRecord& bill) {
    if (!bill.Provisional || bill.PaysByParts) return;
    LateDiscounts isLate;
    for (TrackRow& row : Rows(bill)) {
        if (!isLate(row)) continue;
        // The mark also makes LateDiscounts pass over this row next time, so each discount is told
        // once.
        row.OnPreBill = 1; // he may ask again
        // On the first pass nothing shows which discounts came after the pre-bill, so rows are
        // only marked. Later passes count what has no mark.
        if (!bill.MarksDiscounts) continue;
        const int32_t saved = Track_WithService(bill, static_cast<int32_t>(row.Amount));
        // Counted for the waiter of the discount's row, who need not be the one working on the
        // bill now. The limit keeps the slot inside the array.
        Track_CountVoided(bill, std::min<int>(row.WaiterSlot, WaiterRoom - 1), 1, saved);
    }
    bill.MarksDiscounts = 1;
}

void Track_TellLowerCharges(TrackRecord& bill, const TrackRecord& before) {
    // Positive only if the charges went down: 300 before and 240 now counts 60, with no pieces.
    const int32_t less = ChargedBesideLines(before) - ChargedBesideLines(bill);
    if (less > 0) Track_CountVoided(bill, 0, less);
}

void Track_LogFewerCovers(TrackRecord& bill, const TrackRow& before, const TrackRow& now) {
    if (now.Amount >= before.Amount) return;
    // A cheaper charge may be for more guests.
    const auto fewer = static_cast<uint16_t>(std::max(before.Quantity - now.Quantity, 0));
    // Four covers for 800 that become three for 600 give one fewer and 200 saved. The sums are the
    // fallback when the guest doesn't know the line or Track_LogCheaperLine returns false.
    const auto saved = static_cast<int32_t>(before.Amount - now.Amount);
    if (!Row_GuestKnows(bill, before) || !Track_LogCheaperLine(bill, before, saved, fewer))
        Track_CountVoided(bill, fewer, saved);
}

void Track_TellCheapPieces(TrackRecord& bill, std::span<const TrackRow> rows, int pieces, uint8_t priceList) {
    // The span must hold at least one row, the line itself first.
    const TrackRow& line = rows[0];
    CPluCursor item;
    const bool isMeasured = line.Weighed || line.OnScale || line.Timed;
    const bool isOther = line.OfferReason || line.SecondTotal || line.UsedByGroup || isMeasured;
    if (Row_IsPart(line) || isOther || !Is(line, RowType::Item) || !item.Read(line.Item) || item.Record.OpenPrice)
        return;
    if (item.Record.Type == PluType::DrinkCard) return;        // settled when the bill is paid
    if (std::ranges::any_of(rows, Row_NamesPriceList)) return; // as what is taken away
    // What one piece costs on this line. Two for 600 make 300; if the list says 350, three pieces
    // save 150. A line dearer than the list gives a negative figure and counts nothing.
    const uint32_t price = line.Amount / std::max<uint32_t>(line.Quantity, 1);
    const int64_t saved = (int64_t{item.Record.Prices[priceList]} - price) * pieces;
    if (saved > 0) Track_CountVoided(bill, 1, static_cast<int32_t>(RowAmount(saved)));
}

void Track_TellMoneyBack(TrackRecord& bill, const TrackRow& payment, uint32_t left) {
    // The comparison comes first because the amounts are unsigned. Of a saved payment of 5000 with
    // 2000 left, 3000 count.
    if (Payment_IsMoney(payment) && payment.Saved && payment.Amount > left)
        Track_CountVoided(bill, 1, static_cast<int32_t>(payment.Amount - left));
}

bool Track_HasTakenBack(const TrackRecord& bill) {
    const auto isSome = [](int32_t amount) { return amount != 0; };
    // Amounts are looked at, not quantities, since a lowered charge is counted with 0 pieces.
    return bill.EventCount || bill.VoidCount || std::ranges::any_of(bill.VoidAmounts, isSome);
}

void Track_ForgetTakenBack(TrackRecord& bill) {
    Track_ClearOrderEvents(bill);
    bill.RoundHeader = 0; // or what comes next would be nobody's
    bill.VoidCount = 0;
    // The sums must go with the log: a single amount left over would still make Track_HasTakenBack
    // true.
    std::ranges::fill(bill.Voids, VoidEntry{});
    std::ranges::fill(bill.VoidQuantities, 0);
    std::ranges::fill(bill.VoidAmounts, 0);
}

bool Track_LogVoids(TrackRecord& bill, std::span<const int> rows) {
    constexpr RowTypes heads = LineRows + RowTypes{RowType::Subtotal, RowType::Covers};
    // Checked before the first write, so a log without enough room stays as it was.
    if (bill.VoidCount + rows.size() > VoidRoom) return false;

    VoidedShare share;
    for (int index : rows) {
        const TrackRow& row = bill.Row[index];
        // Attached rows that follow take the share of this head, so each head must come before its
        // own rows in the list. If one of three pieces stays, a surcharge of 90 below it is logged
        // with 60.
        if (heads(row)) share = VoidedShare(row);
        VoidEntry entry = EntryFor(row, share);
        if (heads(row)) {
            entry.Quantity = share.Quantity();
            entry.Amount = share.Of(row.Amount);
            Chrono(bill, {.Code = ChronoCode::Voided,
                          .Value1 = static_cast<uint16_t>(row.Type),
                          .Value2 = entry.Item,
                          .Value3 = entry.Quantity,
                          .Value4 = static_cast<uint32_t>(entry.Amount)});
        }
        VoidEntry& logged = bill.Voids[bill.VoidCount++] = entry;
        const bool isWeight = Is(row, RowType::ItemSurcharge) && row.Weighed; // which is no money
        // Only the logged copy gets the weight; entry keeps the money, which the sums below need.
        if (isWeight) logged.Amount = HasSumInExtra(row) ? share.Of(row.Measure) : +row.Measure;
        const bool isSold = !SubtractingRows(row) && !Is(row, RowType::Subtotal); // a discount hides nothing
        if (isSold && !Row_IsForCards(row)) Track_CountVoided(bill, entry.Quantity, entry.Amount);
    }
    return true;
}

// Rows, events and the rest of the bill stay untouched, so the copy may have been changed freely.
void Track_TakeVoidLog(TrackRecord& bill, const TrackRecord& from) {
    std::ranges::copy(from.Voids, bill.Voids);
    std::ranges::copy(from.VoidQuantities, bill.VoidQuantities);
    std::ranges::copy(from.VoidAmounts, bill.VoidAmounts);
    bill.VoidCount = from.VoidCount;
}

bool Track_LogQuantityReduction(TrackRecord& bill, uint16_t quantity, const std::function<bool(int row)>& counts) {
    constexpr RowTypes priced = LineRows + AddingRows + SubtractingRows;
    // The quantities are lowered on a copy only. The bill gets the log but keeps its rows, so the
    // caller still has to reduce them.
    TrackRecord reduced = bill;
    std::vector<int> rows;
    bool follows = false;
    for (int i = 0; i < reduced.RowCount; ++i) {
        TrackRow& row = reduced.Row[i];
        if (!AttachedRows(row)) {
            // No line goes below its Row_PiecesOfRound. With quantity 1, a line of 5 and 2 such
            // pieces, 2 are left and 3 are voided.
            const uint16_t left = std::max(quantity, Row_PiecesOfRound(bill, i));
            follows = row.Marked && LineRows(row) && row.Quantity > left && (!counts || counts(i));
            if (follows) {
                row.RoundQuantity = row.Quantity;
                row.Quantity = left;
            }
        }
        // Attached rows go along with a line that was reduced, in bill order, as Track_LogVoids
        // needs it.
        if (follows && priced(row)) rows.push_back(i);
    }
    if (!Track_LogVoids(reduced, rows)) {
        Track_ClearMarks(bill);
        return false;
    }
    Track_TakeVoidLog(bill, reduced);
    return true;
}
