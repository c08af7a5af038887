#include "sale/pay/BillCustomer.h"

#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "customers/CustomerChooser.h"
#include "customers/CustomerLists.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/FidelityBox.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/input/OperatorKey.h"
#include "gui/keys/KeypadPage.h"
#include "gui/lists/PickList.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/EditField.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/OrderLine.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/SaleStatus.h"
#include "sale/table/split/TableSplitScreen.h"
#include "zones/Screens.h"

namespace {

constexpr uint16_t NoCard = 0xFFFF; // not even the one that he has
constexpr Msg DiscountFound{0, "Detected |t Fidelity-discount_Add to the order now?"};

bool CameWithCustomer(const TrackRow& row) {
    constexpr RowTypes types{RowType::Subtotal, RowType::PercentDiscount, RowType::Promotion};
    const bool isHis = row.Extra == RowMark::Customer || row.Promo == PromoKind::Points;
    return (types(row) && isHis) || IsFidelityDiscount(row); // nobody else's points pay for it
}

// A bill from the history, or one that was joined, has lost its customer, but not what he got.
bool CameWithEarlierCustomer(const TrackRow& row) {
    return IsFidelityDiscount(row) || (DiscountRows(row) && row.Item == PromotionDiscount);
}

// The guests of other seats have their own.
int FindPointsSpent(const TrackRecord& bill) {
    return FindRowBack(bill, [&](const TrackRow& row) { return IsFidelityDiscount(row) && Row_IsOfPayer(bill, row); });
}

template<class P> bool DropWhatCame(TrackRecord& bill, P cameWith) {
    const auto goes = [&](const TrackRow& row) { return cameWith(row) && Row_IsOfPayer(bill, row); };
    int stored = 0;
    for (int i = 0; i < bill.RowCount; i++) stored += goes(bill.Row[i]) && Row_IsStored(bill, i);
    bill.SavedRowCount -= stored;
    return DropRows(bill, goes);
}

uint16_t AddMarked(TrackRecord& bill, const LineOrder& line, LineKind kind, int32_t mark) {
    uint16_t row = LineRequest::AtEnd;
    if (Order_AddLine(bill, line, {.Kind = kind, .KeepRoom = false}, &row) != LineResult::Done)
        return LineRequest::AtEnd;
    bill.Row[row].Extra = mark;
    return row;
}

bool AddDiscount(TrackRecord& bill, uint16_t hundredths) {
    if (bill.RowCount + 2 > JoinedRows) return false;
    AddMarked(bill, {.Record = BillItem::First, .Quantity = 1}, LineKind::Subtotal, RowMark::Customer);
    AddMarked(bill, {.Record = BillItem::PercentDiscount, .Quantity = hundredths}, LineKind::Promotion,
              RowMark::Customer);
    return true;
}

void DropEarlierCustomer(TrackRecord& bill) {
    const auto isHisSubtotal = [&](const TrackRow& row) { // at joined tables others' dishes may follow
        const auto at = static_cast<int>(&row - bill.Row);
        const std::span taken(bill.Row + at + 1, bill.Row + EndOfRun(bill, at, AttachedRows));
        return Is(row, RowType::Subtotal) && !taken.empty() && std::ranges::all_of(taken, CameWithEarlierCustomer);
    };
    if (!DropWhatCame(bill, [&](auto& row) { return CameWithEarlierCustomer(row) || isHisSubtotal(row); })) return;
    while (bill.RowCount && Is(bill.Row[bill.RowCount - 1], RowType::Subtotal)) // of his discounts
        DropRow(bill, bill.RowCount - 1);
    bill.SavedRowCount = std::min(bill.SavedRowCount, bill.RowCount);
    bill.Changed = 1;
    Track_Recompute(bill);
}

void Remove(Sale& sale) { // also a card without a customer
    TrackRecord& bill = sale.Bill;
    Bill_ForgetCustomer(bill);
    bill.Changed = 1;
    DropWhatCame(bill, CameWithCustomer);
    Track_Recompute(bill); // his VAT goes with him
    Bill_EndCardOffers(bill, 0);
    SaleStatus::ShowCustomer("");
    Reg_ResetEntry(sale.Event, sale.Entry);
}

void TakeCard(TrackRecord& bill, uint16_t number) {
    CCardCursor card;
    card.Read(bill.PromotionCard);
    if (card.IsOfOther(bill.Customer)) { // of whoever was named before the bill was opened again
        bill.PromotionCard = bill.CardPoints = 0;
        Bill_EndCardOffers(bill, 0);
    }
    if (number && card.Read(number) && !card.Record.Disabled && card.Record.Type == CardType::Fidelity) {
        const bool isOther = bill.PromotionCard && bill.PromotionCard != number;
        bill.PromotionCard = number;
        bill.CardPoints = Card_FetchBalance(number).value_or(CardBalance{}).Points;
        if (isOther) Bill_EndCardOffers(bill, card.Record.Rank);
    }
    Bill_TakeCardOffers(bill);
}

// In place of an earlier one, also of one whose drink elsewhere was joined to this table. Card 0: the one he has.
// False: there is no room for his discount.
bool TakeCustomer(TrackRecord& bill, const CCustomerCursor& customer, uint16_t card) {
    DropEarlierCustomer(bill);
    bill.Customer = customer.Number;
    if (customer.Record.Discount && !AddDiscount(bill, customer.Record.Discount)) return false;
    const uint8_t ownVat = customer.Record.TaxIndex;
    bill.VatOverride = ownVat < VatCodes ? ownVat : NoVat; // then the rows keep theirs
    bill.AskEmployee = customer.Record.TickBox16;
    bill.Changed = 1;
    Track_Recompute(bill); // where VAT comes on top, another rate is another total
    TakeCard(bill, card ? card : CCardCursor().FindFidelityCard(customer.Number));
    return true;
}

CustomerChoice Choose(Sale& sale, uint16_t card) {
    CWaiterCursor waiter;
    waiter.Read(sale.Bill.CurrentOperator);

    CustomerChoice choice = Customer_Screen(waiter, sale.Event.CurScreen != Screens::TableSplit, true);
    if (CCardCursor chosen; chosen.Read(choice.Card) && chosen.Record.Type != CardType::Fidelity)
        sale.Event.CardNumber = std::exchange(choice.Card, 0); // it pays, or starts its macro, as if it had been read
    if (!choice.Card) choice.Card = card;
    // The choice screen lets the waiter change whom he chooses.
    if (Till_IsServer() && choice.Customer) Master::AuditRecord<CustomerRecord>(Master::Moment::After, choice.Customer);
    return choice;
}

uint16_t AskWhich(const std::vector<ListedCustomer>& customers) { // 0: none of them
    if (customers.size() == 1) return customers.front().Number;
    std::vector<Stringx> names;
    for (const ListedCustomer& customer : customers) names.push_back(customer.Name);
    const auto chosen = PickList(names, {Word("CUSTOMER")});
    return chosen ? customers[static_cast<size_t>(*chosen)].Number : uint16_t{0};
}

CustomerChoice HolderOf(const Stringx& code, int32_t total) {
    CCardCursor card;
    const bool isValid = card.FindByCode(code) && !card.Record.Disabled;
    if (!isValid || card.Record.Type == CardType::Waiter) return {}; // which no customer holds
    const bool isTaken = card.Record.Type == CardType::Fidelity && FidelityBox_Ask(card.Number, total);
    return {card.Record.Holder, isTaken ? card.Number : NoCard};
}

bool GivesNoChange(const CPaymentCursor& payment) { // what a voucher is worth more is lost
    const bool isVoucher = payment.Number == PaymentCoupon || payment.Record.Price;
    return payment.GetKind() == PaymentKind::MealVoucher || (isVoucher && !payment.Record.IsCash);
}

// Beside a deposit. A part that was paid by the bank's card stays as it is, too: where all is paid the last payment can
// still be lowered.
int32_t SumPaidForGood(const TrackRecord& bill) {
    const int last = Bill_Due(bill) <= 0 ? FindRowBack(bill, RowTypes{RowType::Payment}) : -1;
    int64_t sum = 0;
    CPaymentCursor payment;
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& row = bill.Row[i];
        const bool isNew = Is(row, RowType::Payment) && !row.Saved && !Payment_IsCard(row) && Row_IsOfPayer(bill, row);
        if (!isNew || !payment.Read(row.Item)) continue;
        if (GivesNoChange(payment) || (!payment.Record.IsCash && i != last)) sum += row.Amount;
    }
    return static_cast<int32_t>(sum);
}

