#include "sale/pay/Payments.h"

#include "bill/DrinkCards.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "core/Money.h"
#include "customers/PaymentPick.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/keys/Commands.h"
#include "data/records/Cards.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/input/Touch.h"
#include "gui/screen/Ask.h"
#include "gui/screen/EventRecord.h"
#include "sale/order/LineKeys.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"

namespace {

constexpr uint16_t NoMultiplication = 0xFFF1; // as an entry's quantity
constexpr RoundingRecords BelowCoins{.Discount = Truncation, .Surcharge = 0};

// In place of a key: the operator chooses from a list.
bool PickPayment(Sale& sale) {
    RegEntry& entry = sale.Entry;
    if (sale.Event.KeyId || entry.Number > MostPayment) return true;
    const auto picked = PaymentPick_Run(entry.Number ? Reg_TypedAmount(entry) : Bill_Due(sale.Bill));
    if (!picked) return false;
    sale.Event.KeyId = *picked;
    if (entry.Number == 0) entry.Quantity = 1;
    return true;
}

// Each company has a payment for each value of its vouchers, where the shop wants that. A key of payments takes what is
// typed as it is: a guest's voucher card pays to the cent, and each sum would be a payment of its own.
void ChooseVoucherOf(Sale& sale, CPaymentCursor& payment) {
    if (Setup().NoSaveMealVoucher) return;
    const RegEntry& entry = sale.Entry;
    const int64_t value = entry.Number ? Reg_TypedAmount(entry) : entry.PriceTaken ? int64_t{entry.Price} : 0;
    constexpr int64_t least = 100; // "2" of them is no value that all lists must have from now on
    CCompanyCursor issuer;
    if (value < least || value > MostAmount || !issuer.Read(payment.Record.Company)) return;
    const uint16_t voucher = issuer.GetVoucherPayment(static_cast<uint32_t>(value));
    if (voucher && payment.Read(voucher)) sale.Event.KeyId = voucher;
}

// "3" before a voucher of 9,20 or a banknote's key is how many the guest gives, not 0,03 of it. Twelve tokens also lie
// in 12,00. Where whole units are typed, a gift voucher may pay a part of its value, and "8" is 8,00 if fewer of the
// others would do. Before a list, a sum is what one voucher says.
void CountVouchers(Sale& sale, const PaymentRecord& payment, bool isPicked) {
    constexpr uint32_t most = 99;
    RegEntry& entry = sale.Entry;
    if (payment.Currency || entry.QuantityTaken || entry.Number == 0 || payment.Price == 0) return;
    const int64_t typed = Reg_TypedAmount(entry);
    const bool isTooMany = (int64_t{entry.Number} - 1) * payment.Price >= Bill_Due(sale.Bill);
    const bool isSum = Setup().AutoCents && ((!payment.Company && !payment.IsCash) || isTooMany);
    const bool isCount = entry.Number <= most && typed < payment.Price && !entry.PointTyped && !isSum;
    const int64_t pieces = isCount ? entry.Number : payment.PiecesIn(typed);
    if (!isCount && ((payment.Company && isPicked) || pieces * payment.Price != typed)) return;
    entry.PriceTaken = 0;
    entry.Quantity = static_cast<uint16_t>(pieces);
    entry.Number = 0;
}

// How often: what is keyed before a payment counts vouchers, banknotes and the like, not cash of any amount.
uint16_t TimesOf(const RegEntry& entry, const PaymentRecord& payment) {
    const bool isAnyCash = payment.IsCash && (payment.Price == 0 || payment.Currency);
    const bool once = entry.Quantity == NoMultiplication || ((entry.QuantityTaken || entry.PlainEcho) && isAnyCash);
    return once ? 1 : entry.Quantity;
}

int64_t InCurrency(Sale& sale, const PaymentRecord& payment) {
    RegEntry& entry = sale.Entry;
    const int32_t due = Bill_Due(sale.Bill), asked = Currency_Convert(due, payment.Currency);
    const int64_t counted = entry.Number ? Reg_TypedAmount(entry) : asked;
    entry.PaymentExtra = static_cast<uint32_t>(std::clamp<int64_t>(counted, 0, INT32_MAX)); // some have many zeros
    if (counted == asked) return due; // converted back it may lack a cent, which the guest doesn't owe
    const int32_t worth = Currency_ConvertBack(static_cast<int32_t>(entry.PaymentExtra), payment.Currency);
    return worth - Amount_RoundingRemainder(worth, Setup().TruncationUnit); // change is given in the shop's coins
}

int64_t AmountOf(Sale& sale, const PaymentRecord& payment) {
    const RegEntry& entry = sale.Entry;
    const int64_t times = TimesOf(entry, payment);
    if (payment.Currency) return InCurrency(sale, payment) * times;
    if (entry.Number) return Reg_TypedAmount(entry) * times;
    if (payment.Price) return payment.Price * times;
    if (entry.PriceTaken) return entry.Price; // as the voucher says, or the price key
    return Bill_Due(sale.Bill);
}

PaymentResult Enter(Sale& sale, const PaymentRecord& payment) {
    TrackRecord& bill = sale.Bill;
    const int64_t amount = AmountOf(sale, payment);
    if (amount <= 0) return PaymentResult::Added; // there is nothing left to pay
    if (amount > MostAmount) return PaymentResult::TooMuch;
    const bool isLastRow = bill.RowCount == RowRoom - 1;
    if (isLastRow && amount < Bill_Due(bill)) { // nobody could pay the rest
        Order_TellRefusal(LineResult::BillFull, "");
        return PaymentResult::Cancelled;
    }

    if (payment.Gift && bill.RowCount == 0) bill.GiftBill = 1;
    sale.Entry.Price = static_cast<uint32_t>(amount);
    const bool isVoucherKey = sale.Event.Code == static_cast<uint8_t>(Command::MealVoucher);
    const LineResult added = Order_AddLineChecked(sale, isVoucherKey ? LineKind::MealVoucher : LineKind::Payment);
    if (!LineAdded(added)) return added == LineResult::BillFull ? PaymentResult::Cancelled : PaymentResult::TooMuch;
    return PaymentResult::Added;
}

// Then they pay the rest when the bill is closed. Whoever only touches a key, or types the total before "Card", means
// the prepaid one that was read. What it lacks may be less than is given by voucher or bank card, and neither gives
// change.
bool IsGivenBesideCards(const Sale& sale, const PaymentRecord& payment, int64_t amount, int32_t lacking) {
    const bool isTold = sale.Entry.Number || sale.Entry.PriceTaken || payment.Price;
    const bool isOther = (isTold && sale.Event.KeyId != PaymentCard) || amount < Bill_Due(sale.Bill);
    return isOther && (lacking <= 0 || (!payment.IsCash && amount > lacking));
}

int FindSoldSlip(const TrackRecord& bill) {
    return FindRowBack(bill, [](const TrackRow& row) {
        return Is(row, RowType::FixedSurcharge) && row.Quantity == BillItem::RecordDiscount;
    });
}

} // namespace

