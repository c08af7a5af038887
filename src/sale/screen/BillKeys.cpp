#include "bill/BillDesk.h"
#include "bill/DrinkCards.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/board/Buzzer.h"
#include "customers/PaymentPick.h"
#include "customers/cards/TicketCheck.h"
#include "customers/cash/CashDesk.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/IdentityChecks.h"
#include "gui/input/Macros.h"
#include "gui/screen/Screen.h"
#include "print/devices/CashDrawer.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/close/Finalise.h"
#include "sale/close/OtherCloses.h"
#include "sale/menus/ComboComposition.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/pick/ItemKeypad.h"
#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"
#include "zones/Screens.h"

namespace {

// Money is still due, or the same foreign money was counted wrongly: then the new payment takes its place.
bool MayPay(TrackRecord& bill, uint16_t number) {
    if (Bill_Due(bill) > 0) return true;
    if (Track_SettleDrinkCards(bill) && Bill_Due(bill) > 0) return true; // he has drunk nothing, and owes his card
    CPaymentCursor payment, last;
    if (!payment.Read(number) || !payment.Record.Currency) return false;
    const TrackRow& row = bill.Row[bill.RowCount - 1];
    const bool isDeposit = row.Saved; // which lies in the drawer
    if (!Is(row, RowType::Payment) || isDeposit || Payment_IsCard(row) || !last.Read(row.Item)) return false;
    if (last.Record.Currency != payment.Record.Currency) return false;
    DropRow(bill, bill.RowCount - 1);
    Track_Recompute(bill);
    return true;
}

// What somebody has hired costs nothing until he brings it back, nor does a turkey until it is weighed for him, but he
// leaves a deposit now. At the counter nothing waits for him, and what a card has paid too much would be a tip.
bool TakesDeposit(const Sale& sale) {
    CPaymentCursor payment;
    if (!sale.Entry.Number || !Bill_CostsMoreLater(sale.Bill) || !payment.Read(sale.Event.KeyId)) return false;
    const bool isCardOrCheque = payment.GetKind() == PaymentKind::Other && IsTableBill(sale.Bill);
    return payment.Record.IsCash || isCardOrCheque;
}

// Without an amount it pays all. What has no price yet would come on top, and count as cash.
bool PaysAllByCard(const Sale& sale) {
    CPaymentCursor payment;
    const bool isTold = sale.Entry.Number || sale.Entry.PriceTaken;
    return !isTold && payment.Read(sale.Event.KeyId) && !payment.Record.IsCash && !payment.Record.Price;
}

bool IsGift(uint16_t number) {
    CPaymentCursor payment;
    return payment.Read(number) && payment.Record.Gift;
}

// Another ticket has won, though the first ones pay all: it comes back with the change.
bool HasWonMore(const Sale& sale) {
    CPaymentCursor payment;
    const bool isWon = payment.Read(sale.Event.KeyId) && payment.Record.Gift;
    return isWon && sale.Bill.RowCount && (sale.Entry.Number || payment.Record.Price);
}

bool MayHavePayment(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const bool paysOnly = Track_OnlyExcludedPayments(bill);
    const bool hasSale = bill.RowCount != 0 || IsGift(sale.Event.KeyId);
    if (hasSale && !Track_PaymentRowsBelowLimit(bill))
        return Refuse(sale, SaleSays::NotNow, {Word("there are too many payments")});
    if (PaysAllByCard(sale) && !Bill_HasPrices(sale)) return false;
    const bool mayPay =
        hasSale && (paysOnly || MayPay(bill, sale.Event.KeyId) || TakesDeposit(sale) || HasWonMore(sale));
    // Who touches another payment believes that he has changed it. Money left in the entry would count the next item.
    const TrackRow* last = bill.RowCount ? &bill.Row[bill.RowCount - 1] : nullptr;
    const bool isPaid = last && Is(*last, RowType::Payment);
    const bool isOther = isPaid && (last->Item != sale.Event.KeyId || Payment_IsCard(*last));
    if (!mayPay && (isOther || sale.Entry.Number)) {
        Macro_DontClose(); // he can still correct it
        return RefusePayment(sale);
    }
    if (!mayPay) Buzzer_BeepLong();
    return mayPay;
}

bool AddPayment(Sale& sale) {
    const PaymentResult result = Bill_AddPayment(sale);
    if (result == PaymentResult::Cancelled) {
        Macro_DontClose(); // else the books would say cash
        SalesPage_Redraw(sale);
        return true;
    }
    OrderView_Refresh(sale);
    if (result == PaymentResult::TooMuch) return Refuse(sale, SaleSays::WrongValue);
    return result != PaymentResult::Nothing || Refuse(sale, SaleSays::WrongSequence);
}

// What a voucher is worth: read from it, typed, or what is still due.
uint32_t VoucherValue(const Sale& sale, int32_t due) {
    const RegEntry& entry = sale.Entry;
    if (entry.PriceTaken || entry.MealVoucher) return entry.Price;
    if (entry.Number) return RowAmount(Reg_TypedAmount(entry) * entry.Quantity);
    return Setup().NoSaveMealVoucher ? static_cast<uint32_t>(due) : 0;
}

bool PickFromList(Sale& sale, int32_t due) {
    const auto picked = PaymentPick_Run(due);
    if (!picked) return false;
    sale.Event.KeyId = *picked;
    if (sale.Entry.Number == 0) sale.Entry.Quantity = 1;
    return true;
}

// The key may stand for vouchers of any value; those of companies are picked with theirs, unless it names that.
bool ChooseVoucher(Sale& sale, int32_t due) {
    CPaymentCursor payment;
    const uint16_t number = sale.Event.KeyId;
    if (number && !payment.Read(number))
        return Refuse(sale, SaleSays::CannotFind, {Stringx("|t #|i", {Word("BP"), number})});
    const bool isNamed = number && (payment.GetKind() == PaymentKind::Other || payment.Record.Price);
    return isNamed || PickFromList(sale, due);
}

// A scanned one names its company.
bool ChooseVoucherPayment(Sale& sale, uint32_t value) {
    const bool isScanned = sale.Entry.MealVoucher, hasKey = isScanned || CPaymentCursor().Read(sale.Event.KeyId);
    if (!hasKey && !PickFromList(sale, static_cast<int32_t>(value))) return false;
    sale.Entry.Price = value;
    sale.Entry.PriceTaken = 1;
    if (!isScanned || sale.Event.Arg == 0) return true;
    CCompanyCursor issuer;
    if (issuer.Read(sale.Event.Arg)) sale.Event.KeyId = issuer.GetVoucherPayment(value);
    const bool isKnown = sale.Event.KeyId != 0 || Setup().NoSaveMealVoucher; // else the waiter says it
    return isKnown || Refuse(sale, KeySays::NoMemory, {Word("Ticket lunch")});
}

void WithdrawPayments(Sale& sale) {
    Bill_WithdrawPayments(sale.Bill);
    Reg_ResetEntry(sale.Event, sale.Entry);
}

// The customer whose account the bill goes to.
bool AssignCustomer(Sale& sale) {
    sale.Event.KeyId = 0;
    Reg_ResetEntry(sale.Event, sale.Entry);
    const Assigned assigned = Reg_AssignCustomer(sale);
    if (assigned == Assigned::Yes) return true;
    if (assigned == Assigned::NotFound || assigned == Assigned::Cancelled) WithdrawPayments(sale);
    return false;
}

bool IsPaid(Sale& sale, uint16_t document) {
    PaymentCheck check = Bill_CheckPayments(sale, document);
    if (check == PaymentCheck::NeedsCustomer) {
        if (!AssignCustomer(sale)) return false;
        check = Bill_CheckPayments(sale, document);
    }
    if (check != PaymentCheck::Ready) Bill_TellPayments(check);
    return check == PaymentCheck::Ready;
}

bool Issue(Sale& sale, uint16_t document) {
    if (sale.Bill.AskEmployee) Track_EnterEmployeeName(sale.Bill);
    return Bill_Finalise(sale, document) != Finalised::No;
}

// What guests have won is paid out without a sale. What they had and was taken back stays in the report.
bool PayOutGames(Sale& sale) {
    const TrackRecord& bill = sale.Bill;
    if (TrackRecord sold = bill; Track_HasTakenBack(sold)) {
        Track_DropPaymentRows(sold);
        if (!Bills().Void(sold)) return Refuse(sale, KeySays::ServerBusy);
        Track_ForgetTakenBack(sale.Bill); // or a payout that fails would tell it again
    }
    if (!bill.Training && !CashInOut_GameRefund(bill.CurrentOperator, bill))
        return Refuse(sale, SaleSays::Failure, {DrawerTextLabel_Get(GameRefundLabel)});
    Drawer_OpenForRefund(CurrentWaiter(bill));
    Reg_LeaveTable(sale.Event, sale.Bill, sale.Entry);
    return true;
}

} // namespace

