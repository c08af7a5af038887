/*
 * Answers without keeping a list of vouchers: none was read, adding succeeds, withdrawing fails,
 * and each code is NoTicket.
 */
#include "customers/cards/TicketCheck.h"
#include "customers/cards/UsedTickets.h"

const UsedTicket& UsedTickets_LastRead() {
    static const UsedTicket none{};
    return none;
}
bool UsedTickets_AddLastRead() { return true; }
bool UsedTickets_Withdraw(const UsedTicket&) { return false; }
ReadTicket Ticket_Check(const Stringx&) { return {}; }
