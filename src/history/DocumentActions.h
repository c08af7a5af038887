// What is done to a closed document, here or at the server. False: nothing has changed.
#pragma once

#include "data/bill/PaymentChange.h"
#include "history/ListedDocuments.h"

bool Document_SetPaid(ListedDocument&, bool paid);
bool Document_ChangePayments(ListedDocument&, const PaymentChange&);
bool Document_TakeBack(const ListedDocument&, uint16_t waiter); // and prints the cancellation; see Cancellation_Of
