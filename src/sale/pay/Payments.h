// Money on a bill: payment keys and change.
#pragma once

#include "sale/screen/Sale.h"

#include <optional>

// PaidByCard: one that was read before covers the bill, so what was keyed is not needed.
enum class PaymentResult : uint8_t { Nothing = 0, Added = 1, Cancelled = 2, PaidByCard = 3, TooMuch = 16 };
PaymentResult Bill_AddPayment(Sale&); // with the payment of the key

void Bill_WithdrawPayments(TrackRecord&); // the guest pays anew; a deposit lies in the drawer

// Money and vouchers lie on the table: a discount makes the change larger, not what the guest has given.
bool Payment_WasHandedOver(const TrackRow&, bool isExact);

// Nobody has typed what a card pays that covers the bill: that is what its guest owes, also with a discount of which he
// thinks before the receipt, and no tip.
bool Bill_IsPaidExactly(const TrackRecord&);
void Bill_PayWhatIsDue(TrackRecord&);     // if it was
void Bill_ReckonPromotions(TrackRecord&); // the same with those that he gets for his card

int32_t Bill_DueInCash(const TrackRecord&); // cards that were read pay their part when the bill is closed
PaymentResult Bill_PayEnteredAmount(Sale&); // typed in front of a document key; Nothing: it does not cover what is due
int64_t Reg_CashGiven(const RegEntry&);     // what that is
bool Bill_SetSlipChange(TrackRecord&);      // false: nothing is given back as a slip
bool Bill_ComputeChange(Sale&);             // the same, and takes it off the bill where the shop wants that
// What is paid too much, less the tip and what vouchers leave; or what is due, negative.
int32_t Bill_MoneyBack(const TrackRecord&);
void Bill_KeepTips(TrackRecord&, int32_t tips); // as the guest wants it, also of what a card has paid too much
bool Bill_AddChangeRows(Sale&);                 // brings the bill to the amount typed; false: it is full

bool Bill_RefuseCash(Sale&, int64_t given, int32_t due); // always false

// Some shops take off what is below their smallest coin. It stands in rows of its own while a document is made; an open
// bill has none, or nothing could be taken back.
int32_t Bill_Due(const TrackRecord&); // what is still to be paid, without it
void Bill_AddTruncationRows(TrackRecord&);
void Bill_DropTruncationRows(TrackRecord&);

std::optional<int32_t> Card_Credit(uint16_t card); // what it can pay; nothing: it can't be confirmed
