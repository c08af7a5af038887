// Bills that are closed elsewhere than on the sales screen, or not at all.
#pragma once

#include "data/bill/TrackRecord.h"
#include "print/ports/Printing.h"
#include "sale/screen/Sale.h"

// A bill, or a part of it, that was paid at the payment screen or at another till.
enum class SettledCheck : uint8_t { Fine = 0, NeedsCustomer = 1, NotPaid = 16, NotPrinted = 30 };
SettledCheck SettledClose_CheckDocument(const TrackRecord&);

struct SettledClose {
    bool Prints = true;
    TrackRecord* Booked = nullptr; // gets the bill as it went into the books
    PrintOutcome* Paper = nullptr; // gets what became of the document, or why it can't be printed
};
SettledCheck Bill_CloseSettled(TrackRecord&, const SettledClose&); // payments and customer are gone afterwards

// Asked by a handheld or another till. False: the bill is still open, also after a pre-bill.
bool Track_CloseFromTerminal(TrackRecord&, uint16_t document, TrackRecord* rest = nullptr); // stays open in its place

bool Reg_CloseOnServerKey(Sale&); // what was sold over the counter is taken back; false: refused or failed

void Reg_EraseOrder(Sale&);       // voids the whole bill and begins a new one
bool Bill_VoidHere(TrackRecord&); // in this till's own books, without a message; false: it is open as before
