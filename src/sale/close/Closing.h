// The steps that all ways to close a bill share.
#pragma once

#include "journal/Journal.h"
#include "print/ports/Printing.h"

struct DocumentRecord;
struct TrackRecord;

struct Booking {
    JournalMode Mode = JournalMode::Bill;
    bool Settled = false;        // at the payment screen, where parts of a bill are booked one by one
    bool CountsItems = true;     // else only its payments
    int32_t Difference = 0;      // between what the parts of a bill were charged and the bill
    bool MayBeBookedYet = false; // it was on its way when the power went: a book that has it is left as it is
};

// Journal, statistics, customer's account, cards: the one road into the books, for training bills into theirs. False:
// not all of them have it, and it must be booked again with MayBeBookedYet.
bool BookBill(TrackRecord&, Booking);
bool Books_AreReady(const TrackRecord&); // asked before anything of a bill is printed; says what is missing

enum class KitchenTicket : uint8_t { Cancelled = 242, Reprint = 247, TakenBack = 248, Order = 254 };
PrintOutcome SendToKitchen(TrackRecord&, KitchenTicket);
