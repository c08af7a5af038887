/*
 * Closes one share of a divided bill, or prints it while it stays unpaid. The keyed PartPayment is
 * completed into a separate TrackRecord, and the checks, the payment of the rest and the booking
 * work on that copy. PartPayment moves on to the next share once the copy has been booked. A
 * refusal before that leaves the keyed payments alone, except when the last check finds the share
 * not paid. Documents with NoFinalize branch off before anything is paid.
 */
#include "sale/pay/PartClose.h"

#include "bill/BillName.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "customers/CustomerMessages.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "fiscal/files/IdentityChecks.h"
#include "print/PrintMessages.h"
#include "sale/bill/RowSelection.h"
#include "sale/close/AfterClose.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/Finalise.h"
#include "sale/close/Issue.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/screen/SaleMessages.h"

namespace {

// Runs before any payment row is added or anything is printed, so a refusal here has nothing to
// undo.
bool MayUse(Sale& part, const CDocumentCursor& document) {
    TrackRecord& bill = part.Bill;
    if (document.Record.NoFinalize && !Document_PreBillsAreOn()) {
        Tell(NotEnabled);
        return false;
    }
    if (Track_HasPayment2(bill) && !document.Record.Suspended) {
        Bill_TellPayments(PaymentCheck::AccountNeedsDocument);
        return false;
    }
    if (!Document_FitsPractice(bill, document.Record)) return false;
    if (bill.Customer && !NF525_DocumentNeedsCompany(document.Number, bill.Customer)) {
        Tell(CloseSays::DataIncomplete);
        return false;
    }
    return Sales().BooksAreReady(bill);
}

// "25,00, Card" may be the share of one guest, and who pays the rest has a card, too. Beside vouchers it is cash.
bool IsRestInCash(const TrackRecord& part) {
    const auto isPartly = [](const TrackRow& row) {
        return Payment_IsMoney(row) && !row.Saved && row.Item == PaymentCard;
    };
    // With 40.00 to pay and 25.00 keyed on a card, 15.00 is left and the question names that sum.
    // Nothing left, or no such card row, needs no question.
    const int32_t rest = part.RunningTotal - part.PaidTotal;
    if (rest <= 0 || !AnyRow(part, isPartly)) return true;
    return Confirm(CustomerSays::SureOfAmount, {Word("Cash"), rest, Dict_Text({Diz_Msg, "Confirm ?"})});
}

// What is still due is paid in cash, or goes to the account.
PaymentCheck Pay(Sale& part, const CDocumentCursor& document) {
    TrackRecord& bill = part.Bill;
    const int32_t share = bill.RunningTotal;
    const PaymentCheck check = Bill_CheckPayments(part, document.Number);
    // NotPaid is no obstacle yet, since the next step pays the rest.
    if (check != PaymentCheck::Ready && check != PaymentCheck::NotPaid) return check;
    Bill_PayRest(part, PaymentCash);
    Track_Recompute(bill);
    // The difference may be negative: a share of 10.02 that becomes 10.00 passes on -0.02, so that
    // the VAT follows the new total.
    if (bill.RunningTotal != share) Parts_RaiseVat(bill, bill.RunningTotal - share); // rounded to coins
    const bool givesSlip = !document.Record.NoFinalize && Bill_ComputeChange(part);
    if (givesSlip && Coupons_AreDiscounts()) {
        Parts_Raise(bill, bill.SlipChange);
        Track_Recompute(bill); // the slip is no change any more
    }
    return PaymentCheck::Ready;
}

SettledCheck Settle(const TrackRecord& part, const CDocumentCursor& document) {
    const SettledCheck check = SettledClose_CheckDocument(part);
    if (check != SettledCheck::Fine) return check;
    return Sales().ClosePart(part, document) ? SettledCheck::Fine : SettledCheck::NotPrinted;
}

PartClosed TellFailure(SettledCheck check) {
    if (check == SettledCheck::NotPaid) Tell(SaleSays::WrongValue);
    if (check != SettledCheck::NeedsCustomer) return PartClosed::Refused;
    Tell(CloseSays::CustomerNeeded);
    return PartClosed::NeedsCustomer;
}

// Guests who want to see their shares before they pay.
PartClosed PrintOnly(PartPayment& payment, const CDocumentCursor& document, bool allParts) {
    // A failure ends the loop, but the shares before it are printed already and the keyed payments
    // stay.
    for (size_t index = 0; index < (allParts ? payment.Bill.PartsOpen : 1u); ++index) {
        TrackRecord part = payment.Completed(document.Number, index);
        // Just this copy counts as paid in full. It gets no payment row, and the share remains due
        // in PartPayment.
        part.PaidTotal = std::max(part.PaidTotal, part.RunningTotal);
        const SettledCheck check = Settle(part, document);
        if (check != SettledCheck::Fine) return TellFailure(check);
    }
    payment.DropPayments();
    return PartClosed::Printed;
}

} // namespace

