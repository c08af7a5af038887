#include "bill/TrackTotals.h"

#include "bill/Chronology.h"
#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "bill/TrackPayments.h"
#include "bill/VatTotals.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "data/table/Table.h"

#include <numeric>

namespace {

constexpr int32_t MostTotal = 9999999;

uint32_t Percent(int64_t amount, uint32_t hundredths) { return RowAmount(Amount_Percent(amount, hundredths)); }

// The number of a card is not that of a payment.
bool ReadPayment(CPaymentCursor& payment, const TrackRow& row) {
    return !Payment_IsCard(row) && payment.Read(row.Item);
}

// What games have won pays, but lies in no drawer.
void CountPayment(TrackRecord& bill, TrackRow& row, bool isWon) {
    bill.PaidTotal += row.Amount;
    row.OnHold = isWon;
    if (isWon) bill.ExcludedPayments -= row.Amount;
}

// One walk over the rows. Discounts and modifiers apply to the item or subtotal before them and count where it does.
class RowWalk {
public:
    explicit RowWalk(TrackRecord& bill) : Bill(bill) {}

    void Run() {
        for (TrackRow& row : Rows(Bill)) {
            if (Row_Counts(Bill, row)) Count(row);
        }
    }

    int64_t ChangeGiving = 0; // paid in a way that gives change
    int32_t Rounded = 0;      // of the total
    bool PaysMoney = false;   // in some way, and not with vouchers
    bool ForBill = false;     // rows that apply to the whole bill are there
    bool RowsBehindPayment = false;

private:
    void Count(TrackRow& row) {
        if (Is(row, RowType::Payment)) return Pay(row);
        RowsBehindPayment |= Paid;
        if (Is(row, RowType::Promotion)) return Promote(row);
        if (AddingRows(row) || SubtractingRows(row)) Follow(row);
        if (Is(row, RowType::Covers)) return Cover(row);
        if (Is(row, RowType::FixedText)) Bill.RunningTotal += row.Amount;
        if (Is(row, RowType::Subtotal)) {
            row.Amount = RowAmount(Bill.RunningTotal);
            Begin(row);
        }
        if (LineRows(row)) {
            if (row.CreditMode && Bill.CreditMode != Dispensed::Due) Bill.CreditMode = row.CreditMode;
            Begin(row);
            Quantity = row.Quantity;
            Add(row, row.Amount);
        }
        if (Is(row, RowType::PercentDiscount) || Is(row, RowType::PercentSurcharge)) {
            row.Amount = Percent(Base, row.Quantity);
        }
        // Of one piece, as the key that entered it did.
        if (const auto percentage = Row_ModifierPercentage(row))
            row.Amount = RowAmount(int64_t{Percent(Base / Quantity, *percentage)} * Quantity);
        // Each is a share of the full price. What they leave can't be less than nothing: other dishes would pay for it.
        if (Is(row, RowType::PercentDiscount) || Is(row, RowType::PercentOff))
            row.Amount = std::min<uint32_t>(row.Amount, RowAmount(Left));
        if (Is(row, RowType::Addition)) Base += row.Amount;
        if (Is(row, RowType::Deduction)) Base -= row.Amount;
        if (AddingRows(row)) Change(row, row.Amount);
        if (SubtractingRows(row)) Change(row, -static_cast<int32_t>(row.Amount));
    }

    void Change(const TrackRow& row, int32_t amount) {
        Left += amount;
        Add(row, amount);
    }

    void Begin(const TrackRow& row) {
        Left = Base = row.Amount + Menu_Supplements(Bill, row);
        SecondTotal = row.SecondTotal;
        OnSubtotal = Is(row, RowType::Subtotal);
    }

    // Paper and books go by each row's own mark. A subtotal is not offered with the bill, but what is on it is. What
    // drink cards charge is owed whatever is before it.
    void Follow(TrackRow& row) const {
        if (!Row_IsForCards(row)) row.SecondTotal = SecondTotal || (OnSubtotal && row.SecondTotal);
    }

