// Other payments for a closed document, in all books that this till keeps. What a power cut interrupts is finished at
// the next start.
#pragma once

#include "data/bill/PaymentChange.h"
#include "journal/reader/BillReader.h"

bool Journal_ChangePayments(const JournalDocEntry&, const PaymentChange&); // false: nothing has changed
bool PaymentChange_Finish(); // at start, when the books are open; false: a book still can't be written
