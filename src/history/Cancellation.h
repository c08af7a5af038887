// Takes closed documents back, in all books that this till keeps. What a power cut interrupts is finished at the next
// start.
#pragma once

#include "journal/reader/BillReader.h"

struct Cancellation {
    uint16_t Operator;
    uint32_t Number = 0; // of the document that cancels, given by another till; else it is the next one of this till
    bool PrinterReady = false;
};

// The bill tells why (its reason, or that it was moved to another document) and which till asks.
TrackRecord Cancellation_Of(const TrackRecord& sold, const Cancellation&);

// The entry's bill becomes the document that cancels. False: it is no sale any more, or nothing could be signed.
bool Journal_CancelDocument(JournalDocEntry&, const Cancellation&);
void Cancellation_Finish(); // at start, when the books are open
