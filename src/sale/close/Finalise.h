// Closes the bill on the sales screen with a document: a receipt, an invoice, or a pre-bill that leaves it open.
#pragma once

#include "sale/screen/Sale.h"

struct DocumentRecord;

constexpr uint16_t NoDocument = 0x8000; // the bill is booked, but nothing is printed

enum class Finalised : uint8_t {
    No = 0, // refused, and said so; or paid, and on its way to the printer
    Yes = 1,
    AskSeat = 2 // the server wants to know more
};

// Before anything is paid: a customer may have another total. False: the document needs one, and none was chosen.
bool Bill_AskCustomer(Sale&, uint16_t document);

// Who learns prints nothing else, and nobody else prints it. False: refused, and said so.
bool Document_FitsPractice(const TrackRecord&, const DocumentRecord&);
bool Document_HasKeyFor(const TrackRecord&, const DocumentRecord&); // where guests pay apart

// In place of one that the settings name: who learns prints his own.
uint16_t Document_For(const TrackRecord&, uint16_t named);

Finalised Bill_Finalise(Sale&, uint16_t document, bool keepBill = false); // kept: the caller goes on with the bill