// They pay only when the bill is closed, and what was given besides may lie in the drawer. The result is what remains.
int32_t TakeOffPrepaidCards(TrackRecord& bill, int32_t amount) {
    for (TrackRow& row : Rows(bill)) {
        if (!Payment_IsCard(row) || !Row_IsOfPayer(bill, row)) continue;
        const int32_t less = std::min<int32_t>(row.Amount, amount);
        row.Amount -= less;
        amount -= less;
    }
    return amount;
}

// Less is left of the bill than he has paid in advance: his points come back to his card, not as money.
void ReturnPointsBeyondDeposit(TrackRecord& bill) {
    const int row = FindPointsSpent(bill);
    const int32_t tooMuch = (Track_SumDeposits(bill) - bill.RunningTotal) / PointWorth * PointWorth;
    if (row < 0 || tooMuch <= 0) return;
    bill.Row[row].Amount -= std::min<int32_t>(bill.Row[row].Amount, tooMuch);
    if (bill.Row[row].Amount == 0) DropRow(bill, row);
    bill.Changed = 1;
    Track_Recompute(bill);
}

// What an earlier card has given holds, but this one may give more for the same.
void TakeBetterOffers(TrackRecord& bill) {
    TrackRecord anew = bill;
    anew.KeepBill = 0;
    Promotions_FreeThoseOfCards(anew, 0);
    TrackRecord before = bill, now = anew;
    if (Promotions_GiveUnseen(before) && Promotions_GiveUnseen(now) && now.RunningTotal < before.RunningTotal)
        bill = anew;
}

} // namespace

