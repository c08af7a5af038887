// A customer's data on the page on which they are typed.
#pragma once

#include "data/records/Customers.h"
#include "data/records/Waiters.h"

#include <map>

struct NewCustomer {
    enum { Left, Nameless, TableFull, Saved, CodeTaken } Outcome = Left;
    uint16_t Number = 0; // the new one, or who has the VAT number already
};
NewCustomer Customer_NewPage(const CWaiterCursor& by, const Stringx& email = "");

bool Customer_EditPage(CCustomerCursor&, const CWaiterCursor& by); // false: it was left; the cursor is as it was

using OldAccounts = std::multimap<Stringx, uint16_t>; // whose customers are gone, by their names
OldAccounts OldAccounts_Read();                        // takes a while: once for a whole sheet

// For a new customer: never that of somebody else's account. 0: none
uint16_t Customer_FreeNumber(const CustomerRecord&, const OldAccounts&, uint16_t from = 1);

// What the pages do with what was typed. Number 0: the first free one.
NewCustomer Customer_Add(const CustomerRecord&, uint16_t number);
bool Customer_Change(uint16_t number, const CustomerRecord&);
