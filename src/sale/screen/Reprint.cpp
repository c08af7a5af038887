// What the waiter sold last, once more on paper.
#include "data/bill/TrackRecord.h"
#include "data/system/Role.h"
#include "fiscal/paper/DuplicatePaper.h"
#include "journal/reader/Lookup.h"
#include "link/ServerLink.h"
#include "link/protocol/BookCommands.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleKeys.h"

namespace {

std::optional<TrackRecord> LastSoldHere(uint16_t waiter) {
    const auto last = Journal_FindLastSaleOfWaiter(Journal::Main, waiter);
    return last ? std::optional(last->Bill) : std::nullopt;
}

// Perhaps at another till. The server lists the sales of all of them, the oldest first.
std::optional<TrackRecord> LastSoldInShop(uint16_t waiter) {
    constexpr uint16_t withShares = 1; // of guests who paid one by one
    std::optional<Net::DocumentSummary> last;
    for (size_t page = 0, listed = Net::DocumentIndex::PerPage; listed == Net::DocumentIndex::PerPage; page++) {
        const auto reply = Server().Ask<Net::DocumentIndex>({static_cast<uint16_t>(page), withShares});
        if (!reply) return LastSoldHere(waiter);
        for (const Net::DocumentSummary& sold : reply->Data) {
            const JournalEvent event{sold.Event};
            const bool isPaid = event == JournalEvent::Bill || event == JournalEvent::SettledBill;
            if (sold.Waiter == waiter && isPaid) last = sold;
        }
        listed = reply->Data.size();
    }
    if (!last) return std::nullopt;
    constexpr uint8_t lastTill = 32; // has no room in the list
    TrackRecord bill{};
    bill.Terminal = last->Terminal ? last->Terminal : lastTill;
    bill.DocumentType = last->Type;
    bill.CloseStamp = last->CloseStamp;
    return bill;
}

} // namespace

bool Reg_ReprintLastDocument(Sale& sale) {
    const uint16_t waiter = sale.Bill.CurrentOperator;
    const auto last = Till_IsClient() ? LastSoldInShop(waiter) : LastSoldHere(waiter);
    if (!last) return Refuse(sale, KeySays::NoData);
    Reg_ResetEntry(sale.Event, sale.Entry);
    return JournalBrowser_PrintDuplicate(*last, waiter);
}
