// The last look at how a bill is paid, before a document closes it.
#pragma once

#include "sale/screen/Sale.h"

// Most are the numbers of their messages.
enum class PaymentCheck : uint8_t {
    Ready = 0,
    NeedsCustomer = 1, // whose account it goes to
    AccountNeedsDocument = 23,
    NotPaid = 24,
    CardTooLow = 84,
    OtherPayments = 108, // beside that to the account
    CheckPayments = 209,
    OnlyDeposit = 253, // which its guest gets back
    NothingToPay = 254,
    Refused = 255 // there is nothing to say
};

PaymentCheck Bill_CheckPayments(Sale&, uint16_t document); // what is still due is entered as paid
bool Bill_IsWorthNothing(const TrackRecord&);              // what promotions or gifts make free has its price
bool Bill_HasOnlyIncluded(const TrackRecord&);             // dishes of a buffet, or tap water: nobody will pay them
void Bill_TellPayments(PaymentCheck);
void Bill_PayRest(Sale&, uint16_t payment); // whether it could be entered, the paid total tells

// For handhelds, where nobody can be asked
bool Track_IsComplete(TrackRecord);                // all has its parts, weight and price, also what is charged by time
bool Bill_SettleUnseen(TrackRecord&, bool isPaid); // what its guests owe; false: there is no room for it
bool Track_PayRestInCash(TrackRecord&);

void Bill_SettleDrinkCards(TrackRecord&);  // guests have drunk for what they pay: a happy hour comes off first
bool Promo_Apply(Sale&, bool pays = true); // false: the choice among promotions was cancelled, or they have no room