bool Bill_HasPrices(Sale& sale) {
    int row;
    while ((row = Track_FindOpenItemSurcharge(sale.Bill)) >= 0) {
        const bool weighed = ItemKeypad_Run(sale, static_cast<uint16_t>(row));
        Reg_ResetEntry(sale.Event, sale.Entry);
        OrderView_Refresh(sale);
        if (!weighed || Track_FindOpenItemSurcharge(sale.Bill) == row) return false;
    }
    row = Track_FindItemNeedingPrice(sale.Bill);
    if (row < 0) return true;
    CPluCursor item;
    item.Read(sale.Bill.Row[row].Item);
    return Refuse(sale, WhyUnpriced(sale.Bill.Row[row]), {item.Name});
}

bool Bill_IsComplete(Sale& sale) {
    const bool isWeighed = Track_FindOpenItemSurcharge(sale.Bill) < 0;
    if (!Bill_HasPrices(sale)) return false;
    if (Combo_ComposeRows(sale, true)) return Refuse(sale, KeySays::CompleteOrder);
    return isWeighed;
}

bool Reg_PaymentKey(Sale& sale) {
    // What a guest has won is paid out without a sale, and may have no key of its own.
    const bool isForWinner = Bill_Due(sale.Bill) <= 0 && sale.Event.KeyId == 0 && sale.Entry.Number;
    if (isForWinner && !PickFromList(sale, static_cast<int32_t>(Reg_TypedAmount(sale.Entry)))) {
        Reg_ResetEntry(sale.Event, sale.Entry);
        SalesPage_Redraw(sale);
        return false;
    }
    if (!MayHavePayment(sale)) return false;
    if (sale.Event.KeyId == PaymentCoupon) {
        Reg_SkipKeySequenceOnce();
        if (Coupons_AreDiscounts()) {
            Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::FixedDiscount), 0, PaymentCoupon,
                        PaymentCoupon);
            return true;
        }
    }
    return AddPayment(sale);
}

