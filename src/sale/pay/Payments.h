// Money on a bill: payment keys, change, the check before it is closed.
#pragma once

#include "sale/screen/Sale.h"

enum class PaymentResult : uint8_t { Nothing = 0, Added = 1, Cancelled = 2, TooMuch = 16 };
PaymentResult Bill_AddPayment(Sale&); // with the payment of the key

bool Bill_PayEnteredAmount(Sale&); // typed in front of a document key; false: it does not cover what is due
bool Bill_ComputeChange(Sale&);    // false: there is none
bool Bill_AddChangeRows(Sale&);    // the change slip as a discount; false: the bill is full

// Whether the bill may be closed with the document; what is still due is entered as paid. The message tells why not.
struct PaymentCheck {
    bool Ready;
    uint16_t Message = 0; // 0: there is nothing to say
};
PaymentCheck Bill_CheckPayments(Sale&, uint16_t document);
void Bill_TellPayments(const PaymentCheck&);

bool Track_SettleDrinkCards(TrackRecord&); // what a drink card was not used up for is charged; false: there is none
bool Promo_Apply(Sale&);                   // false: the choice among promotions was cancelled
