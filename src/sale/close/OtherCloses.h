// Bills that are closed elsewhere than on the sales screen.
#pragma once

#include "data/bill/TrackRecord.h"
#include "sale/screen/Sale.h"

struct DocumentRecord;

// A bill, or a part of it, that was paid at the payment screen or at another till. Zero: it may be closed.
enum class SettledCheck : uint8_t { Fine = 0, NeedsCustomer = 1, NotPaid = 16, NoDocument = 30 };
SettledCheck SettledClose_CheckDocument(const TrackRecord&);

struct SettledClose {
    bool CountsItems = true; // the first part of a bill brings the items of all
    bool Prints = true;
    TrackRecord* Booked = nullptr; // gets the bill as it went into the books
};
SettledCheck Bill_CloseSettled(TrackRecord&, const SettledClose&); // payments and customer are gone afterwards

bool Track_CloseFromTerminal(TrackRecord&, uint16_t document); // asked by a handheld; false: the bill is still open

bool Reg_CloseOnServerKey(Sale&); // a counter sale is taken back by the server; false: refused or failed

void Reg_EraseOrder(Sale&); // voids the whole bill and begins a new one