    void Add(const TrackRow& row, int32_t amount) {
        if (row.SecondTotal)
            Bill.SecondTotal += amount;
        else
            Bill.RunningTotal += amount;
        if (!row.SecondTotal && Row_IsRounding(row)) Rounded += amount;
    }

    void Cover(const TrackRow& row) {
        Bill.Covers += static_cast<uint8_t>(Row_Pieces(row)); // who pays together at a divided table counts once
        Bill.SplitCovers = std::max<uint8_t>(Bill.Covers, 1);
        Add(row, row.Amount);
    }

    void Promote(TrackRow& row) {
        if (row.Item > BillItem::First) {
            ForBill = true;
        } else if (LowersTotal(row.Promo)) {
            Follow(row);
            Add(row, -static_cast<int32_t>(row.Amount));
        } else if (row.Promo == PromoKind::Points) {
            Bill.Points = static_cast<uint16_t>(std::min(Bill.Points + row.Points, UINT16_MAX));
        }
    }

    void Pay(TrackRow& row) {
        Paid = true;
        CPaymentCursor payment;
        const bool known = ReadPayment(payment, row);
        if (Payment_IsCard(row)) Bill.CardIndex = row.Item;
        if (known && Bill.Currency == 0 && row.Extra != 0) Bill.Currency = payment.Record.Currency;
        CountPayment(Bill, row, known && payment.Record.Gift);
        if (known && payment.Record.IsCash) ChangeGiving += row.Amount;
        PaysMoney |= known && payment.GetKind() == PaymentKind::Other && row.Item != PaymentCoupon;
    }

    TrackRecord& Bill;
    int64_t Base = 0; // what percentages are taken of
    int64_t Left = 0; // of the line or subtotal
    int64_t Quantity = 1;
    bool SecondTotal = false;
    bool OnSubtotal = false;
    bool Paid = false;
};

void Reset(TrackRecord& bill) {
    bill.RunningTotal = bill.SecondTotal = bill.PaidTotal = bill.ExcludedPayments = 0;
    bill.Covers = 0;
    bill.CardIndex = 0;
    bill.CreditMode = Dispensed::Never;
    bill.Points = 0;
    bill.Currency = 0;
}

// Of discounts and surcharges on the whole bill the record tells the value, so that it always fits the total.
// Percentages are of what it was before it was rounded: with those on top some totals could never be reached.
void ApplyToBill(TrackRecord& bill, TrackRow& row, int32_t rounded) {
    const auto share = [&](uint32_t percent) {
        if (bill.RunningTotal != 0) row.SecondTotal = 0; // given away with the whole bill, and more was ordered since
        return Percent(bill.RunningTotal - rounded, percent);
    };
    if (row.Item == BillItem::PercentDiscount) row.Amount = std::min(share(row.Quantity), RowAmount(bill.RunningTotal));
    TableCursor<DiscountChargeRecord> discount;
    if ((row.Item == BillItem::RecordDiscount || row.Item == BillItem::RecordSurcharge) &&
        discount.Read(row.Quantity)) {
        const uint32_t value = discount.Record.Value;
        const uint32_t most = discount.Record.IsDiscount ? RowAmount(bill.RunningTotal) : MostAmount;
        row.Amount = std::min(discount.Record.IsAmount ? RowAmount(Part_ShareOf(bill, value)) : share(value), most);
    }
    const int32_t amount = Row_BillSign(row) * static_cast<int32_t>(row.Amount);
    if (row.SecondTotal)
        bill.SecondTotal += amount;
    else
        bill.RunningTotal += amount;
}

// A regular's percentage is of what he had, not of the fee for its delivery, whenever he is named. His points pay that,
// too.
int PlaceOnBill(const TrackRow& row) {
    if (Is(row, RowType::Payment)) return 4;
    if (IsFidelityDiscount(row)) return 3;
    return !Row_IsForBill(row) ? 0 : row.Extra == RowMark::Customer ? 1 : 2;
}

void ApplyBillRows(TrackRecord& bill, int32_t rounded) {
    OrderRows(bill, PlaceOnBill);
    const int32_t total = bill.RunningTotal;
    for (TrackRow& row : Rows(bill)) {
        if (!Row_IsForBill(row) || !Row_IsOfPayer(bill, row)) continue;
        row.Course = bill.CourseCount;
        if (Is(row, RowType::Subtotal))
            row.Amount = RowAmount(total);
        else if (row.Item >= BillItem::Discount && row.Quantity != 0)
            ApplyToBill(bill, row, rounded);
    }
}

void SetTips(TrackRecord& bill, int32_t tips) {
    if (tips == bill.VoucherExcess) return;
    Chrono(bill, {.Code = ChronoCode::Tips,
                  .Value4 = static_cast<uint32_t>(tips),
                  .Value5 = static_cast<uint32_t>(bill.VoucherExcess)});
    bill.VoucherExcess = tips;
}

// What is sold after a tip was keyed takes the money that was to be the tip: the drawer has it only once.
void LowerTips(TrackRecord& bill) {
    SetTips(bill, std::min(+bill.VoucherExcess, std::max(bill.PaidTotal - Bill_Payable(bill), 0)));
}

// It costs its share, not what the rows come to.
void SumPartPayments(TrackRecord& bill) {
    bool givesChange = false;
    bill.PaidTotal = bill.ExcludedPayments = 0;
    for (TrackRow& row : Rows(bill)) {
        CPaymentCursor payment;
        if (!Is(row, RowType::Payment)) continue;
        const bool known = ReadPayment(payment, row);
        CountPayment(bill, row, known && payment.Record.Gift);
        givesChange |= known && payment.Record.IsCash;
    }
    Track_UpdateVoucherExcess(bill);
    LowerTips(bill);
    Track_SetChange(bill, givesChange);
}

} // namespace

