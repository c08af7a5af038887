// Records that the transactions of bills and of events have in common.
#pragma once

#include "data/bill/TrackRecord.h"
#include "journal/store/Transaction.h"

void Journal_BuildHeading(JournalTransaction&, const TrackRecord&, JournalStamp closed);
void Journal_BuildVatRecords(JournalTransaction&, const TrackHeader&);
void Journal_BuildCardRecords(JournalTransaction&, JournalKind, uint16_t card,
                              int32_t amount); // CardPayment or BillCard
bool Journal_BuildSlotPayment(JournalTransaction&, uint16_t waiter, uint16_t quantity, int32_t amount);

// What only the rows tell.
struct BillMarks {
    int32_t OnAccount = 0; // paid by charging the customer
    uint32_t SlipChange = 0;
    bool PaidFlag = true; // without a card
    bool HasEvents = false;
    bool NoDocumentNumber = false;
};
// Adds the tail; the answer is for Commit.
JournalClosing Journal_BuildClosing(JournalTransaction&, const TrackRecord&, const BillMarks&, JournalEvent,
                                    uint32_t period);

// Marks the copy of a journal that is fetched.
bool Journal_WriteDownloadMark(const Held&, Journal, const Path& copy, const Stringx& text);
