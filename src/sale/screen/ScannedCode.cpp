/*
 * Works out what a text from a reader stands for and sets off what belongs to it. Reg_ScannedCode
 * tries the readings in a fixed order: a card whose payment row is marked, a ticket, a card on
 * record, and last a plain code told by its first digits. Tickets, coupons, tables and sign-ons
 * are not carried out here but posted as commands to the same screen, with their values in the
 * command or in sale.Entry. Such an entry has to be reset before it is filled, and then left alone
 * for the command.
 */
#include "sale/screen/ScannedCode.h"

#include "bill/Chronology.h"
#include "bill/TrackPayments.h"
#include "core/CheckDigits.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluCursor.h"
#include "data/keys/Commands.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Cards.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/input/Touch.h"
#include "gui/screen/Screen.h"
#include "sale/order/ItemEntry.h"
#include "sale/order/LineKeys.h"
#include "sale/order/PriceBarcode.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleStatus.h"
#include "sale/screen/SalesPage.h"
#include "zones/Screens.h"

namespace {

bool Post(Sale& sale, Command command, uint16_t keyId, uint32_t value = 0, uint8_t arg = 0) {
    Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(command), arg, keyId, value);
    return true;
}

void ShowCard(Sale& sale, uint16_t card) {
    sale.Event.CardNumber = card;
    Screen_GoTo(sale.Event, Screens::CardBalance);
}

bool TakeTicket(Sale& sale, const ReadTicket& ticket) {
    if (ticket.State == TicketState::Expired) return Refuse(sale, KeySays::VoucherExpired);
    if (ticket.State == TicketState::UsedToday) return Refuse(sale, KeySays::VoucherUsed);
    if (Bill_Due(sale.Bill) <= 0) return RefusePayment(sale);
    Reg_ResetEntry(sale.Event, sale.Entry); // a number typed before is no part of what it is worth
    sale.Entry.Price = ticket.Ticket.Value;
    sale.Entry.MealVoucher = 1;
    return Post(sale, Command::MealVoucher, 0, 0, ticket.Ticket.Series);
}

// The holder is handed over in the event's KeyId, which loses the key it held. The entry is
// cleared as well, so PayWithCard fills in its payment after this call, not before.
bool AssignHolder(Sale& sale, const CCardCursor& card) {
    sale.Event.KeyId = card.Record.Holder;
    Reg_ResetEntry(sale.Event, sale.Entry); // what was typed before names nobody
    return Reg_AssignCustomer(sale) == Assigned::Yes;
}

bool UseFunctionCard(Sale& sale, const CCardCursor& card) {
    // A team's card opens its own bill: it isn't the guest of the one in hand.
    const bool isAtOther = sale.Event.CurScreen == Screens::Sales && (sale.Bill.RowCount || IsTableBill(sale.Bill));
    if (card.Record.Holder && isAtOther && Macro_StartFor(card.Record.Holder, card.Record.Function)) return true;
    if (card.Record.Holder) AssignHolder(sale, card);
    OrderView_Refresh(sale);
    return Post(sale, Command::Macro, card.Record.Function);
}

// Tries the cards on a copy, so the bill itself stays as it is. If they cover a due of 1500 in
// full, the copy is left with 0 and the answer is true; if they cover 1000, 500 is still due and
// another card may pay.
bool IsLeftToOtherCards(const TrackRecord& bill) {
    if (!bill.CardIndex) return false;
    TrackRecord paid = bill;
    Track_PayWithCards(paid, Card_Credit);
    return Bill_Due(paid) <= 0;
}

// The balance is fetched before the holder is assigned, so a failed fetch leaves the bill with the
// customer it had. A card with less than 1 on it still names its holder, but its balance is shown
// instead of a payment being added.
bool PayWithCard(Sale& sale, const CCardCursor& card) {
    TrackRecord& bill = sale.Bill;
    if (Track_FindCardPayment(bill, card.Number) >= 0) return false;
    // Else the bill would name this holder, and have his discount, but the one whose card was read before would pay.
    if (IsLeftToOtherCards(bill)) return Refuse(sale, KeySays::PaidAlready);
    if (sale.Entry.Number || sale.Entry.PriceTaken) // some cash, which the guest would pay once more
        return Refuse(sale, SaleSays::NotNow, {Word("after the amount touch Cash")});
    const auto balance = Card_FetchBalance(card.Number);
    if (!balance) return Refuse(sale, SaleSays::Failure); // else the receipt would be paid in cash
    if (card.Record.Holder) AssignHolder(sale, card);
    if (balance->Amount < 1) {
        ShowCard(sale, card.Number);
        return false;
    }
    sale.Entry.Record = bill.CardIndex = card.Number;
    sale.Entry.Quantity = CardPayment;
    const bool added = LineAdded(Order_AddLineChecked(sale, LineKind::Payment));
    OrderView_Refresh(sale);
    if (added && sale.Event.CurScreen == Screens::Sales) ShowCard(sale, card.Number);
    return added;
}