int32_t Part_ShareOf(const TrackHeader& bill, int32_t amount) {
    if (!IsSplitPart(bill)) return amount;
    const int part = std::min<int>(PartOf(bill.Number), bill.SplitParts);
    return SplitAmount(amount, bill.SplitParts)[part - 1];
}

int32_t Bill_Payable(const TrackRecord& bill) {
    const uint8_t unit = bill.PaysByParts ? 0 : Setup().TruncationUnit; // the parts are round
    return bill.RunningTotal - Amount_RoundingRemainder(bill.RunningTotal, unit);
}

bool Row_IsOfPayer(const TrackRecord& bill, const TrackRow& row) {
    const bool seatBill = bill.SeatFilter && bill.SplitCounter;
    return !seatBill || row.Seat == bill.SeatFilter;
}

bool Row_Counts(const TrackRecord& bill, const TrackRow& row) { return row.Quantity != 0 && Row_IsOfPayer(bill, row); }

bool Row_IsRounding(const TrackRow& row) {
    const bool isOwn = row.Item == Truncation || row.Item == RoundingDiscount || row.Item == RoundingSurcharge;
    return isOwn && (Is(row, RowType::FixedDiscount) || Is(row, RowType::FixedSurcharge));
}

int Row_BillSign(const TrackRow& row) {
    TableCursor<DiscountChargeRecord> discount;
    const bool byRecord = row.Item == BillItem::RecordDiscount || row.Item == BillItem::RecordSurcharge;
    if (byRecord && discount.Read(row.Quantity)) return discount.Record.IsDiscount ? -1 : 1;
    return row.Item == BillItem::RecordSurcharge ? 1 : -1;
}

int32_t Row_Service(const TrackRow& row) {
    const bool isForBill = Is(row, RowType::Promotion) && row.Item > BillItem::First;
    return isForBill && Row_BillSign(row) > 0 ? static_cast<int32_t>(row.Amount) : 0;
}

