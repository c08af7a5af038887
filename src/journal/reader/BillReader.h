// Documents of the journal as the bills that they were.
#pragma once

#include "data/bill/TrackRecord.h"
#include "journal/Journal.h"
#include "journal/JournalRecords.h"

// What becomes of the records behind a round's head: what was taken back from a table, and all rows of a voided bill.
enum class OrderLog : uint8_t {
    Left,
    Events, // into the bill's log
    Rows    // of voided bills; of the others they are left out
};

struct JournalDocEntry {
    Journal Store = Journal::Main;
    TrackRecord Bill{};                      // knows its heading (JournalPosition) and its end (ClosingRecord) there
    JournalEvent Event = JournalEvent::Bill; // also of offered bills: their service mode tells
    bool NoDocumentNumber = false;
    bool Settled = true; // in cash or on the customer's account
    bool OnAccount = false;
};

// A whole transaction with the number of its opening record.
JournalDocEntry Journal_ReadRecords(std::span<const JournalRecord>, uint32_t opening, OrderLog = OrderLog::Left);
