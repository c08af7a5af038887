/*
 * Enters what is still due on a bill as paid and decides whether a document may close it. The
 * steps of CheckToClose write to the bill, so their order counts: promotions change the total
 * before truncation, cards and cash are reckoned against it. The helpers that enter money report
 * no failure; the comparison of PaidTotal with RunningTotal finds it. Bill_TellPayments turns the
 * result into a message. Bill_SettleUnseen and Track_PayRestInCash do similar work on a bare
 * TrackRecord, without a sale screen.
 */
#include "sale/pay/PaymentCheck.h"

#include "bill/DrinkCards.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "sale/bill/RowSelection.h"
#include "sale/order/LineKeys.h"
#include "sale/order/OrderLine.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/SplitOff.h"

namespace {

// Keyed by the value of PaymentCheck, so a result without an entry here stays silent unless
// Bill_TellPayments handles it itself.
constexpr Msg Texts[] = {
    {static_cast<int>(PaymentCheck::AccountNeedsDocument), "Necessary a Pagamento e_Documento Sospeso", 24},
    {static_cast<int>(PaymentCheck::NotPaid), "Not possible to finalize_Check Payments"},
    {static_cast<int>(PaymentCheck::CardTooLow), "Credit NOT enough!"},
    {static_cast<int>(PaymentCheck::OtherPayments), "Let's Check the Payments mode !"},
    {static_cast<int>(PaymentCheck::CheckPayments), "Not possible to finalize_Check Payments", 24},
};

PaymentCheck CheckForAccount(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    Bill_SettleDrinkCards(bill);
    // A total of 0 is told as nothing to pay when the bill has rows; an empty bill is refused
    // without a word.
    if (bill.RunningTotal == 0) return bill.RowCount ? PaymentCheck::NothingToPay : PaymentCheck::Refused;
    if (!Promo_Apply(sale)) return PaymentCheck::Refused;
    // Any payment but a plain one to the account stands in the way, and so does a row that counts
    // as a card payment even if its item is PaymentAccount.
    const auto isOther = [](const TrackRow& row) {
        return Is(row, RowType::Payment) && (row.Item != PaymentAccount || Payment_IsCard(row));
    };
    if (AnyRow(bill, isOther)) return PaymentCheck::OtherPayments;
    if (bill.Customer == 0) return PaymentCheck::NeedsCustomer; // his discount changes what is still due
    Track_DropPromised(bill); // it may cost less by now, and an account gives no change
    Bill_AddTruncationRows(bill);
    Bill_PayRest(sale, PaymentAccount);
    // Bill_PayRest gives no result; if its row found no place, the paid total is still too low
    // here.
    if (bill.PaidTotal < bill.RunningTotal) return PaymentCheck::NotPaid;
    bill.AccountCharge = 1;
    return PaymentCheck::Ready;
}

// Has the card payments shared out anew against the credit of their cards. The view is refreshed
// on failure, because the rows may differ from what the screen shows.
PaymentCheck CheckCards(Sale& sale) {
    if (!sale.Bill.HasCardPayment || !sale.Bill.CardIndex) return PaymentCheck::Ready; // or it was taken back
    const CardResult cards = Track_RedistributeCardPayments(sale.Bill, Card_Credit);
    if (cards == CardResult::Covered) return PaymentCheck::Ready;
    OrderView_Refresh(sale);
    return cards == CardResult::NotCovered ? PaymentCheck::CardTooLow : PaymentCheck::CheckPayments;
}

// Also behind a deposit, which was paid before. Who pays for some lines has his share already.
void AddKindCharge(TrackRecord& bill) {
    if (IsTableBill(bill) && !SplitOff_Rest(bill)) Track_AddKindCharge(bill);
}

PaymentCheck PayWithCash(Sale& sale) {
    // The cash rounding depends on what is left to pay, so it is renewed while the two totals
    // differ. On a bill paid exactly it stays as it is.
    if (sale.Bill.PaidTotal != sale.Bill.RunningTotal) Track_RenewCashRounding(sale.Bill);
    // Ready here does not mean paid: with NoDefaultPayment the rest stays open, and CheckToClose
    // answers NotPaid at its end.
    if (Setup().NoDefaultPayment) return PaymentCheck::Ready;
    if (sale.Bill.PaidTotal >= sale.Bill.RunningTotal) return PaymentCheck::Ready;
    Track_AddCashRounding(sale.Bill);
    Bill_PayRest(sale, PaymentCash);
    return PaymentCheck::Ready;
}

} // namespace

