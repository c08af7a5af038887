// Meal vouchers that were paid with today: none is taken twice.
#pragma once

#include "core/Types.h"

#include <functional>
#include <set>

struct [[gnu::packed]] UsedTicket {
    uint32_t Serial;
    uint32_t Value : 17;
    uint32_t Series : 4;    // the company that has issued it
    uint32_t Year : 4;      // last digit
    uint32_t IsPaid : 1;    // the bill that has it is closed
    uint32_t Till : 6;      // of a server the client that has read it, else 0; once paid the till of its document
    uint32_t Date : 20;     // of use
    uint32_t Document : 12; // once paid the end of what tells it from others

    static constexpr size_t KeySize = 8; // as tills send it
};
static_assert(sizeof(UsedTicket) == 12 && alignof(UsedTicket) == 1);

bool UsedTickets_Load(const Path&); // those of earlier days are forgotten; false: the file can't be written
bool UsedTickets_Has(const UsedTicket&);
bool UsedTickets_Add(UsedTicket);             // as used today; false: it is used already, or could not be noted
bool UsedTickets_Withdraw(const UsedTicket&); // its payment is voided; false: it was not in the list
void UsedTickets_Settle(UsedTicket);          // its bill is closed
// Those that paid the document, but for some with these values. False: it could not be noted.
bool UsedTickets_GiveBack(uint32_t till, uint32_t document, std::multiset<uint32_t> stillPay);
void UsedTickets_Forget(const std::function<bool(const UsedTicket&)>& isGone); // of those whose bills weren't closed
