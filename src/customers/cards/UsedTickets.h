// Meal vouchers that were paid with today: none is taken twice.
#pragma once

#include "core/Types.h"

struct [[gnu::packed]] UsedTicket {
    uint32_t Serial;
    uint32_t Value : 17;
    uint32_t Series : 4;
    uint32_t Year : 4; // last digit
    uint32_t : 7;
    uint32_t Date; // of use
};
static_assert(sizeof(UsedTicket) == 12 && alignof(UsedTicket) == 1);

const UsedTicket& UsedTickets_LastRead();     // the voucher that was read last
bool UsedTickets_AddLastRead();               // as used today; false: not saved
bool UsedTickets_Withdraw(const UsedTicket&); // its payment is voided; false: it was not in the list
