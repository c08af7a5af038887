// Payment rows of a bill. Payment 1 is cash, payment 2 the customer's account.
#pragma once

#include "data/bill/TrackRecord.h"

#include <functional>
#include <optional>

int Track_FindCardPayment(const TrackRecord&, uint16_t card); // -1: none
bool Track_HasPayment2(const TrackRecord&);
int32_t Track_SumPayment2(const TrackRecord&);
int32_t Track_PaidForGood(const TrackRecord&); // without what is only promised
int32_t Track_SumDeposits(const TrackRecord&); // of it, what was stored with the bill
bool Track_PaymentRowsBelowLimit(const TrackRecord&);

bool Payment_IsMoney(const TrackRow&); // that comes in: not what games have won, an account owes or a card had on it
void Payment_SetAmount(TrackRow&, uint32_t amount);  // and what was counted of a foreign currency
void Track_SignPayments(TrackRecord&, uint8_t till); // what is new lies in its drawer
void Track_DropPaymentRows(TrackRecord&);            // payment begins anew
void Track_DropPromised(TrackRecord&); // prepaid cards and the account are charged when the bill is closed
void Track_DropPayment2Rows(TrackRecord&);
void Track_DropEmptyPayments(TrackRecord&); // the others are added to what is paid

// A document adds what is missing: cash, and the rounding. Those rows are marked, so that they go when it isn't issued,
// also when the till has lost its power or its server meanwhile.
struct ClosingRows {
    std::ptrdiff_t Payments, Roundings;
};
ClosingRows Track_CountClosingRows(const TrackRecord&);
void Track_MarkAdded(TrackRecord&, ClosingRows keyed); // all but the first so many
bool Track_DropAdded(TrackRecord&);                    // false: there are none

// What the guest's payments leave to be given back as a slip; nothing: he gets money.
std::optional<int32_t> Track_SlipChange(const TrackRecord&);

bool Track_TopUpFirstPayment(TrackRecord&);  // false: there is none
bool Track_ReduceOverpayment2(TrackRecord&); // off the account; false: that is not enough

// Rounding stands in rows of its own before the payments: a subtotal, and a discount or surcharge of these records.
struct RoundingRecords {
    uint16_t Discount, Surcharge;
};
void Track_RoundBy(TrackRecord&, int32_t change, RoundingRecords);
void Track_BringTo(TrackRecord&, int32_t total, RoundingRecords); // VAT and percentages follow what was added
void Track_DropRounding(TrackRecord&, RoundingRecords);           // of the seat that pays

// Payment with stored-value cards. What is left on a card is asked for through the function; nothing: the card can't be
// confirmed, and the payment stops there.
using CardCredit = std::function<std::optional<int32_t>(uint16_t card)>;
enum class CardResult : uint8_t { NotConfirmed = 0, NotCovered = 1, Covered = 2, NothingDue = 3 };
CardResult Track_PayWithCards(TrackRecord&, const CardCredit&);             // fills rows without an amount
CardResult Track_RedistributeCardPayments(TrackRecord&, const CardCredit&); // after the bill has changed
