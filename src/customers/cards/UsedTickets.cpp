/*
 * Keeps today's used meal vouchers in a set that is guarded by one lock and mirrored in a file.
 * After loading, changes are made on a copy, which Replace writes and then puts in place. A
 * voucher is added as unpaid and later settled with its till and document, unless it is withdrawn
 * or forgotten; a settled one can still be given back. UsedTickets_Load has to come first, as it
 * sets the path.
 */
#include "customers/cards/UsedTickets.h"

#include "core/DateTime.h"
#include "core/Stringx.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"

#include <algorithm>
#include <tuple>

namespace {

struct ByCode {
    // Date, till and document are left out, so a voucher rebuilt from a bill row finds its entry.
    // The plus signs make plain values, as the references make_tuple takes can't bind to
    // bit-fields.
    static auto KeyOf(const UsedTicket& t) { return std::make_tuple(+t.Serial, +t.Series, +t.Value, +t.Year); }
    bool operator()(const UsedTicket& a, const UsedTicket& b) const { return KeyOf(a) < KeyOf(b); }
};
using Tickets = std::set<UsedTicket, ByCode>;

constexpr uint32_t NotPaidYet = 0xFFF; // in place of a document

Lock Guard; // the server asks for its tills
Tickets Used;
Path ListFile;

bool Replace(const Held&, Tickets next) {
    Buffer file;
    for (const UsedTicket& ticket : next) file.insert(file.end(), BytesOf(ticket).begin(), BytesOf(ticket).end());
    // The file goes first: if it can't be written, Used stays as it was. With an empty path the
    // list lives in memory alone.
    if (!ListFile.IsEmpty() && !File_Replace(ListFile, file)) return false;
    Used = std::move(next);
    return true;
}

} // namespace

bool UsedTickets_Load(const Path& path) {
    const Held held(Guard);
    ListFile = path;
    Used.clear();
    const auto file = File_Read(path);
    for (size_t at = 0; file && at + sizeof(UsedTicket) <= file->size(); at += sizeof(UsedTicket)) {
        UsedTicket ticket{};
        std::copy_n(file->data() + at, sizeof ticket, RoomOf(ticket).begin());
        if (ticket.Document == 0) ticket.IsPaid = 1; // by an older program, which didn't tell: it must not come back
        if (ticket.Date == Date_TodayYYMMDD()) Used.insert(ticket);
    }
    // Rewritten if entries were dropped or a piece was left at the end: of 30 bytes, two entries
    // of 12 are read, and 24 differs from 30.
    return (file && file->size() == Used.size() * sizeof(UsedTicket)) || Replace(held, Used);
}

bool UsedTickets_Has(const UsedTicket& ticket) {
    const Held held(Guard);
    return Used.contains(ticket);
}

bool UsedTickets_Add(UsedTicket ticket) {
    const Held held(Guard);
    ticket.Date = Date_TodayYYMMDD();
    ticket.Document = NotPaidYet;
    Tickets next = Used;
    return next.insert(ticket).second && Replace(held, std::move(next));
}

void UsedTickets_Settle(UsedTicket ticket) {
    const Held held(Guard);
    ticket.Date = Date_TodayYYMMDD();
    ticket.IsPaid = 1;
    Tickets next = Used;
    // insert would keep an entry with the same key, so the old one has to go first.
    next.erase(ticket);
    next.insert(ticket);
    Replace(held, std::move(next));
}

bool UsedTickets_GiveBack(uint32_t till, uint32_t document, std::multiset<uint32_t> stillPay) {
    const Held held(Guard);
    UsedTicket paid{};
    paid.Document = document; // as much of it as is kept
    const auto isFree = [&](const UsedTicket& ticket) {
        if (!ticket.IsPaid || ticket.Till != till || ticket.Document != paid.Document) return false;
        // Each value in stillPay spares one voucher: with {500} and two matching vouchers of 500,
        // the first is kept and the second given back.
        return stillPay.extract(ticket.Value).empty();
    };
    Tickets next = Used;
    return std::erase_if(next, isFree) == 0 || Replace(held, std::move(next));
}

void UsedTickets_Forget(const std::function<bool(const UsedTicket&)>& isGone) {
    const Held held(Guard);
    Tickets next = Used;
    if (std::erase_if(next, [&](const UsedTicket& ticket) { return !ticket.IsPaid && isGone(ticket); }))
        Replace(held, std::move(next));
}

bool UsedTickets_Withdraw(const UsedTicket& ticket) {
    const Held held(Guard);
    Tickets next = Used;
    return next.erase(ticket) && Replace(held, std::move(next));
}
