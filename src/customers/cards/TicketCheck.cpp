/*
 * Reads meal voucher codes and ties the vouchers to the payment rows of bills. Ticket_Check parses
 * a code and keeps the voucher in LastRead; Ticket_PayWithLastRead writes it into a row, from
 * which TicketOf rebuilds it later for settling or withdrawing. To register or withdraw a voucher,
 * a client turns to its server, another till to its own list. The later steps pass over payment
 * rows that lack the mark IsVoucher looks for.
 */
#include "customers/cards/TicketCheck.h"

#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "data/bill/Rows.h"
#include "data/bill/TrackRecord.h"
#include "data/system/Role.h"
#include "link/Requests.h"
#include "link/protocol/BookCommands.h"

namespace {

thread_local UsedTicket LastRead{};

// Of the characters from first to last, as far as they are digits.
uint32_t NumberAt(std::string_view code, size_t first, size_t last) {
    return static_cast<uint32_t>(Stringx(code.substr(first, last - first + 1)).ToLong());
}

bool IsVoucher(const TrackRow& row) { return Is(row, RowType::Payment) && row.NoZeroPrice; }

UsedTicket TicketOf(const TrackRow& payment) {
    UsedTicket ticket{};
    ticket.Serial = payment.VoucherSerial;
    // Value comes back from the row's amount and is part of the key in the list, so a row whose
    // amount differs from the voucher's value would not find its entry.
    ticket.Value = payment.Amount;
    // Extra holds the series in its low four bits and the year from bit 8 on: series 3 and year 5
    // are 3 | 5 << 8 = 1283.
    ticket.Series = payment.Extra & 15;
    ticket.Year = payment.Extra >> 8 & 15;
    return ticket;
}

// Each kind of document is numbered by itself, and all begin with 1. Only the end of the mark is kept.
uint32_t MarkOf(const TrackRecord& closed) {
    constexpr uint32_t apart = 300; // more than most tills make of one kind in a day
    // Stamp 12 with document type 14 gives 12 + 4200 = 4212, of which a 12-bit field keeps 4212 -
    // 4096 = 116.
    return closed.CloseStamp + closed.DocumentType * apart;
}

void WithdrawAtServer(const UsedTicket& ticket) {
    // The first eight bytes hold serial, value, series and year, which is what the list compares.
    PosLink_MealVoucher(Net::MealVoucher::Withdraw, BytesOf(ticket).first(UsedTicket::KeySize), false);
}

} // namespace

std::optional<UsedTicket> TicketCode_Parse(std::string_view code) {
    constexpr size_t length = 24;
    if (code.size() != length) return {};
    UsedTicket ticket{};
    ticket.Serial = NumberAt(code, 0, 8);
    ticket.Value = NumberAt(code, 11, 15);
    ticket.Series = code[16] & 15;
    ticket.Year = code[23] & 15;
    // The check digits at 17 and 18 are the remainder modulo 97 of the sum of the other groups:
    // serial 123, value 500, series 1, year 5 and zeros elsewhere make 629, and 629 % 97 = 47.
    const uint32_t others = NumberAt(code, 9, 10) + NumberAt(code, 19, 21) + static_cast<uint32_t>(code[22] - '0');
    const uint32_t sum = ticket.Serial + ticket.Value + ticket.Series + ticket.Year + others;
    return sum % 97 == NumberAt(code, 17, 18) ? std::optional(ticket) : std::nullopt;
}

bool TicketCode_CheckYear(const UsedTicket& ticket, uint32_t today) {
    const uint32_t year = today / 10000 % 10, month = today / 100 % 100, own = ticket.Year;
    // The year is a single digit, so its neighbours wrap round modulo 10: on 300110 the year is 0
    // and a voucher of 9 still passes, on 291210 it is 9 and one of 0 passes already.
    return own == year || (month == 1 && year == (own + 1) % 10) || (month == 12 && own == (year + 1) % 10);
}

ReadTicket Ticket_Check(const Stringx& code) {
    const auto ticket = TicketCode_Parse(code.View());
    if (!ticket) return {};
    LastRead = *ticket;
    if (!TicketCode_CheckYear(*ticket, Date_TodayYYMMDD())) return {TicketState::Expired, *ticket};
    return {UsedTickets_Has(*ticket) ? TicketState::UsedToday : TicketState::Valid, *ticket};
}

ReadTicket Ticket_CheckInShop(const Stringx& code, bool pays) {
    ReadTicket read = Ticket_Check(code);
    if (read.State == TicketState::NoTicket || !Till_IsClient()) return read;
    const Bytes letters{reinterpret_cast<const uint8_t*>(code.CStr()), code.Length()};
    // The server's answer replaces the local state, even Expired or UsedToday. What counts from
    // the local check is that the code could be parsed.
    read.State = static_cast<TicketState>(PosLink_MealVoucher(Net::MealVoucher::Register, letters, !pays));
    return read;
}

bool Ticket_PayWithLastRead(TrackRow& payment) {
    payment.NoZeroPrice = 1;
    payment.VoucherSerial = LastRead.Serial;
    payment.Extra = LastRead.Series | LastRead.Year << 8;
    return Till_IsClient() || UsedTickets_Add(LastRead); // a server keeps the list for its tills
}

// A server has noted it when it was read; a till by itself notes it with the row.
void Ticket_WithdrawUnpaid(const TrackRecord& bill) {
    const auto pays = [](const TrackRow& row) { return IsVoucher(row) && row.VoucherSerial == LastRead.Serial; };
    if (Till_IsClient() && !AnyRow(bill, pays)) WithdrawAtServer(LastRead);
}

void Ticket_WithdrawPayments(const TrackRecord& bill) {
    for (const TrackRow& row : Rows(bill)) {
        if (Row_IsOfPayer(bill, row)) Ticket_WithdrawPayment(row);
    }
}

void Ticket_SettlePayments(const TrackRecord& bill) {
    for (const TrackRow& row : Rows(bill)) {
        if (!IsVoucher(row)) continue;
        UsedTicket ticket = TicketOf(row);
        ticket.Till = bill.EntryTerminal;
        ticket.Document = MarkOf(bill);
        UsedTickets_Settle(ticket);
    }
}

bool Ticket_GiveBackPayments(const TrackRecord& closed, const std::multiset<uint32_t>& stillPay) {
    return UsedTickets_GiveBack(closed.EntryTerminal, MarkOf(closed), stillPay);
}

void Ticket_ForgetLost(uint8_t client) {
    // Serials on the stored bills are gathered first, because a voucher on one of them is still in
    // use though not yet paid.
    std::set<uint32_t> onBills; // serial numbers
    for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) {
        TrackRecord bill{};
        if (!Track_Load(open.Kind, open.Number, bill)) continue;
        for (const TrackRow& row : Rows(bill))
            if (IsVoucher(row)) onBills.insert(row.VoucherSerial);
    }
    UsedTickets_Forget(
        [&](const UsedTicket& ticket) { return ticket.Till == client && !onBills.contains(ticket.Serial); });
}

void Ticket_WithdrawPayment(const TrackRow& payment) {
    if (!IsVoucher(payment)) return;
    const UsedTicket ticket = TicketOf(payment);
    if (Till_IsClient())
        WithdrawAtServer(ticket);
    else
        UsedTickets_Withdraw(ticket);
}
