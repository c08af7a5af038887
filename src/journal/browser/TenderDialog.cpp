/*
 * Lets the user correct one payment of a closed bill: first the payment line, then the payment
 * that it should have been. The result is nothing when there is no payment, a choice is left, the
 * same payment is picked or the new one is refused.
 */
#include "journal/browser/TenderDialog.h"

#include "data/records/Customers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "gui/lists/PickList.h"
#include "sale/pick/PaymentPick.h"
#include "sale/screen/SaleMessages.h"

namespace {

// The rows stand in the order of change.Lines, so the picked position is an index into them.
std::optional<int> PickPaymentLine(const PaymentChange& change) {
    if (change.Lines.size() == 1) return 0;
    std::vector<Stringx> rows;
    for (const PaymentChangeLine& line : change.Lines) {
        CPaymentCursor payment;
        payment.Read(line.OldPayment);
        rows.push_back({"|t  |E", {payment.Name, line.OldAmount}});
    }
    return PickList(rows, {.Title = Word("Paid.")});
}

} // namespace

// Only cash gives change: another payment takes over what stayed in the drawer.
std::optional<PaymentChange> TenderDialog_Run(const TrackRecord& bill, uint16_t waiter) {
    PaymentChange change = PaymentChange::Of(bill, waiter);
    const std::optional<int> at = change.Lines.empty() ? std::nullopt : PickPaymentLine(change);
    if (!at) return {};
    PaymentChangeLine& line = change.Lines[static_cast<size_t>(*at)];
    CPaymentCursor old, payment;
    // Cash of 5000 with 800 given back leaves 4200 for the new payment.
    const int32_t givenBack =
        old.Read(line.OldPayment) && old.Record.IsCash ? std::min(+change.Head.OldChange, +line.OldAmount) : 0;
    const auto picked = PaymentPick_Run(line.OldAmount - givenBack);
    if (!picked || picked->Payment == line.OldPayment || !payment.Read(picked->Payment)) return {};
    line.NewPayment = picked->Payment;
    line.NewAmount -= givenBack;
    change.Head.NewChange -= givenBack;
    // With a company the amount decides which of its vouchers is booked; 0 means that none fits.
    if (CCompanyCursor company; payment.Record.Company && company.Read(payment.Record.Company))
        line.NewPayment = company.GetVoucherPayment(static_cast<uint32_t>(line.NewAmount));
    if (line.NewPayment && !payment.Record.Currency) return change;
    Tell(SaleSays::ValueRefused);
    return {};
}