PaymentResult Bill_AddPayment(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    RegEntry& entry = sale.Entry;
    const auto end = [&](PaymentResult result) { // what the guest gives is no quantity of what he orders next
        Reg_ResetEntry(sale.Event, entry);
        return result;
    };
    const bool isTyped = entry.DigitsTyped || entry.PriceTaken;
    const bool isPicked = sale.Event.KeyId == 0 || sale.Event.Code == static_cast<uint8_t>(Command::MealVoucher);
    if (!Promo_Apply(sale)) return end(PaymentResult::Cancelled);
    Track_SettleDrinkCards(bill);
    if (!PickPayment(sale)) return end(PaymentResult::Cancelled);

    CPaymentCursor payment;
    const bool isKnown = payment.Read(sale.Event.KeyId);
    if (isKnown) CountVouchers(sale, payment.Record, isPicked);
    if (bill.HasCardPayment) {
        TrackRecord paid = bill;
        const CardResult cards = Track_PayWithCards(paid, Card_Credit);
        if (cards == CardResult::NotConfirmed) { // the server hasn't answered: the rest is not known
            Tell(SaleSays::Failure);
            return end(PaymentResult::Cancelled);
        }
        if (!IsGivenBesideCards(sale, payment.Record, AmountOf(sale, payment.Record), Bill_Due(paid))) {
            bill = paid;
            if (cards == CardResult::Covered) {
                OrderView_Refresh(sale);
                return end(PaymentResult::PaidByCard);
            }
        }
    }
    if (entry.Number > MostPayment) return end(PaymentResult::TooMuch);
    if (!isKnown) return PaymentResult::Nothing;
    if (payment.Record.Company && isPicked) ChooseVoucherOf(sale, payment);

    if (payment.Record.IsCash) Track_AddCashRounding(bill);
    entry.RowType = static_cast<uint8_t>(RowType::Payment);
    entry.Record = sale.Event.KeyId;
    entry.GiftPayment = payment.Record.Gift;
    entry.CashPayment = payment.Record.IsCash;
    entry.PaymentExtra = 0;
    const bool counted = entry.QuantityTaken && !payment.Record.IsCash && !payment.Record.Company;
    if (counted && entry.Number == 0 && payment.Record.Price == 0) return end(PaymentResult::Nothing);

    const PaymentResult result = Enter(sale, payment.Record);
    if (result != PaymentResult::Added) return end(result);
    if (isTyped) Touch_ChangeScreen(); // a second tap would pay what is left, too
    Reg_ResetEntry(sale.Event, entry);
    if (bill.PromotionCard) Fidelity_OfferDiscount(sale);
    return end(PaymentResult::Added);
}

