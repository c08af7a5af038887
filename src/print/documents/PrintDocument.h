// Bills on paper: the one way there for receipts, invoices, pre-bills and the orders of the kitchen.
#pragma once

#include "print/ports/Printing.h"

struct TrackRecord;

// What is printed of a bill. 1 to 20 are its document types, by the number of their record.
enum class DocumentCode : uint8_t {
    LastType = 20,
    HeadOnly = 232, // heading and number: the guest can ask for the rest later
    Cancellation = 234,
    Refund = 237,
    CounterTicket = 241, // for the desk where the guest fetches what was sold
    CancelledOrder = 242,
    OrderCopy = 244, // the whole order, on the printer for copies
    ChangeSlip = 246,
    OrderReprint = 247,
    TakenBack = 248, // what the kitchen need not make any more
    Order = 254      // what the kitchen has not got yet
};

// Prints the rows as they stand in the bill and waits for the paper. Orders go to every kitchen printer that the rows
// name, all at once; the bill then knows which rows each of them has. Numbers are counted by whoever closes the bill.
PrintOutcome Print_Document(TrackRecord&, DocumentCode);

// How the journal's document that takes a sale back is printed: as a refund, or as the cancellation of another one.
DocumentCode Document_TakingBack(const TrackRecord&);

// The document as text: with the commands of a handheld's printer, or plain for a file.
std::string Document_Text(const TrackRecord&, PrinterType, DocumentCode);
std::string TakenBack_Text(const TrackRecord&); // what its guests sent back or never got, for a file
