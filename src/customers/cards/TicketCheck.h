// Meal vouchers, as a scanner reads them.
#pragma once

#include "core/Stringx.h"

enum class TicketState : uint8_t { NoTicket = 0, Valid = 1, Expired = 2, UsedToday = 3 };
struct ReadTicket {
    TicketState State = TicketState::NoTicket;
    uint8_t Company = 0;
    int32_t Value = 0;
};
ReadTicket Ticket_Check(const Stringx& code);