bool Reg_ChooseMealVoucher(Sale& sale) {
    if (!Track_PaymentRowsBelowLimit(sale.Bill))
        return Refuse(sale, SaleSays::NotNow, {Word("there are too many payments")});
    const int32_t due = Bill_Due(sale.Bill);
    if (due <= 0) return true;
    const uint32_t value = VoucherValue(sale, due);
    if (value ? ChooseVoucherPayment(sale, value) : ChooseVoucher(sale, due)) return true;
    Reg_ResetEntry(sale.Event, sale.Entry);
    return false;
}

bool Reg_MealVoucherKey(Sale& sale) {
    const bool isScanned = sale.Entry.MealVoucher;
    const bool paid = Reg_ChooseMealVoucher(sale) && Reg_PaymentKey(sale);
    if (isScanned) { // what it is worth is nobody's price, also when it has paid nothing
        Ticket_WithdrawUnpaid(sale.Bill);
        Reg_ResetEntry(sale.Event, sale.Entry);
    }
    sale.Entry.MealVoucher = 0; // one that was refused must not go with the next payment
    return paid;
}

bool Reg_DocumentKey(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const uint16_t number = sale.Event.KeyId;
    if (bill.LastSeat && Track_HaveSeatsPaid(bill)) return SeatBills_End(sale);
    if (bill.GiftBill && bill.RowCount && Track_OnlyExcludedPayments(bill)) return PayOutGames(sale);
    if (!Bill_AskCustomer(sale, number)) return false;
    if (bill.Customer && !NF525_DocumentNeedsCompany(number, bill.Customer))
        return Refuse(sale, KeySays::CustomerIncomplete);
    if (!Bill_IsComplete(sale)) return false;
    const ClosingRows keyed = Track_CountClosingRows(bill);
    const int64_t given = Reg_CashGiven(sale.Entry);
    const PaymentResult paid = Bill_PayEnteredAmount(sale);
    if (paid == PaymentResult::Cancelled) return SalesPage_Redraw(sale), false; // he takes what is offered first
    if (paid != PaymentResult::Added) return Bill_RefuseCash(sale, given, Bill_DueInCash(bill));
    sale.Event.CounterAfterBill = false;
    const bool isPaid = IsPaid(sale, number);
    Track_MarkAdded(bill, keyed);
    const bool isClosed = isPaid && Issue(sale, number);
    if (isClosed && bill.LastSeat && Track_HaveSeatsPaid(bill)) SeatBills_End(sale);
    if (!isClosed) {
        Track_MarkAdded(bill, keyed);
        Track_DropAdded(bill);
        OrderView_Refresh(sale);
    }
    if (sale.Event.CounterAfterBill)
        Screen_GoTo(sale.Event, Screens::LastSale); // also of one that is still being printed
    return isClosed;
}

bool Reg_RefundKey(Sale& sale) {
    if (!IsCounterSale(sale.Bill)) return Refuse(sale, SaleSays::WrongSequence);
    if (sale.Bill.MarkedCount) return RefuseMarked(sale, SaleSays::NotNow, {Word("only the whole order")});
    if (!Bill_IsComplete(sale)) return false;
    if (Reg_CloseOnServerKey(sale)) {
        Reg_LeaveTable(sale.Event, sale.Bill, sale.Entry);
        return true;
    }
    WithdrawPayments(sale);
    SalesPage_Redraw(sale);
    return false;
}