void Bill_EndCardOffers(TrackRecord& bill, uint8_t level) {
    if (DropWhatCame(bill, IsFidelityDiscount)) Track_Recompute(bill);    // or the next card's points would pay it
    if (Promotions_TellsOffersForMembers(bill, level)) bill.KeepBill = 0; // the guest owes something else now
    if (level) TakeBetterOffers(bill);
    if (bill.KeepBill) return;
    Promotions_FreeThoseOfCards(bill, level);
    if (bill.PaidTotal) Promotions_Reckon(bill); // or the next card would keep what is paid by them
    if (!Setup().AutoFrenchMenu) return;
    if (bill.PaidTotal == 0) Promotions_TakeBack(bill); // they would make dishes that are sent too cheap for a menu
    Menu_ComposeTrack(bill, SystemData.PriceLevel);
}

void Bill_TakeCardOffers(TrackRecord& bill) {
    TrackRecord given = bill;
    for (TrackRow& row : Rows(given)) // who pays apart after the pre-bill owes what it said, but for his own offers
        if (LineRows(row) && !row.UsedByGroup) row.Locked = 0;
    Menu_FollowCard(given, SystemData.PriceLevel);
    if (Promotions_EarnsOffersForMembers(given)) {
        bill = given;
        bill.KeepBill = 0; // the guest owes something else now
    }
    if (bill.KeepBill || bill.PaidTotal) Promotions_GivePoints(bill); // else they come in time
}

void Bill_GreetRegular(TrackRecord& bill) {
    CCustomerCursor customer;
    if (bill.Customer && customer.Read(bill.Customer)) TakeCustomer(bill, customer, 0);
}