// A total of 0 is not enough. A line with an amount, or one that became free through an offer,
// still has its worth, and so does a bill for which Track_OnlyExcludedPayments holds.
bool Bill_IsWorthNothing(const TrackRecord& bill) {
    const auto costs = [](const TrackRow& row) { return LineRows(row) && (row.Amount != 0 || row.OfferReason); };
    return bill.RunningTotal == 0 && !Track_OnlyExcludedPayments(bill) && !AnyRow(bill, costs);
}

// Judged on the bill as if it were settled, so charges that come with settling count too. It needs
// at least one line and a complete bill.
bool Bill_HasOnlyIncluded(const TrackRecord& bill) {
    return AnyRow(bill, LineRows) && Track_IsComplete(bill) && Bill_IsWorthNothing(Track_AsIfSettled(bill));
}

// Tests run from the special cases to the usual one: a bill given away, uncovered fidelity, an
// account document, one that does not finalize, and last the payment of the rest.
static PaymentCheck CheckToClose(Sale& sale, uint16_t number) {
    TrackRecord& bill = sale.Bill;
    Track_MoveCoversToSecondTotal(bill);
    if (bill.ServiceMode >= BillOffer::Whole) {
        Track_DropPromised(bill); // who is offered all keeps the money on his card and owes nothing
        return PaymentCheck::Ready;
    }
    if (!Fidelity_IsCovered(bill)) {
        OrderView_Refresh(sale);
        return PaymentCheck::NotPaid;
    }
    CDocumentCursor document;
    document.Read(number);
    if (document.Record.Suspended) return CheckForAccount(sale);

    bill.AccountCharge = 0;
    if (Track_HasPayment2(bill)) return PaymentCheck::AccountNeedsDocument; // nobody would owe it
    // From here the total can change, so it comes before the test of RunningTotal below.
    Bill_SettleDrinkCards(bill);
    if (document.Record.NoFinalize) {
        AddKindCharge(bill);
        return PaymentCheck::Ready;
    }

    if (bill.RunningTotal != 0) {
        // Promotions are worked out only while nothing is paid; after a deposit the kind charge
        // alone is added.
        if (bill.PaidTotal == 0 && !Promo_Apply(sale)) return PaymentCheck::Refused;
        AddKindCharge(bill);
        Bill_AddTruncationRows(bill);
        // Cards go before cash: PayWithCash enters the whole rest, and would otherwise fill up
        // what the cards are still to bear.
        const PaymentCheck cards = CheckCards(sale);
        const PaymentCheck cash = cards == PaymentCheck::Ready ? PayWithCash(sale) : cards;
        if (cash != PaymentCheck::Ready) return cash;
    }
    // Reached with a total of 0 as well. Money already paid on a worthless bill is a deposit,
    // which is told apart from a bill with nothing to pay.
    if (Bill_IsWorthNothing(bill)) {
        if (bill.PaidTotal) return PaymentCheck::OnlyDeposit;
        return bill.RowCount ? PaymentCheck::NothingToPay : PaymentCheck::Refused;
    }
    return bill.PaidTotal < bill.RunningTotal ? PaymentCheck::NotPaid : PaymentCheck::Ready;
}

PaymentCheck Bill_CheckPayments(Sale& sale, uint16_t number) {
    const PaymentCheck check = CheckToClose(sale, number);
    const bool isGift = sale.Bill.ServiceMode >= BillOffer::Whole; // told with its whole worth
    CDocumentCursor document;
    document.Read(number);
    if (check == PaymentCheck::Ready && !isGift) Promotions_TellLost(sale.Bill, !document.Record.NoFinalize);
    return check;
}

