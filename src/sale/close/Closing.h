// The steps that all ways to close a bill share.
#pragma once

#include "journal/Journal.h"
#include "print/ports/Printing.h"

struct DocumentRecord;
struct TrackRecord;

constexpr uint16_t VoidedBill = 242; // as a document type: the bill was voided as a whole

// Journal, customer's account, cards, statistics: the one road into the books, for training bills into theirs. False:
// not all of them have it. Whoever tries again says so: a book that has the bill is then left as it is.
bool BookBill(TrackRecord&, bool again);
const char* Books_Missing(const TrackRecord&); // null: all are there
bool Books_AreReady(const TrackRecord&);       // asked before anything of a bill is printed; says what is missing

enum class CloseStep : uint8_t { Refused, NotPrinted, NotBookedYet, Done }; // the first two leave the bill open
struct CloseResult {
    CloseStep Reached;
    PrintOutcome Paper{PrintResult::Printed};
    bool IsClosed() const { return Reached >= CloseStep::NotBookedYet; }
};

// With the document that the bill names: number, signature, paper, books. No messages: other tills may have asked.
// The drawer is the caller's, since it takes its time.
CloseResult Bill_CloseHere(TrackRecord&, TrackRecord* rest = nullptr); // of some rows: the rest replaces the open bill
CloseResult Bill_HandOut(TrackRecord& printed, TrackRecord& open);     // a pre-bill: the open one is stored as it is
void Bill_SetTold(TrackRecord& open, const TrackRecord& printed);      // the pre-bill has told and signed all so far

enum class KitchenTicket : uint8_t { Cancelled = 242, Reprint = 247, TakenBack = 248, Order = 254 };
PrintOutcome SendToKitchen(TrackRecord&, KitchenTicket);
// What was taken back, and what is new. What a printer didn't print is due again.
PrintOutcome Kitchen_SendNews(TrackRecord&);
PrintOutcome Kitchen_SendOrder(TrackRecord&); // of a stored bill, with a copy for whoever hands the order out
Stringx Kitchen_Names(uint32_t printers);     // of a bill that is not on all of them
void Kitchen_TellUnheard(uint32_t printers);  // of a voided bill, which nobody sends again
