#include "sale/pay/PartsOfBill.h"

#include "bill/DrinkCards.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VatRows.h"
#include "core/Money.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"

namespace {

VatRates Rates() {
    VatRates rates{};
    std::copy_n(Setup().VatRates, VatCodes, rates.begin());
    return rates;
}

VatAmounts GrossOf(const TrackHeader& bill) {
    VatAmounts gross{};
    for (int code = 0; code < VatCodes; ++code) gross[code] = bill.VatBase[code] + bill.VatAmount[code];
    return gross;
}

// What bears no VAT is in none of the totals, but has to be paid too.
void CountUntaxed(TrackRecord& bill) {
    int32_t untaxed = bill.RunningTotal;
    for (const int32_t gross : GrossOf(bill)) untaxed -= gross;
    const VatAmounts placed = Track_PlaceUntaxed(bill, untaxed);
    for (int code = 0; code < VatCodes; ++code) bill.VatBase[code] = bill.VatBase[code] + placed[code];
}

} // namespace

void Parts_Begin(TrackRecord& bill) {
    if (bill.PaysByParts) return;
    Promotions_TellLost(bill);
    bill.Customer = bill.AskEmployee = 0; // each part has its own; what he was given stays: the guests share it
    bill.VatOverride = NoVat;
    Track_SettleDrinkCards(bill);
    Bill_AddTruncationRows(bill); // once for all
    Track_StoreVatTotals(bill);
    CountUntaxed(bill);
    bill.PartsTotal = static_cast<uint32_t>(bill.RunningTotal);
    bill.PartsClosed = 1;
    bill.PaysByParts = 1;
}

// The last part takes over what was paid before. If that is more than an equal share, the others share what is still
// due: else the excess would count as a tip.
PaymentSplit Parts_Divide(const TrackRecord& bill, int32_t first) {
    const int32_t coin = Amount_RoundingStep(Setup().TruncationUnit);
    PaymentSplit split(GrossOf(bill), Rates(), coin, Setup().TaxExcluded);
    const int parts = std::max<int>(bill.PartsOpen, 1) - (first ? 1 : 0);
    if (first) split.AddPart(first);
    const int32_t paid = Track_PaidForGood(bill), rest = split.Rest().Total - first, due = rest - paid;
    if (parts > 1 && due > 0 && paid > rest / parts) {
        for (const int32_t share : SplitAmount(due, parts - 1, coin)) split.AddPart(share);
        split.AddPart(paid);
    } else
        split.AddEqualParts(parts);
    split.Balance();
    return split;
}

VatAmounts Parts_RaiseVat(TrackHeader& part, int32_t amount) {
    VatAmounts gross = GrossOf(part);
    Vat_DistributeAmount(gross, amount, Rates());
    const VatAmounts net = Vat_NetAmounts(gross, Rates());
    for (int code = 0; code < VatCodes; ++code) {
        part.VatBase[code] = net[code];
        part.VatAmount[code] = gross[code] - net[code];
    }
    return gross;
}

void Parts_Raise(TrackRecord& part, int32_t amount) {
    const VatAmounts gross = Parts_RaiseVat(part, amount);
    for (TrackRow& row : Rows(part)) {
        const bool isShare = Is(row, RowType::FixedText) && row.VatCode < VatCodes && row.Amount;
        if (isShare) row.Amount = RowAmount(gross[row.VatCode]);
    }
    part.RunningTotal += amount;
}

void Parts_TakeOff(TrackRecord& bill, const TrackHeader& part) {
    Parts_Begin(bill);
    bill.PartCount = part.PartCount;
    bill.PartsOpen = part.PartsOpen;
    PaymentSplit split = Parts_Divide(bill, static_cast<int32_t>(part.PartsTotal));
    split.CloseCurrent();
    std::ranges::copy(split.Rest().Net, bill.VatBase);
    std::ranges::copy(split.Rest().Tax, bill.VatAmount);
    bill.RunningTotal = split.Parts.empty() ? 0 : split.Parts.front().Total;
    bill.PartsClosed = part.PartsClosed + 1;
    const int others = part.PartsOpen - 1;
    const bool isDue = Track_Unpaid(bill) > Track_PaidForGood(bill); // else one has paid for all
    bill.PartsOpen = isDue ? others : std::min(others, 1);
    bill.TaxIdentifier[0] = '\0'; // the receipt was his
}

bool Parts_TakeOffStored(TrackRecord& stored, const TrackHeader& part) {
    const int next = stored.PaysByParts ? stored.PartsClosed : 1;
    if (next != part.PartsClosed || part.PartsOpen == 0) return true;
    Parts_TakeOff(stored, part);
    return Track_Save(stored.Kind, stored.Number, stored);
}