PartClosed Part_Close(EventRecord& event, RegEntry& entry, PartPayment& payment, uint16_t number, bool allParts) {
    CDocumentCursor document;
    if (!document.Read(number)) return PartClosed::Refused;
    PartPayment given = payment; // that stays as it was keyed until its document is there
    // Three equal shares of 30.00 and a note of 100.00: 60.00 is set aside for the others, so this
    // share has 40.00 against it and gives 10.00 change.
    if (allParts) given.LeaveOthersDue();
    TrackRecord part = given.Completed(number);
    Sale sale{event, part, entry};
    if (!MayUse(sale, document)) return PartClosed::Refused;
    if (document.Record.NoFinalize) return PrintOnly(payment, document, allParts);
    // Must come before Pay, which adds the cash without asking.
    if (!document.Record.Suspended && !IsRestInCash(part)) return PartClosed::Refused;
    if (const PaymentCheck check = Pay(sale, document); check != PaymentCheck::Ready) {
        if (check == PaymentCheck::NeedsCustomer) return PartClosed::NeedsCustomer;
        Bill_TellPayments(check);
        return PartClosed::Refused;
    }
    // The customer answers for all that goes to his account: with three open shares of 30.00
    // closed together that is 90.00, not 30.00. The bill still holds them all here, as GoOn comes
    // later.
    const int32_t paid = allParts ? Track_Unpaid(payment.Bill) : +part.RunningTotal;
    if (document.Record.Suspended && !Customer_CheckSpendingLimit(part.Customer, paid)) return PartClosed::Refused;
    if (part.AskEmployee) Track_EnterEmployeeName(part);
    if (const SettledCheck check = Settle(part, document); check != SettledCheck::Fine) {
        if (check == SettledCheck::NotPaid) payment.DropPayments(); // else his card would be cash the next time
        return TellFailure(check);
    }
    // The part is booked by now, so trouble with the slip does not end the close: GoOn still has
    // to take the part off the bill, or it could be closed again.
    Print_Tell(PrintChangeSlip(part, document.Record));
    Closed_Show(event, part, document.Record);
    // Needs the payments as they were keyed, because for all parts it sets the others' share aside
    // itself.
    payment.GoOn(part, allParts);
    if (SystemData.PendingTable &&
        payment.Bill.Number == 0) { // where the open parts of rows that left a table are kept
        // The link is made from the old Kind, so it has to come before Kind is cleared. Bill and
        // Part change together, since the next document is completed from Part.
        const uint16_t table = Bill_LinkTo({payment.Bill.Kind, SystemData.PendingTable});
        payment.Bill.LinkedTrack = payment.Part.LinkedTrack = table;
        payment.Bill.Kind = payment.Part.Kind = 0;
        payment.Bill.Number = payment.Part.Number = WaitingSaleOf(payment.Bill.Operator);
    }
    return PartClosed::Settled;
}