bool SellWithCard(Sale& sale, const CCardCursor& card) {
    sale.Event.KeyId = card.Record.Function;
    if (Barcode_OnlyAsks(sale, card.Record.Function)) return true;
    CPluCursor item;
    const bool takesPrice = item.Read(card.Record.Function) && item.Record.OpenPrice;
    // For an item with an open price the number stays, to be that price. Otherwise it is a count:
    // a typed 3 goes to Reg_TakePieces and the number returns to 0, so it isn't used twice.
    if (sale.Entry.Number && !takesPrice) { // also where a number before a key is its price
        Reg_TakePieces(sale.Entry);
        sale.Entry.Number = 0;
    }
    return TellItem(sale, Reg_EnterPlu(sale));
}

bool UseFidelityCard(Sale& sale, const CCardCursor& card) {
    TrackRecord& bill = sale.Bill;
    const auto balance = Card_FetchBalance(card.Number);
    // Both are worked out first, because the next line overwrites the card's number and the offers
    // can change what is due.
    const bool isPaid = Bill_IsPaidExactly(bill), isOther = bill.PromotionCard && bill.PromotionCard != card.Number;
    sale.Event.CardNumber = bill.PromotionCard = card.Number;
    bill.CardPoints = balance ? balance->Points : 0;
    if (isOther || Promotions_TellsOffersForMembers(bill, card.Record.Rank)) Bill_EndCardOffers(bill, card.Record.Rank);
    if (!card.Record.Holder) SaleStatus::ShowCustomer(Stringx("|t", {card.Record.SecondText}));
    const bool isNamed = card.Record.Holder && AssignHolder(sale, card); // which gives him all that is his
    // Also reached when the card has a holder who could not be assigned.
    if (!isNamed) Bill_TakeCardOffers(bill);
    Bill_ReckonPromotions(bill);
    // A bill that was paid exactly has to stay so: if offers bring 2000 down to 1800, the payment
    // must follow or the two differ by 200.
    if (isPaid) Bill_PayWhatIsDue(bill);
    OrderView_Refresh(sale);
    return true;
}

bool UseCard(Sale& sale, const CCardCursor& card) {
    const CardType type = card.Record.Type;
    switch (type) {
    case CardType::Function: return UseFunctionCard(sale, card);
    case CardType::Order: return SellWithCard(sale, card);
    case CardType::Waiter: // where the waiter's key may be touched
        return card.Record.Holder ? Post(sale, Command::Operator, card.Record.Holder) : Refuse(sale, KeySays::NoCard);
    case CardType::CashLess:
    case CardType::Fidelity: break;
    }
    const bool used = type == CardType::CashLess ? PayWithCard(sale, card) : UseFidelityCard(sale, card);
    if (used) Chrono(sale.Bill, {ChronoCode::CardRead, static_cast<uint16_t>(type), card.Number});
    return used;
}

// Stops at the first character that is no digit: "12A4" gives 12, an empty text 0. The number must
// fit 32 bits; the callers here pass five characters at most.
uint32_t NumberIn(std::string_view text) {
    uint32_t number = 0;
    for (const char digit : text) {
        if (digit < '0' || digit > '9') break;
        number = number * 10 + digit - '0';
    }
    return number;
}

bool OpenTable(Sale& sale, std::string_view code) {
    constexpr size_t kindAt = 6, numberAt = 7, end = 12;
    if (code.size() <= numberAt) return false;
    // A character just below '0' becomes 255 in the cast, so one comparison with TrackKinds turns
    // away what lies on either side of the range.
    const uint32_t kind = static_cast<uint8_t>(code[kindAt] - '0');
    if (kind >= TrackKinds) return false;
    const uint32_t table = NumberIn(code.substr(numberAt, end - numberAt));
    // "199000100045" holds kind 1 and table 45, posted as 45 | 1 << 16 = 65581, which Reg_TrackKey
    // takes apart again. Five digits can reach 99999, but a number above 65535 would spill into
    // the kind.
    return table <= 0xFFFF && Post(sale, Command::Track, static_cast<uint16_t>(table), table | kind << 16);
}

