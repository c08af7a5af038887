/*
 * Changes the money on a prepaid card and prints the receipt, either here or through a server.
 * Card_ApplyOperation fetches the balance, which becomes the receipt's earlier state, and goes on
 * to ApplyAtServer when the till is linked, else to ApplyHere. Card_Operate books without printing
 * and returns two short signatures; ShortSignature_Pack makes a number of one, and Letters turns
 * such a number back into text.
 */
#include "customers/cards/CardOperations.h"
#include "customers/CustomerMessages.h"
#include "customers/Slip.h"
#include "customers/cards/CardPrints.h"
#include "customers/cash/CashMovements.h"
#include "data/records/Cards.h"
#include "data/system/Role.h"
#include "link/Requests.h"
#include "link/protocol/AskOnce.h"
#include "platform/Trouble.h"

namespace {

Stringx Letters(uint32_t packed) { return std::string_view(reinterpret_cast<const char*>(&packed), sizeof packed); }

void PrintBoth(CardReceipt receipt) {
    if (!CardReceipt_Print(receipt)) return;
    receipt.IsCopy = true;
    CardReceipt_Print(receipt);
}

// Without a receipt nothing is booked. But the customer gets it last: whatever becomes of the till, it is true.
bool ApplyHere(const CardReceipt& receipt, const CardBooking& booking) {
    if (!SlipPrinter_IsReady()) return false;
    if (!CashMovement_BookOnCard(receipt.Card, booking, StatSite::Till)) return Tell(CustomerSays::Failure), false;
    PrintBoth(receipt);
    return true;
}

// Receipt and balance are copies: the server is sent the balance with the booking applied, while
// receipt.Before keeps the earlier one.
bool ApplyAtServer(CardReceipt receipt, const CardBooking& booking, CardBalance balance) {
    CardBalance_Apply(balance, booking);
    const auto signatures = [&] {
        const WaitBox box(CustomerSays::Wait);
        // The amount travels in 24 bits, so a negative one is cut to the low end of its two's
        // complement: -1 goes as 0xFFFFFF.
        return PosLink_CardCharge({receipt.Card, booking.Waiter, static_cast<uint32_t>(booking.Amount) & 0xFFFFFF,
                                   static_cast<uint8_t>(booking.Operation)},
                                  balance);
    }();
    if (!signatures) return Tell(CustomerSays::Failure), false;
    // A reload is also booked in this till's cash, and AskedOnce_Booked depends on that booking;
    // other operations skip the step. The receipt is printed in either case, as the server has
    // accepted the charge.
    if (booking.Operation != CardOperation::Reload ||
        CashMovement_BookCardCharge(CashMovement_Make(booking.Waiter, booking.Amount, CardChargeLabel)))
        AskedOnce_Booked();

    receipt.Signatures = ShortSignatures{Letters(signatures->First), Letters(signatures->Second)};
    PrintBoth(receipt);
    return true;
}

} // namespace

std::optional<CardBalance> Card_FetchBalance(uint16_t number) {
    if (!Till_IsClient()) return Card_Balance(number);
    // A client sends the card's code from its own records, so a card missing there gives nothing
    // and the server isn't asked.
    CCardCursor card;
    CardBalance balance{};
    if (!card.Read(number) || !PosLink_CardRequest(balance, number, Text(card.Record.Code))) return {};
    return balance;
}

uint16_t Card_FreeNumber(uint16_t from) {
    const auto hasMoney = [](uint16_t number) {
        if (!Till_IsClient()) return Card_MoneyLeft(number) != 0;
        CardBalance left{};
        return PosLink_CardRequest(left, number, "") && left.Amount != 0;
    };
    CCardCursor free;
    // With cards 1 and 2 in use and money left on 3, a start at 1 returns 4.
    for (; free.FindFree(from); from = free.Number + 1)
        if (!hasMoney(free.Number) && !CCardCursor().Read(free.Number)) return free.Number; // others add some meanwhile
    LastTrouble = Trouble::NoRoom;
    return 0;
}

bool Card_ApplyOperation(CardOperation operation, uint16_t card, uint16_t waiter, int32_t amount) {
    const auto before = Card_FetchBalance(card);
    if (!before) return Tell(CustomerSays::Failure), false;
    const CardBooking booking{operation, amount, waiter, Setup().PosNumber};
    const CardReceipt receipt{operation, card, waiter, before->Amount, amount};
    return Till_Linked() ? ApplyAtServer(receipt, booking, *before) : ApplyHere(receipt, booking);
}

std::optional<ShortSignatures> Card_Operate(uint16_t number, const CardBooking& booking, const MoneyRequest& request) {
    return CCardCursor().Read(number) ? CashMovement_BookOnCard(number, booking, StatSite::Shop, request)
                                      : std::nullopt;
}

uint32_t ShortSignature_Pack(const Stringx& letters) {
    uint32_t packed = 0;
    letters.CopyToBuffer(reinterpret_cast<char*>(&packed), sizeof packed, '\0');
    return packed;
}