bool Bill_IsOnlyNamed(const TrackRecord& bill) {
    return (bill.Customer || bill.PromotionCard) && std::ranges::all_of(Rows(bill), CameWithCustomer);
}

void Bill_NameGuest(TrackRecord& bill, const TrackHeader& named) {
    const bool hasOtherCard = bill.PromotionCard && bill.PromotionCard != named.PromotionCard;
    if (bill.Customer || hasOtherCard || bill.PaysByParts) return;
    CCustomerCursor customer;
    if (!customer.Read(named.Customer)) return TakeCard(bill, named.PromotionCard);
    if (!TakeCustomer(bill, customer, named.PromotionCard)) Tell(SaleSays::BillFull);
}

static Assigned Assign(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    CustomerChoice choice;
    const uint32_t number = sale.Entry.Number ? sale.Entry.Number : sale.Event.KeyId;
    choice.Customer = static_cast<uint16_t>(std::min<uint32_t>(number, UINT16_MAX));
    choice.Card = std::exchange(sale.Event.CardNumber, 0);
    const Stringx typed = RegNumberField.GetTyped();
    Customer_RemoveFromBill(sale);
    if (typed == "0") { // nor whoever came with another table, and what he got there
        if (bill.PromotionCard) Remove(sale);
        DropEarlierCustomer(bill);
        Promotions_FreeThoseOfCards(bill);
        return Assigned::Yes;
    }
    if (typed[0] == '0') { // no customer's number: it is his telephone, or stands on his card
        const std::vector<ListedCustomer> callers = Customers_WithTelephone(typed);
        choice = callers.empty() ? HolderOf(typed, bill.RunningTotal) : CustomerChoice{AskWhich(callers)};
        if (!choice.Customer) return callers.empty() ? Assigned::NotFound : Assigned::Cancelled;
    }
    if (!choice.Customer) choice = Choose(sale, choice.Card);
    if (!choice.Customer) return Assigned::Cancelled;
    if (choice.OpensAccount) {
        sale.Event.KeyId = choice.Customer;
        Screen_GoTo(sale.Event, Screens::CustomerAccount);
        return Assigned::OpensAccount;
    }

    CCustomerCursor customer;
    if (!customer.Read(choice.Customer)) return Assigned::NotFound;
    if (!TakeCustomer(bill, customer, choice.Card)) return Tell(SaleSays::BillFull), Assigned::DiscountDoesNotFit;
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (sale.Event.CurScreen == Screens::Payment) return Assigned::Yes; // it has its own keys, and names him itself
    SaleStatus::ShowCustomer(customer.Name);
    if (sale.Event.KeyLayerPanel) Keypad_DrawLayout(*sale.Event.KeyLayerPanel, KeyPage::Last);
    return Assigned::Yes;
}

Assigned Reg_AssignCustomer(Sale& sale) {
    const bool isPaid = Bill_IsPaidExactly(sale.Bill);
    const Assigned assigned = Assign(sale);
    if (isPaid) Bill_PayWhatIsDue(sale.Bill); // also when he was the wrong one
    return assigned;
}

void Bill_ForgetCustomer(TrackRecord& bill) {
    bill.Customer = 0;
    bill.PromotionCard = bill.Points = bill.CardPoints = 0;
    bill.VatOverride = NoVat;
    bill.AskEmployee = 0;
    std::ranges::fill(bill.EmployeeName, '\0');
    std::ranges::fill(bill.EmployeeInfo, '\0');
}

bool Bill_IsForRegular(const TrackRecord& bill) {
    return AnyRow(bill, [](const TrackRow& row) { return CameWithCustomer(row) || CameWithEarlierCustomer(row); });
}

void Customer_RemoveFromBill(Sale& sale) {
    if (sale.Bill.Customer) Remove(sale);
}