bool SignOn(Sale& sale, std::string_view code) {
    constexpr size_t codeAt = 3, length = 9;
    if (code.size() < codeAt + length) return false;
    CWaiterCursor waiter;
    const uint16_t number = waiter.FindByCode(code.substr(codeAt, length));
    if (number == 0 || number == CWaiterCursor::NoKey) return false;
    Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Operator), 0, number, number);
    return true;
}

// The shop's own coupons carry their amount in front of the check digit.
uint32_t CouponAmount(std::string_view code) {
    constexpr size_t length = 13, amountAt = 7, digits = 5;
    // In "1900000002501" the five digits before the last are 00250, so the amount is 250. The
    // answer 0 means no coupon, whether the length, the check digit or the amount is the reason.
    return code.size() == length && Ean13_IsValid(code) ? NumberIn(code.substr(amountAt, digits)) : 0;
}

bool TakeCoupon(Sale& sale, uint32_t amount) {
    if (Coupons_ArePayments() && Bill_Due(sale.Bill) <= 0) return RefusePayment(sale);
    Reg_ResetEntry(sale.Event, sale.Entry); // what was typed before is no part of what it is worth
    sale.Entry.Number = amount;
    sale.Entry.DecimalState = Decimals::Two;
    sale.Entry.PointTyped = 1;
    Reg_SkipKeySequenceOnce();
    if (Coupons_AreDiscounts()) Post(sale, Command::FixedDiscount, PaymentCoupon, PaymentCoupon);
    if (Coupons_ArePayments()) Post(sale, Command::Payment, PaymentCoupon, PaymentCoupon);
    return true;
}

bool TakePlainCode(Sale& sale, std::string_view code) {
    // A table code ends here even if it can't be read, while a 198 code that names no waiter may
    // still be a coupon. Both come before the operator test, as signing on must work when nobody
    // is.
    if (code.starts_with("199")) return OpenTable(sale, code);
    if (code.starts_with("198") && SignOn(sale, code)) return true;
    if (sale.Bill.CurrentOperator == 0) return false;
    const uint32_t coupon = code.starts_with("19") ? CouponAmount(code) : 0;
    if (coupon) return TakeCoupon(sale, coupon);
    if (Barcode_ReadWeightPrice(sale)) return true;
    Reg_ResetEntry(sale.Event, sale.Entry);
    return Refuse(sale, KeySays::NoCard);
}

} // namespace

bool Coupon_Pays(std::string_view code) {
    const bool isCoupon = code.starts_with("190"); // others open a table, or sign a waiter on
    return Coupons_ArePayments() && isCoupon && CouponAmount(code) != 0;
}

bool Reg_CheckCardRow(Sale& sale) {
    const int row = FindRow(sale.Bill, [](const TrackRow& r) { return r.Marked && Payment_IsCard(r); });
    if (row < 0) return false;
    // With the mark gone, the same card read again passes this check and goes on to its ordinary
    // use.
    Track_Mark(sale.Bill, row, false);
    OrderView_Refresh(sale);
    ShowCard(sale, sale.Bill.Row[row].Item);
    return true;
}

bool Reg_ScannedCode(Sale& sale) {
    const Stringx code = sale.Event.CaptureText;
    CCardCursor card;
    const int paying = Track_FindCardPayment(sale.Bill, card.FindByCode(code)); // all else counts beside a touched one
    if (paying >= 0 && sale.Bill.Row[paying].Marked && Reg_CheckCardRow(sale)) return false;
    const ReadTicket ticket = Ticket_CheckInShop(code, Bill_Due(sale.Bill) > 0 && !sale.Bill.Training);
    if (ticket.State != TicketState::NoTicket) return TakeTicket(sale, ticket);
    if (TicketCode_Parse(code.View())) return Refuse(sale, SaleSays::Failure); // the server has not answered

    // A disabled card counts as unknown, and its text is tried as a plain code.
    if (!card.FindByCode(code) || card.Record.Disabled) return TakePlainCode(sale, code.View());
    if (sale.Bill.CurrentOperator == 0 && card.Record.Type != CardType::Waiter) return false;
    App_IdleWait();
    const bool used = UseCard(sale, card);
    // A pending command still needs what is in the entry. With none pending it is cleared, so that
    // a number typed before the card doesn't run into the next key.
    if (!sale.Event.PendingCode) Reg_ResetEntry(sale.Event, sale.Entry);
    return used;
}
