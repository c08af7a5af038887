/*
 * Works out how a bill was paid and books that in the statistics. Settlement_Of sums the payment
 * rows by tender and takes the change out; BookTenders and BookSettlement then add these totals to
 * a batch that their caller commits. BookSettlement goes through taxes, payments and documents in
 * turn, and what the document step finds not paid at once goes to the unpaid bills and the
 * customer's account. Amounts are integers, and shares are reckoned in hundredths of a percent.
 */
#include "reports/booking/Settlement.h"

#include "bill/VatRows.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/PaymentChange.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatFile.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr uint16_t DifferenceRecord = 6; // of the discounts and surcharges

// A part of the total: paid with what gives change, or otherwise and perhaps later.
struct Share {
    int32_t Other, Paid;
};

// Example: 4700 are due, 2000 came without change and 5000 with it. Then 2700 are left to pay, the
// change is 2300, and PaidWithChange shrinks from 5000 to 2700. When no more came in than was due,
// nothing is altered.
void TakeChange(SettlementTotals& totals, const TrackRecord& bill, int32_t withoutChange) {
    const int32_t due = bill.RunningTotal - withoutChange, tips = bill.VoucherExcess;
    if (due >= totals.PaidWithChange) return;
    totals.Change = totals.PaidWithChange - due;
    if (totals.Change >= tips) totals.Change -= tips;
    if (totals.SlipChange) totals.Change = Change_Given(bill); // beside the slip
    // Below 0 when the other payments alone exceed the total; then no part of the bill was paid
    // this way.
    totals.PaidWithChange = std::max(due, 0);
}

// The total falls on its VAT codes; what they leave bears none. A guest's part has that at a rate of 0.
std::array<Share, VatCount + 1> SharesOf(const SettlementTotals& totals, int32_t total) {
    std::array<Share, VatCount + 1> shares{};
    // Also keeps the division below from a divisor of 0.
    if (total == 0) return shares;
    // In 64 bits, as the product leaves 32 bits from 214749 on. For 2700 of 4700 it gives 5745,
    // that is 57.45 percent.
    const int64_t paid = Amount_DivRound(int64_t{totals.PaidWithChange} * 10000, total);
    const auto share = [&](int32_t gross) {
        const auto part = static_cast<int32_t>(Amount_Percent(gross, paid));
        // The other part is a difference and isn't rounded by itself, so both together always give
        // the gross amount.
        return Share{gross - part, part};
    };
    int32_t rest = total;
    for (int code = 0; code < VatCount; code++) {
        // Codes without a rate keep an empty share; their amount stays in the rest and falls on
        // Untaxed.
        if (Setup().VatRates[code] == 0) continue;
        shares[code] = share(totals.Gross[code]);
        rest -= totals.Gross[code];
    }
    shares[Untaxed] = share(rest);
    return shares;
}

void BookTaxes(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals, int32_t total) {
    // The total less the gross amounts of all codes: what no VAT code has claimed.
    const int32_t untaxed = std::accumulate(totals.Gross.begin(), totals.Gross.end(), total, std::minus<>());
    // The totals of a share have it already.
    const VatAmounts placed = bill.PaysByParts ? VatAmounts{} : Track_PlaceUntaxed(bill, untaxed);
    for (uint16_t code = 0; code < VatCount; code++) {
        const int64_t offered = totals.Offered[code], rate = Setup().VatRates[code];
        // Only codes at a rate of 0 take a part of the untaxed amount; on the others it would look
        // taxed.
        const int32_t atNoRate = rate == 0 ? placed[code] : 0;
        batch.Add(StatOf(StatKind::Tax, code + 1), totals.Gross[code] + atNoRate, bill.VatAmount[code]);
        // When tax is excluded it comes on top: 1000 at a rate of 2000 bears 200. Otherwise it is
        // contained in the offered amount and is what remains after the net is taken off.
        const int64_t vat =
            Setup().TaxExcluded ? Amount_Percent(offered, rate) : offered - Amount_WithoutVat(offered, rate);
        batch.Add(StatOf(StatKind::TaxOffered, code + 1), totals.Offered[code], static_cast<int32_t>(vat));
    }
}

void BookPayments(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals) {
    CPaymentCursor payment;
    for (const auto& [number, sum] : totals.Tenders) {
        batch.Add(StatOf(StatKind::Payment, number), sum.Quantity, sum.Amount);
        if (payment.Read(number) && payment.Record.Gift)
            batch.Add(StatOf(StatKind::Gift, number), sum.Quantity, sum.Amount);
    }
    const int32_t unpaid = bill.RunningTotal - bill.PaidTotal;
    // What is still open counts as paid on account, with a quantity of 0 because no payment row
    // stands for it.
    if (unpaid > 0) batch.Add(StatOf(StatKind::Payment, PaymentAccount), 0, unpaid);
    // The last payment entry holds the change: its amount is the change, its quantity what was
    // given as a slip.
    batch.Add(StatOf(StatKind::Payment, Stat_Entries(StatKind::Payment)), totals.SlipChange, totals.Change);
}