void Bill_WithdrawPayments(TrackRecord& bill) {
    const auto isGiven = [&](const TrackRow& row) {
        const bool isDeposit = row.Saved && Payment_IsMoney(row);
        return Is(row, RowType::Payment) && Row_IsOfPayer(bill, row) && !isDeposit;
    };
    for (const TrackRow& row : Rows(bill))
        if (isGiven(row)) Ticket_WithdrawPayment(row);
    DropRows(bill, isGiven);
    Track_DropCashRounding(bill);
    bill.AccountCharge = 0;
    Track_Recompute(bill);
}

bool Payment_WasHandedOver(const TrackRow& row, bool isExact) {
    CPaymentCursor payment;
    if (Payment_IsCard(row) || !payment.Read(row.Item)) return false;
    const bool isCounted = payment.Record.IsCash || row.Item == PaymentCoupon;
    return payment.GetKind() == PaymentKind::MealVoucher || (isCounted && !isExact);
}

bool Bill_IsPaidExactly(const TrackRecord& bill) { return bill.PaidTotal && Bill_Due(bill) == 0; }

void Bill_PayWhatIsDue(TrackRecord& bill) {
    const int last =
        FindRowBack(bill, [&](const TrackRow& row) { return Is(row, RowType::Payment) && Row_IsOfPayer(bill, row); });
    const int32_t due = Bill_Due(bill);
    if (last < 0 || due == 0) return;
    TrackRow& payment = bill.Row[last];
    const bool isDeposit = payment.Saved;
    const int64_t amount = int64_t{payment.Amount} + due;
    if (isDeposit || Payment_WasHandedOver(payment, false) || amount < 0) return;
    if (amount)
        Payment_SetAmount(payment, static_cast<uint32_t>(amount));
    else
        DropRow(bill, last);
    Track_Recompute(bill);
}

void Bill_ReckonPromotions(TrackRecord& bill) {
    const bool isPaid = Bill_IsPaidExactly(bill);
    Promotions_Reckon(bill);
    if (isPaid) Bill_PayWhatIsDue(bill);
}

int32_t Bill_DueInCash(const TrackRecord& bill) {
    TrackRecord paid = bill;
    if (bill.HasCardPayment) Track_PayWithCards(paid, Card_Credit);
    const TrackRecord& owing = Bill_Due(paid) > 0 ? paid : bill; // beside a card that covers all, cash counts first
    return Bill_Due(owing) + std::min(Track_CashRounding(owing), 0);
}

