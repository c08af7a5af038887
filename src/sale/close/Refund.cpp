#include "bill/OrderRounds.h"
#include "bill/SalesDesk.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/screen/StatusText.h"
#include "print/devices/CashDrawer.h"
#include "sale/bill/MarkedRows.h"
#include "sale/close/AfterClose.h"
#include "sale/close/CloseMessages.h"
#include "sale/close/Closing.h"
#include "sale/close/Finalise.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/WaiterRights.h"

namespace {

constexpr uint16_t NoReasonGiven = 1;
constexpr Msg OffersFound{0, "Today's offers : |t_Take them off the refund ?"};

// What went to an account goes back there, on the first document for accounts.
uint16_t DocumentFor(const TrackRecord& bill) {
    if (bill.Customer == 0 || bill.Training) return Document_For(bill, Setup().RefundDocument);
    for (const auto& document : Table<DocumentRecord>())
        if (document.Record.Suspended) return document.Number;
    return 0;
}

// An account is credited with the whole bill, and what games have won would come back into the drawer.
bool HasOtherPayments(const TrackRecord& bill) {
    const auto isOther = [](const TrackRow& row) {
        return Is(row, RowType::Payment) && row.Item != PaymentAccount && !Payment_IsCard(row);
    };
    return bill.ExcludedPayments || (bill.Customer && AnyRow(bill, isOther));
}

// The rest of a voucher goes back with it.
bool GivesTips(const TrackRecord& bill) {
    const auto isVoucher = [](const TrackRow& row) { return Is(row, RowType::Payment) && row.Item == PaymentCoupon; };
    return bill.VoucherExcess && !AnyRow(bill, isVoucher);
}

// Covers may cost nothing.
bool IsEmpty(const TrackRecord& bill) {
    return bill.RunningTotal == 0 && !AnyRow(bill, LineRows + RowTypes{RowType::Payment});
}

// Somebody has to pay for it first. Of what was taken back since, the kitchen still has to hear.
bool IsServed(const TrackRecord& bill) {
    const auto isMade = [](const TrackRow& row) { return Is(row, RowType::Item) && row.Saved && row.Sent; };
    return AnyRow(bill, isMade) || (bill.State == BillState::Recalled && Track_HasTakenBack(bill));
}

// He gets back what he has paid. Only his receipt tells whether that was before an offer of today began.
bool ReckonOffers(TrackRecord& refund) {
    TrackRecord full = refund;
    if (!Promotions_Reckon(refund)) return false;
    for (TrackRow& row : Rows(full)) row.Locked = 0; // the subtotal may have given them already
    Promotions_TakeBack(full);
    const int32_t saved = full.RunningTotal - refund.RunningTotal;
    if (saved <= 0 || Confirm(OffersFound, {Stringx("|E", {saved})})) return true;
    Promotions_GivePoints(full);
    const int last = FindRowBack(full, RowTypes{RowType::Payment});
    if (last >= 0 && Bill_Due(refund) == 0) { // it pays the rest, and so not the drawer
        TrackRow& payment = full.Row[last];
        Payment_SetAmount(payment, payment.Amount + static_cast<uint32_t>(Bill_Due(full)));
        Track_Recompute(full);
    }
    refund = full;
    return true;
}

bool CanBeRefunded(Sale& sale, const CDocumentCursor& document) {
    if (!Track_CheckAmounts(sale.Bill))
        Tell(SaleSays::ValueRefused);
    else if (document.Number == 0 || document.Record.NoFinalize) // the books would know nothing of it
        Tell(CloseSays::NoDocument);
    else if (SystemData.PendingTable != 0)
        Tell(CloseSays::NotNow, {Word("go back with Split bill first")});
    else if (IsEmpty(sale.Bill) && !IsTableBill(sale.Bill))
        Tell(CloseSays::NotNow, {Word("touch the item first")});
    else if (IsTableBill(sale.Bill))
        App_ShowMessage(sale.Event, StatusText::ValueError);
    else if (sale.Bill.Provisional || IsServed(sale.Bill)) // or it had a receipt until it was opened again
        Tell(CloseSays::StillOpen);
    else if (AnyRow(sale.Bill, Row_IsFree)) // in the reports it would take back what was given away on another bill
        Tell(CloseSays::NotNow, {Word("Offer")});
    else if (HasOtherPayments(sale.Bill))
        Bill_TellPayments(PaymentCheck::OtherPayments);
    else
        return MayOrTell(sale, Right::Refund);
    return false;
}

} // namespace

// All is done to a copy: a sale that could not be taken back is still an ordinary one.
bool Reg_CloseOnServerKey(Sale& sale) {
    CDocumentCursor document;
    document.Read(DocumentFor(sale.Bill));
    if (!CanBeRefunded(sale, document)) return false;
    const auto reason = Setup().ReasonOnRefund ? Void_AskReason() : NoReasonGiven;
    if (!reason) return false;

    TrackRecord refund = sale.Bill;
    refund.Waiter = refund.CurrentOperator;
    Track_StampOpening(refund);
    Track_RegisterOrderRound(refund, refund.SavedRowCount, false);
    RegEntry entry{};
    Sale work{sale.Event, refund, entry};
    Track_DropPromised(refund); // a prepaid card would be debited
    if (!ReckonOffers(refund)) return Refuse(sale, SaleSays::BillFull);
    if (GivesTips(refund)) { // more than the price without today's offers
        Bill_TellPayments(PaymentCheck::CheckPayments);
        return false;
    }
    Bill_SettleDrinkCards(refund);
    Bill_AddTruncationRows(refund);
    if (refund.Customer == 0) Track_AddCashRounding(refund);
    Bill_PayRest(work, refund.Customer ? PaymentAccount : PaymentCash);
    if (Setup().BonusTicket == 0) Bill_SetSlipChange(refund); // a voucher goes back whole: nobody pays for its rest
    refund.ReasonIndex = *reason ? *reason : NoReasonGiven;
    refund.AccountCharge = refund.Customer != 0;
    refund.DocumentType = document.Number;
    refund.EntryTerminal = Setup().PosNumber;
    if (!Sales().CloseRefund(refund)) {
        if (refund.ReasonIndex == 0) sale.Bill = refund; // a server keeps it, as the sale that it was
        return false;
    }
    Drawer_OpenForRefund(CurrentWaiter(refund));
    Refund_Show(refund);
    sale.Bill = refund;
    return true;
}