// Gives what was not paid at once.
int32_t BookDocument(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals, int32_t total) {
    // Untaxed items may go on a document type of their own; without one set up they share the
    // bill's.
    const uint16_t untaxedType = Setup().UntaxedItemsDocument ? Setup().UntaxedItemsDocument : bill.DocumentType;
    const auto shares = SharesOf(totals, total);
    for (int code = 0; code <= Untaxed; code++) {
        const uint16_t type = code == Untaxed ? untaxedType : bill.DocumentType;
        batch.Add(StatOf(StatKind::Document, type, static_cast<uint8_t>(code)), shares[code].Other, shares[code].Paid);
    }
    // Both parts are tested, as they could cancel each other out in a sum.
    if (shares[Untaxed].Other != 0 || shares[Untaxed].Paid != 0) batch.AddNumber(untaxedType, bill.CloseStamp);
    batch.AddNumber(bill.DocumentType, bill.CloseStamp);
    return std::accumulate(shares.begin(), shares.end(), 0, [](int32_t sum, Share s) { return sum + s.Other; });
}

} // namespace

// Card payments are gathered under one number and count 1 each. For foreign cash the quantity
// carries the foreign amount, so the drawer's foreign money can be summed beside its value.
Tender TenderOf(const TrackRow& row) {
    const auto amount = static_cast<int32_t>(row.Amount);
    if (Payment_IsCard(row)) return {PaymentCard, {1, amount}};
    const bool isForeign = row.Sent && row.ForeignAmount != 0;
    return {row.Item, {isForeign ? row.ForeignAmount : row.Quantity, amount}};
}

uint16_t Track_CreditedWaiter(const TrackRecord& bill) {
    return Setup().ReportToOwner >= 2 ? bill.Waiter : bill.CurrentOperator;
}

// Fills everything but Offered, which stays at 0 here. Rows with the same payment add up in one
// tender, and the tenders keep the full amount handed over, change included.
SettlementTotals Settlement_Of(const TrackRecord& bill) {
    SettlementTotals totals;
    for (int code = 0; code < VatCount; code++) totals.Gross[code] = bill.VatBase[code] + bill.VatAmount[code];
    totals.SlipChange = bill.SlipChange;
    int32_t withoutChange = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment)) continue;
        const auto [payment, sum] = TenderOf(row);
        StatSum& tender = totals.Tenders[payment];
        tender.Quantity += sum.Quantity;
        tender.Amount += sum.Amount;
        const bool givesChange = row.Commission; // what the bit means in payments, as "Sent" means cash
        (givesChange ? totals.PaidWithChange : withoutChange) += sum.Amount;
        if (row.Sent) totals.Cash += sum.Amount;
    }
    TakeChange(totals, bill, withoutChange);
    // Must follow TakeChange, which sets the change. Of 5000 in cash with 2300 given back, 2700
    // stay in the drawer.
    totals.Cash -= totals.Change;
    return totals;
}

void BookTenders(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals) {
    if (bill.RunningTotal != 0) batch.Add(StatOf(StatKind::Terminal, bill.EntryTerminal), 1, bill.RunningTotal);
    const uint16_t waiter = Track_CreditedWaiter(bill);
    const auto place = [&](uint16_t payment) { return StatPlace{StatKind::WaiterPayment, waiter, payment}; };
    for (const auto& [payment, sum] : totals.Tenders) batch.Add(place(payment), sum.Quantity, sum.Amount);
    // Stands one behind the last payment entry, so it can't mix with a real payment of the waiter.
    if (totals.Change != 0) batch.Add(place(Stat_Entries(StatKind::WaiterPayment) + 1), 1, totals.Change);
}

void BookSettlement(StatBatch& batch, const TrackRecord& bill, const SettlementTotals& totals,
                    const BillStatistics& how) {
    // A bill that is merely offered as a whole counts with a total of 0. Its shares are then empty
    // too, nothing is unpaid, and the function ends before the customer's account.
    const bool isOffered = !how.Settled && bill.ServiceMode == BillOffer::Whole;
    const int32_t total = isOffered ? 0 : bill.RunningTotal;
    BookTaxes(batch, bill, totals, total);
    if (how.Difference != 0) batch.Add(StatOf(StatKind::Discount, DifferenceRecord), 1, how.Difference);
    const bool isPaidBack = totals.Change != 0 || totals.SlipChange != 0; // a deposit, when all was given away
    if (total != 0 || bill.VoucherExcess != 0 || isPaidBack) BookPayments(batch, bill, totals);

    const int32_t unpaid = BookDocument(batch, bill, totals, total);
    const bool hasTrack = IsTableBill(bill) || bill.State == BillState::Reopened;
    const int bills = how.CountsItems ? 1 : 0; // guests who share a table are no further one
    batch.Add(StatOf(StatKind::ClosedBills, hasTrack ? bill.Kind + 1 : ClosedAtCounter), bills, total);
    if (unpaid == 0) return;
    batch.Add(StatOf(StatKind::ClosedBills, ClosedUnpaid), 1, unpaid);
    // Quantity 0: the bill itself has just been counted among the unpaid ones.
    batch.Add(StatOf(StatKind::CustomerAccount, bill.Customer), 0, unpaid);
}

uint16_t CounterSales_OfTheDay() {
    const StatFile closed(CSetupList::Of(false).Folder, StatKind::ClosedBills);
    const StatRow row = closed.Row(ClosedAtCounter, 0);
    // No record yet means no sales. A count below 0 is raised to 0, since it would wrap to a large
    // number in 16 bits.
    return static_cast<uint16_t>(row.Records.empty() ? 0 : std::max(row.Quantity(), 0));
}