// Takes the bill by value, so that the checks leave the caller's rows alone; the item named by the
// price check is dropped.
bool Track_IsComplete(TrackRecord bill) {
    Stringx item;
    return Track_CheckPricesBeforeStore(bill, item) == PriceCheck::Passed && Track_FindOpenItemSurcharge(bill) < 0 &&
           Track_CheckAmounts(bill);
}

bool Bill_SettleUnseen(TrackRecord& bill, bool isPaid) {
    Track_MoveCoversToSecondTotal(bill);
    // Promotions are given only before the first payment. If they find no room the bill is given
    // up here, before its cards are settled.
    if (bill.PaidTotal == 0 && !Promotions_GiveUnseen(bill)) return false;
    if (bill.ServiceMode >= BillOffer::Whole) {
        Track_DropPromised(bill);
    } else {
        Promotions_TellLost(bill, isPaid);
        Track_SettleDrinkCards(bill);
    }
    return true;
}

bool Track_PayRestInCash(TrackRecord& bill) {
    Bill_AddTruncationRows(bill);
    if (bill.PaidTotal < bill.RunningTotal) Track_AddCashRounding(bill);
    // Bill_ComputeChange wants a Sale, so an empty event and entry are lent to it; the bill inside
    // is the caller's own.
    EventRecord event;
    RegEntry entry;
    Sale sale{event, bill, entry};
    Bill_ComputeChange(sale); // no money is given back for vouchers, whoever closes the bill
    if (bill.PaidTotal >= bill.RunningTotal) return true;
    // The missing amount becomes one cash row: with a total of 2350 and 2000 paid, its price is
    // 350.
    const LineOrder rest{.Record = PaymentCash,
                         .Quantity = 1,
                         .Price = static_cast<uint32_t>(bill.RunningTotal - bill.PaidTotal),
                         .CashPayment = true};
    return LineAdded(Order_AddLine(bill, rest, {.Kind = LineKind::Payment, .WaiterSlot = bill.CurrentWaiterSlot}));
}

void Bill_SettleDrinkCards(TrackRecord& bill) {
    const bool hasCards = Track_SettleDrinkCards(bill);
    // The first settling shows whether there are drink cards at all. If the promotions then change
    // something, the cards are settled again on the new prices.
    if (hasCards && bill.PaidTotal == 0 && Promotions_Reckon(bill)) Track_SettleDrinkCards(bill);
}

void Bill_PayRest(Sale& sale, uint16_t payment) {
    const int32_t due = sale.Bill.RunningTotal - sale.Bill.PaidTotal;
    if (due <= 0) return;
    RegEntry entry; // what stands in the sale's own would be the price of the next item if the bill stays open
    static_cast<LineOrder&>(entry) = {
        .Record = payment, .Quantity = 1, .Price = static_cast<uint32_t>(due), .CashPayment = payment == PaymentCash};
    const LineKind kind = payment == PaymentCash ? LineKind::DefaultPayment : LineKind::Payment;
    // Event and bill are shared with the caller and only the entry is separate, so the payment
    // lands on the real bill.
    Sale line{sale.Event, sale.Bill, entry};
    Order_AddLineChecked(line, kind);
}

void Bill_TellPayments(PaymentCheck check) {
    if (check == PaymentCheck::NothingToPay) Tell(SaleSays::NotNow, {Word("there is nothing to pay")});
    if (check == PaymentCheck::OnlyDeposit) Tell(SaleSays::NotNow, {Word("touch the deposit, then CL")});
    const auto text = std::ranges::find(Texts, static_cast<int>(check), &Msg::Number);
    if (text != std::end(Texts)) Tell(*text);
}

bool Promo_Apply(Sale& sale, bool pays) {
    TrackRecord& bill = sale.Bill;
    // Once parts are being paid the promotions are settled, and running them again would change
    // shares already reckoned.
    if (bill.PaysByParts) return true;
    if (!Promotions_RunAutomatic(sale, pays)) return false;
    AddKindCharge(bill);
    return true;
}
