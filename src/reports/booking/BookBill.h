// A closed bill goes into the statistics: what was sold and by whom, taxes, payments, documents.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>
#include <vector>

struct BillStatistics {
    bool Settled = false;        // at the payment screen, where parts of a bill are booked one by one
    bool CountsItems = true;     // else only its payments
    int32_t Difference = 0;      // between what the parts of a bill were charged and the bill
    bool MayBeBookedYet = false; // the last run of the program began with it: it is counted unless it was
};

// All of it or nothing; training bills in statistics of their own. False: nothing was counted.
bool Statistics_BookBill(TrackRecord&, const BillStatistics& = {});

bool Statistics_BookVoidedBill(const TrackRecord&, bool mayBeBookedYet); // an open one that nobody pays

// Where guests pay one by one: after the last of them has paid, no bill tells of it any more. Once, also when the power
// went before the bill did.
bool Statistics_BookTakenBack(const TrackRecord&);

struct TakingBack {
    bool IsShareCounted = false; // with another part of its split bill
    uint32_t Mark = 0;           // see Statistics_Have
    uint32_t Number = 0;         // of the document that cancels it: the last one used; 0: it has none
    uint8_t Till = 0;            // out of whose drawer the guest gets his money
};
// The last bill is voided, or resumed when it is marked as reopened: its figures are taken back.
bool Statistics_TakeBackBill(const TrackRecord&, uint16_t waiter, const TakingBack& = {});

uint8_t Payment_Drawer(const TrackRow&, uint8_t closedAt); // the till where the money lies

// Another till's bill is taken back here: that till and the server have its figures, but this drawer gives the money.
// Asked again after a power cut, it gives it once.
bool Statistics_PayBack(const TrackRecord&);

// A till that was away has been paid for this open bill. What its guests had paid at others before lies in the drawers
// of those: they are counted, once, and their payments marked. Gives these tills; nothing: it could not be stored.
std::optional<std::vector<uint8_t>> Statistics_BookDeposits(TrackRecord&, uint8_t payer);

// Cash that another till took for an open bill is not on it any more: that till still has it, and the giver paid it
// back. Once, also when the power went before the bill was stored. Gives the tills whose drawers that changes; nothing:
// it could not be stored.
std::optional<std::vector<uint8_t>> Statistics_BookGivenBack(const TrackRecord& before, const TrackRecord& now,
                                                             uint8_t giver);

bool Statistics_ChangePayments(const TrackRecord& before, const TrackRecord& after, uint32_t mark);
