// A closed document was paid otherwise than it says.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>
#include <vector>

struct [[gnu::packed]] PaymentChangeHead {
    uint16_t Waiter;
    int32_t Due;
    int32_t OldChange, OldSlipChange, OldTips;
    int32_t NewChange, NewSlipChange, NewTips;
};
static_assert(sizeof(PaymentChangeHead) == 30 && alignof(PaymentChangeHead) == 1);

struct [[gnu::packed]] PaymentChangeLine {
    uint16_t OldPayment;
    int32_t OldAmount;
    uint16_t NewPayment; // 0: the same
    int32_t NewAmount;

    uint16_t Payment() const { return NewPayment ? NewPayment : OldPayment; }
    bool Changes() const { return Payment() != OldPayment || NewAmount != OldAmount; }
};
static_assert(sizeof(PaymentChangeLine) == 12 && alignof(PaymentChangeLine) == 1);

struct PaymentRecord PaymentOfLine(uint16_t number); // empty: it was erased

int32_t Change_Given(const TrackRecord&); // in money, without the tip; also of a bill that the journal gives back

struct PaymentChange {
    static PaymentChange Of(const TrackRecord&, uint16_t waiter); // that changes nothing yet
    static std::optional<PaymentChange> Parse(Bytes);
    Buffer Serialise() const;

    void Settle(); // change and tips, after a line has changed

    // The bill with these payments. Nothing: it was paid otherwise, or an account or a card would have to change.
    std::optional<TrackRecord> AppliedTo(const TrackRecord&) const;

    PaymentChangeHead Head;
    std::vector<PaymentChangeLine> Lines; // one for each payment row
};