bool Fidelity_IsCovered(TrackRecord& bill) {
    if (!bill.PaysByParts) ReturnPointsBeyondDeposit(bill);
    return Fidelity_HasPoints(bill);
}

bool Fidelity_HasPoints(TrackRecord& bill, int aboutToGo) {
    if (bill.PaysByParts) return true; // the first part has taken the points for all
    const int row = FindPointsSpent(bill);
    auto balance = row >= 0 ? Card_FetchBalance(bill.PromotionCard) : std::nullopt;
    if (!balance) return true;
    balance->Points = static_cast<uint16_t>(std::max(balance->Points - aboutToGo, 0));
    const auto discount = static_cast<int32_t>(bill.Row[row].Amount);
    if (Fidelity_Discount(bill.PromotionCard, *balance, discount) >= discount) return true;
    DropRow(bill, row);
    bill.Changed = 1;
    Track_Recompute(bill);
    return false;
}

bool Fidelity_OfferDiscount(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    auto& kept = sale.Entry.KeepsPoints; // by the receipt the card machine has taken the full amount
    if (kept.Card == bill.PromotionCard && kept.Total == bill.RunningTotal) return true;
    const bool areSpent = FindPointsSpent(bill) >= 0 || TableScreen_SpendsPointsOf(bill.PromotionCard);
    if (bill.PaysByParts || areSpent) return true; // once for all who share the bill
    if (bill.RowCount + 2 >= RowRoom) {
        Tell(SaleSays::BillFull);
        return false;
    }
    const auto payFor = [&](int32_t amount) {
        const auto balance = Card_FetchBalance(bill.PromotionCard);
        return balance ? Fidelity_Discount(bill.PromotionCard, *balance, amount) : 0;
    };
    // VAT comes on top of what is left. What was paid in advance would be change, or a tip; a voucher's rest is lost.
    const int32_t paid = Track_SumDeposits(bill) + SumPaidForGood(bill);
    const int32_t discount = payFor(bill.RunningTotal - bill.AddedVat - paid);
    if (discount <= 0) return true;
    if (!Confirm(DiscountFound, {Stringx("|E", {discount})})) {
        if (bill.PaidTotal) kept = {bill.PromotionCard, bill.RunningTotal};
        return true;
    }
    if (payFor(discount) < discount) { // they were spent elsewhere while he was asked
        Bill_TellPayments(PaymentCheck::CheckPayments);
        return false;
    }

    const int32_t due = Bill_Due(bill), owed = Bill_Payable(bill);
    const auto isOfPercentage = [](const TrackRow& row) { return Is(row, RowType::Subtotal) && Row_IsForBill(row); };
    if (!Is(bill.Row[0], RowType::Subtotal) && !AnyRow(bill, isOfPercentage))
        AddMarked(bill, {.Quantity = 1}, LineKind::Subtotal, 0);
    const LineOrder line{.Record = BillItem::Discount,
                         .Quantity = FidelityDiscount, // whose name it bears
                         .Price = static_cast<uint32_t>(discount)};
    if (AddMarked(bill, line, LineKind::Promotion, RowMark::Discount) == LineRequest::AtEnd) return true;

    const int32_t saved = owed - Bill_Payable(bill);
    int32_t tooMuch = TakeOffPrepaidCards(bill, std::clamp(saved - due, 0, saved));
    const int payment = FindRowBack(bill, RowTypes{RowType::Payment});
    if (payment < 0 || Payment_WasHandedOver(bill.Row[payment], due == 0)) tooMuch = 0;
    const bool covered = tooMuch == 0 || static_cast<int32_t>(bill.Row[payment].Amount) >= tooMuch;
    if (!covered) {
        Bill_TellPayments(PaymentCheck::CheckPayments);
        Bill_WithdrawPayments(bill);
    } else if (tooMuch) {
        Payment_SetAmount(bill.Row[payment], bill.Row[payment].Amount - static_cast<uint32_t>(tooMuch));
    }
    Track_Recompute(bill);
    return covered;
}