PaymentResult Bill_PayEnteredAmount(Sale& sale) {
    RegEntry& entry = sale.Entry;
    if (entry.PriceTaken) {
        entry.Number = entry.Price;
        entry.DecimalState = Decimals::Two; // it is in cents already
    }
    if (entry.Number == 0) return PaymentResult::Added;
    if (sale.Bill.PaidTotal == 0) Promotions_Reckon(sale.Bill);
    if (sale.Bill.ServiceMode < BillOffer::Whole) Track_SettleDrinkCards(sale.Bill);
    const int32_t due = Bill_DueInCash(sale.Bill);
    if (due == 0 || Reg_TypedAmount(entry) < due) {
        Reg_ResetEntry(sale.Event, entry);
        return PaymentResult::Nothing;
    }
    const uint16_t document = std::exchange(sale.Event.KeyId, PaymentCash);
    const PaymentResult paid = Bill_AddPayment(sale);
    sale.Event.KeyId = document;
    return paid;
}

int64_t Reg_CashGiven(const RegEntry& entry) {
    return entry.PriceTaken ? int64_t{entry.Price} : Reg_TypedAmount(entry);
}

// "50" may be 0,50 here: who gives a note reads what the till has understood.
bool Bill_RefuseCash(Sale& sale, int64_t given, int32_t due) {
    if (due <= 0) return RefusePayment(sale);
    if (given >= due) return Refuse(sale, SaleSays::ValueRefused);
    return Refuse(sale, SaleSays::NotNow, {Stringx("|t |E < |E", {Word("Cash"), static_cast<int32_t>(given), due})});
}

bool Bill_SetSlipChange(TrackRecord& bill) {
    const auto change = Track_SlipChange(bill); // a guest whose bill could not be closed may have ordered more since
    if (!change && bill.SlipChange && FindSoldSlip(bill) >= 0) return false;
    bill.SlipChange = change.value_or(0);
    return change.has_value();
}

int32_t Bill_MoneyBack(const TrackRecord& bill) {
    const int32_t over = -Bill_Due(bill) - bill.VoucherExcess;
    return over > 0 ? over - Track_SlipChange(bill).value_or(0) : over;
}

bool Bill_ComputeChange(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (!Bill_SetSlipChange(bill)) return false;
    if (bill.PartsClosed == 0 && Coupons_AreDiscounts()) {
        sale.Entry.Number = static_cast<uint32_t>(bill.RunningTotal + bill.SlipChange); // money still goes back
        sale.Entry.Record = BillItem::RecordDiscount;
        Bill_AddChangeRows(sale);
    }
    return true;
}

bool Bill_AddChangeRows(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    if (bill.RowCount + 2 > JoinedRows) return false;
    if (sale.Entry.Number == 0) {
        const auto total = AskAmount(Stringx("|t |E", {Word("Total "), bill.RunningTotal}).CStr(), MostPayment);
        if (total.value_or(0) == 0) return true; // or who only confirms it would give everything away
        sale.Entry.Number = static_cast<uint32_t>(*total);
    }
    const auto wanted = static_cast<int32_t>(sale.Entry.Number);
    Order_AddLineChecked(sale, LineKind::Subtotal);
    if (LineAdded(Order_AddLineChecked(sale, LineKind::TotalAdjustment)))
        Track_BringTo(bill, wanted, {.Discount = AdjustmentDiscount, .Surcharge = AdjustmentSurcharge});
    return true;
}

int32_t Bill_Due(const TrackRecord& bill) { return Bill_Payable(bill) - bill.PaidTotal; }

void Bill_DropTruncationRows(TrackRecord& bill) {
    if (Setup().TruncationUnit && !bill.PaysByParts) Track_DropRounding(bill, BelowCoins);
}

void Bill_KeepTips(TrackRecord& bill, int32_t tips) {
    if (bill.VoucherExcess == tips) return;
    bill.VoucherExcess = tips;
    Track_SetChange(bill, true);
}

void Bill_AddTruncationRows(TrackRecord& bill) {
    const int32_t tips = bill.VoucherExcess;
    Bill_DropTruncationRows(bill);
    const int32_t below = Bill_Due(bill) - (bill.RunningTotal - bill.PaidTotal);
    if (below < 0) Track_RoundBy(bill, below, BelowCoins);
    Bill_KeepTips(bill, tips);
}

std::optional<int32_t> Card_Credit(uint16_t card) {
    if (CCardCursor lost; lost.Read(card) && lost.Record.Disabled) return 0; // since it was read
    const auto balance = Card_FetchBalance(card);
    return balance ? std::optional(balance->Amount) : std::nullopt;
}
