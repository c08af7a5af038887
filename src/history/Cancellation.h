// Takes closed documents back, in all books that this till keeps. What a power cut interrupts is finished at the next
// start.
#pragma once

#include "core/Hook.h"
#include "core/sync/Sync.h"
#include "journal/reader/Lookup.h"

// A server tells the till that issued it, which keeps a copy: what was sold, and what cancels it.
inline Hook<void, const TrackRecord&, const TrackRecord&> TellIssuer;

inline Lock OneCorrection; // a sale is taken back, or its payments change

// With its payments of now: another till may have changed them since it was read. Nothing: it is no sale any more.
std::optional<TrackRecord> Journal_SoldNow(const Held&, const JournalDocEntry& read);

struct Cancellation {
    uint16_t Operator;
    uint32_t Number = 0; // of the document that cancels, given by another till; else it is the next one of this till
    bool PrinterReady = false;
    bool IsSellersToCount = false; // the till that takes it back has no fiscal printer
};

// The bill tells why (its reason, or that it was moved to another document) and which till asks.
TrackRecord Cancellation_Of(const TrackRecord& sold, const Cancellation&);

// The journal doesn't tell which rows count in the stock. Shares: of items that several parts of a split bill show.
void Track_FindStockItems(TrackRecord&, bool withShares);

// The entry's bill becomes the document that cancels. False: it is no sale any more, or nothing could be signed.
bool Journal_CancelDocument(JournalDocEntry&, const Cancellation&);
bool Cancellation_Finish(); // at start, when the books are open; false: a book still can't be written

enum class DocumentAction : char { Find, Cancel = 'F', MarkPrinted = 'P' };
struct DocumentRequest {
    DocumentAction Action = DocumentAction::Find;
    bool Printed = false;  // MarkPrinted
    uint8_t Reason = 0;    // of the cancellation
    bool Moved = false;    // to another document
    uint8_t Terminal = 0;  // that the document counts for
    Cancellation Cancel{}; // the rest of it
};
// Gives the document, or the one that cancels it. Nothing: there is none, or it stays as it was.
std::optional<TrackRecord> Journal_FindAndApply(Journal, const DocumentId&, const DocumentRequest&);
