// Meal vouchers, as a scanner reads them.
#pragma once

#include "core/Stringx.h"
#include "customers/cards/UsedTickets.h"

#include <optional>

struct TrackRow;

enum class TicketState : uint8_t { NoTicket = 0, Valid = 1, Expired = 2, UsedToday = 3 };
struct ReadTicket {
    TicketState State = TicketState::NoTicket;
    UsedTicket Ticket{};
};

std::optional<UsedTicket> TicketCode_Parse(std::string_view code); // nothing: no voucher has this code
bool TicketCode_CheckYear(const UsedTicket&, uint32_t today);      // they are good from December to January

ReadTicket Ticket_Check(const Stringx& code);                  // against the list of this till
ReadTicket Ticket_CheckInShop(const Stringx& code, bool pays); // a server notes it at once, if it pays

// The voucher that was read last on this thread pays: its row remembers it. False: it has been used meanwhile.
bool Ticket_PayWithLastRead(TrackRow&);
void Ticket_WithdrawPayment(const TrackRow&); // it can be used again, if the row was paid with one
void Ticket_WithdrawPayments(const struct TrackRecord&);
void Ticket_WithdrawUnpaid(const struct TrackRecord&); // the one that was read last, if its payment was refused
void Ticket_SettlePayments(const struct TrackRecord&); // of a bill that is closed
// Of one that is cancelled, or was paid otherwise: then some with these values still pay. False: to be tried again.
bool Ticket_GiveBackPayments(const struct TrackRecord&, const std::multiset<uint32_t>& stillPay = {});
// The power took the sale that a till had in its hand, and the guest still has his voucher. 0: this till itself.
void Ticket_ForgetLost(uint8_t client = 0);