int32_t Track_Unpaid(const TrackHeader& bill) {
    if (!bill.PaysByParts) return bill.RunningTotal;
    return std::accumulate(std::begin(bill.VatBase), std::end(bill.VatBase), 0) +
           std::accumulate(std::begin(bill.VatAmount), std::end(bill.VatAmount), 0);
}

void Track_NameGiver(TrackRecord& bill) {
    if (bill.ServiceMode != BillOffer::Whole) return;
    for (TrackRow& row : Rows(bill))
        if (row.SecondTotal) row.WaiterSlot = Row_BookedSlot(bill, row);
    bill.ServiceMode = BillOffer::Rows;
}

bool Row_IsGift(const TrackRecord& bill, const TrackRow& row) {
    return row.SecondTotal && bill.ServiceMode != BillOffer::Self;
}

void Track_TakeOverGift(TrackRecord& bill, TrackRow& line) {
    const bool isWhole = bill.ServiceMode == BillOffer::Whole;
    Track_NameGiver(bill);
    line.WaiterSlot = bill.CurrentWaiterSlot;
    if (isWhole) Track_SetServiceMode(bill);
}

bool Track_HasOneGiver(const TrackRecord& bill) {
    return bill.ServiceMode == BillOffer::Whole && bill.SecondTotalSlot < WaiterRoom;
}

uint8_t Row_BookedSlot(const TrackRecord& bill, const TrackRow& row) {
    return Track_HasOneGiver(bill) ? bill.SecondTotalSlot : row.WaiterSlot;
}

void Track_Recompute(TrackRecord& bill) {
    if (bill.PaysByParts) return SumPartPayments(bill);
    Reset(bill);
    RowWalk walk(bill);
    walk.Run();
    if (walk.ForBill) ApplyBillRows(bill, walk.Rounded);

    bill.AddedVat = Setup().TaxExcluded ? Track_ComputeVatTotals(bill).Added : 0;
    bill.RunningTotal += bill.AddedVat;
    // A surcharge on its subtotal is paid, and the books take an offered bill for one without a total.
    if (bill.RunningTotal != 0) Track_NameGiver(bill);

    // What was paid before all of it was offered goes back, also what a card has paid.
    const bool isPaidBack = bill.ServiceMode == BillOffer::Whole && walk.PaysMoney;
    if (walk.RowsBehindPayment && bill.SeatFilter == 0) Track_MovePaymentsLast(bill);
    Track_UpdateVoucherExcess(bill);
    LowerTips(bill);
    Track_SetChange(bill, walk.ChangeGiving != 0 || isPaidBack);
    EndRows(bill, bill.RowCount);
}

void Track_SetChange(TrackRecord& bill, bool hasCash) {
    const int64_t over = int64_t{bill.PaidTotal} - Bill_Payable(bill) - Track_SlipChange(bill).value_or(0);
    const bool isGiven = over > (hasCash ? 0 : +bill.VoucherExcess); // else a card has paid no more than the tip
    bill.Change = isGiven ? static_cast<int32_t>(over) : 0;
}

bool Bill_CostsMoreLater(const TrackRecord& bill) {
    const bool isUsed = AnyRow(bill, [](const TrackRow& row) {
        return Is(row, RowType::Item) && row.OfferReason == 0 && row.Timed && row.TimerRuns;
    });
    return isUsed || Track_FindOpenItemSurcharge(bill) >= 0;
}

