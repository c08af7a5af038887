// Takes closed documents back.
#pragma once

#include "journal/reader/BillReader.h"

struct Cancellation {
    uint16_t Operator;
    uint32_t Number = 0; // of the document that cancels, 0: none
    bool Prints = false;
    bool PrinterReady = false;
};

// The bill tells why: its reason, or that it was moved to another document. Its marked rows alone when some are marked.
void Giornale_CancelDocument(JournalDocEntry&, const Cancellation&);
