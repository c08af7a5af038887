// The numbers of the documents: receipts, invoices and the like each count for themselves.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

// The next number of a document, claimed until the object ends: who else wants one waits, but no lock is held while a
// printer prints. A twin of the document counts along. A till that waits for its server prints for others meanwhile, on
// the same thread: it has no number for them then, and they try again.
class DocumentNumber {
public:
    explicit DocumentNumber(uint16_t document);
    ~DocumentNumber();
    DocumentNumber(const DocumentNumber&) = delete;
    DocumentNumber& operator=(const DocumentNumber&) = delete;

    uint32_t Value() const { return Number; } // 0: no such document, or this thread has it already
    // The document has it, or that of a printer which counts for itself. If it is signed, also on a full disk.
    bool Use(uint32_t given = 0, bool isSigned = false);
    bool GiveBack(); // there is no such document after all

private:
    const uint16_t Document, Twin;
    uint32_t Number = 0;
    bool IsClaimed = false;
};

void DocCounters_Load(); // a document without a number begins with 1
bool DocCounters_AreLost();
// They go on behind the last number that each document is known to have had; none is lowered.
bool DocCounters_Raise(const std::function<uint32_t(uint16_t document)>& lastOf);
uint32_t DocCounters_Get(uint16_t document);
bool DocCounters_Set(uint16_t document, uint32_t next);
bool DocCounters_Reset(); // all begin with 1 again

// A copy for the day on which this disk breaks: no backup has the numbers since the last closing.
void DocCounters_CopyTo(const Path& copy); // where it lags behind
void DocCounters_RaiseFrom(const Path& copy);
// The disk may have been put back as it was some days ago. True: then the sales since are missing.
bool DocCounters_FollowNewer(const Path& copy);