void Track_UpdateVoucherExcess(TrackRecord& bill) {
    const TrackRow* last = nullptr;
    bool lastGivesChange = false, onlyCards = true;
    int64_t paid = 0;
    for (const TrackRow& row : Rows(bill)) {
        CPaymentCursor payment;
        if (!Is(row, RowType::Payment) || !Row_IsOfPayer(bill, row)) continue;
        paid += row.Amount;
        const bool isKnown = ReadPayment(payment, row);
        onlyCards &= isKnown && payment.GetKind() == PaymentKind::Other && row.Item != PaymentCoupon;
        if (!isKnown) continue;
        const PaymentKind kind = payment.GetKind();
        const bool settlesTheRest = kind == PaymentKind::Cash || kind == PaymentKind::Other;
        if (!settlesTheRest || (last && row.Sequence <= last->Sequence)) continue;
        last = &row;
        lastGivesChange = kind == PaymentKind::Cash;
    }
    if (!last || last->Sequence == 0 || lastGivesChange) return;
    if (last->Saved) return; // what a deposit leaves is its guest's: only what was a tip when he paid still is one

    const bool givesSlip = last->Item == PaymentCoupon && Setup().BonusTicket; // for what is left of the old one
    const int64_t due = Bill_Payable(bill) - (paid - last->Amount);
    const bool isCardsTip = onlyCards && bill.RunningTotal > 0; // no money lies there to be given back
    const bool isTooMuch = due < last->Amount && (due > 0 || isCardsTip) && !Bill_CostsMoreLater(bill);
    SetTips(bill, !givesSlip && isTooMuch ? static_cast<int32_t>(last->Amount - due) : 0);
}

void Track_SumRunningTotal(TrackRecord& bill) {
    Track_Recompute(bill);
    const auto isPaidFor = [](const TrackRow& row) {
        return (LineRows + RowTypes{RowType::Covers})(row) && !row.SecondTotal;
    };
    if (AnyRow(bill, isPaidFor)) Track_NameGiver(bill);
}

uint8_t Track_GiverOfAll(const TrackRecord& bill) {
    uint8_t giver = WaiterRoom;
    for (const TrackRow& row : Rows(bill)) {
        if (!LineRows(row) || !row.SecondTotal) continue;
        if (giver != WaiterRoom && giver != row.WaiterSlot) return WaiterRoom;
        giver = row.WaiterSlot;
    }
    return giver;
}

void Track_SetServiceMode(TrackRecord& bill) {
    bool some = false, all = true;
    for (const TrackRow& row : Rows(bill)) {
        if (!(LineRows + RowTypes{RowType::Covers})(row)) continue;
        some |= row.SecondTotal;
        all &= row.SecondTotal;
    }
    const bool isWhole = all && bill.RunningTotal == 0;
    if (isWhole && bill.ServiceMode != BillOffer::Whole) bill.SecondTotalSlot = Track_GiverOfAll(bill);
    bill.ServiceMode = isWhole ? BillOffer::Whole : some ? BillOffer::Rows : BillOffer::None;
}

void Track_MoveCoversToSecondTotal(TrackRecord& bill) {
    if (bill.Covers == 0 || bill.ServiceMode != BillOffer::Rows) return;
    const int covers = FindRowBack(bill, RowTypes{RowType::Covers});
    const auto isPaidFor = [](const TrackRow& row) {
        return Is(row, RowType::Covers) ? row.Amount != 0 : LineRows(row) && !row.SecondTotal;
    };
    if (covers < 0 || bill.RunningTotal != 0 || AnyRow(bill, isPaidFor)) return;
    bill.SecondTotalSlot = Track_GiverOfAll(bill); // who closes the bill may be another
    bill.Row[covers].SecondTotal = 1;
    if (const int gift = FindRow(bill, LineRows); gift >= 0) bill.Row[covers].WaiterSlot = bill.Row[gift].WaiterSlot;
    bill.ServiceMode = BillOffer::Whole;
}

bool Track_CheckAmounts(TrackRecord& bill) {
    constexpr RowTypes unpriced{RowType::Payment, RowType::Info,      RowType::Instruction, RowType::Document,
                                RowType::Course,  RowType::OpenCombo, RowType::FixedText};
    // Below 0: what a discount was given on has been given away since. No book can hold such a total.
    if (bill.RunningTotal < 0 || bill.RunningTotal > MostTotal) return false;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        if (unpriced(row)) continue;
        if (row.Amount > MostTotal) return false;
        if (Is(row, RowType::Item) && row.Timed && row.TimerRuns && !row.SecondTotal) {
            Track_Mark(bill, i, true);
            return false;
        }
    }
    return true;
}
