// Closes the bill on the sales screen with a document: a receipt, an invoice, or a pre-bill that leaves it open.
#pragma once

#include "sale/screen/Sale.h"

constexpr uint16_t NoDocument = 0x8000; // the bill is booked, but nothing is printed

enum class Finalised : uint8_t {
    No = 0, // refused, and said so; or paid, and on its way to the printer
    Yes = 1,
    AskSeat = 2 // the server wants to know more
};

struct FinaliseOptions {
    bool WaitForPaper = false; // from the pick list: also when the server prints
    bool KeepBill = false;     // the caller goes on with it
};

Finalised Bill_Finalise(Sale&, uint16_t document, FinaliseOptions = {});

bool Bill_AddTruncationRows(TrackRecord&);  // takes off what is above the smallest coin; false: nothing, or no room
void Bill_ComputeCommissions(TrackRecord&); // of those who sold its rows
void Bill_ShowLastTotals(int32_t amount);   // what a guest pays who was served in two bills
