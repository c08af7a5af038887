/*
 * Lists closed documents from this till's journal and, on a client, merges in those its server
 * knows, then filters them and fetches their details. The server sends short summaries page by
 * page, and these become entries without rows, which ListedDocument_FetchRows fills from the
 * server's journal when they are needed. Document_AtServer and Document_StandsAtServer search the
 * same index for a single document. An index that could not be fetched whole counts as no answer,
 * which is not the same as an empty one.
 */
#include "history/ListedDocuments.h"

#include "data/bill/BillNumbers.h"
#include "data/records/Documents.h"
#include "data/system/Role.h"
#include "journal/reader/Lookup.h"
#include "journal/store/BillRecords.h"
#include "link/ServerLink.h"
#include "link/protocol/BookCommands.h"

#include <ranges>
#include <set>

namespace {

constexpr int MostTransactions = 1000;

// The first match wins, so the order is part of the meaning: a marked document shows D whatever
// else it is. Remote ones are decided early, since a summary tells nothing of reasons or offers.
char CapitalState(const ListedDocument& document) {
    const TrackRecord& bill = document.Bill;
    if (document.IsMarked) return 'D';
    if (document.IsRemote) return bill.Paid ? 'V' : 'E';
    if (bill.Reopened) return 'M';
    if (document.Event == JournalEvent::SpecialBill) return 'F';
    if (bill.ReasonIndex) return 'r';
    if (document.Event == JournalEvent::HotelCharge) return 'H';
    if (!document.IsSale()) return bill.ServiceMode == BillOffer::Self ? 'X' : 'L';
    if (bill.Paid) return 'I';
    if (bill.ServiceMode == BillOffer::Self) return 'A';
    if (bill.ServiceMode == BillOffer::Whole) return 'O';
    return bill.SplitParts ? 'C' : 'S';
}

// Till 32 comes as 0 in five bits. Compare tills through this, not by the raw field.
uint8_t TillOf(const Net::DocumentSummary& sale) { return sale.Terminal ? sale.Terminal : 32; } // it has five bits

ListedDocument JournalBrowserEntry_FromIndex(const Net::DocumentSummary& summary) {
    ListedDocument document;
    document.Event = JournalEvent{summary.Event};
    document.IsRemote = true;
    // A summary doesn't tell how it was paid, so Settled stays false until the rows are fetched.
    document.HasRows = document.Settled = false;
    TrackRecord& bill = document.Bill;
    bill.Number = summary.Number;
    bill.Kind = summary.Kind;
    bill.Waiter = summary.Waiter;
    bill.Terminal = bill.EntryTerminal = TillOf(summary);
    bill.Paid = summary.Paid;
    bill.RunningTotal = summary.Total;
    bill.OpenDate = summary.Date;
    // The summary has hours and minutes only: 1435 becomes 143500.
    bill.OpenTime = summary.OpenTime * 100u;
    if (summary.Type == HotelDocument) {
        bill.HotelOrderNumber = summary.CloseStamp;
    } else {
        bill.DocumentType = summary.Type;
        bill.CloseStamp = summary.CloseStamp;
        CDocumentCursor form; // tickets have the same numbers
        if (form.Read(summary.Type) && Document_IsInvoiceForm(form.Record)) bill.DocumentLetter = 'F';
    }
    bill.SplitId = summary.SplitId;
    bill.JournalPosition = summary.JournalPosition;
    return document;
}

using DocumentSummaries = std::vector<Net::DocumentSummary>;

// The values go to the server as numbers, so their order must stay.
enum class SalesListed : uint16_t { Standing, All };

// The oldest first. Nothing: the server doesn't answer.
std::optional<DocumentSummaries> FetchIndex(SalesListed sales) {
    DocumentSummaries index;
    for (uint16_t page = 0;; ++page) {
        const auto reply = Server().Ask<Net::DocumentIndex>({page, static_cast<uint16_t>(sales)});
        // Drops the pages already read too: a caller would take a partial list for the whole one.
        if (!reply) return {};
        std::ranges::copy(reply->Data, std::back_inserter(index));
        // A short page is the last. If the last one is just full, one more request brings an empty
        // page and ends the loop.
        if (reply->Data.size() < Net::DocumentIndex::PerPage) return index;
    }
}

std::optional<DocumentSummaries> PosLink_FetchJournalIndex() { // only sales, also to rooms
    auto index = FetchIndex(SalesListed::Standing);
    if (index)
        std::erase_if(*index, [](const Net::DocumentSummary& one) {
            return JournalEvent{one.Event} != JournalEvent::Bill &&
                   JournalEvent{one.Event} != JournalEvent::HotelCharge;
        });
    return index;
}

// Also its own that the power has kept out of its journal: the server has booked them.
void AddThoseOfTheServer(std::vector<ListedDocument>& list) {
    auto index = FetchIndex(SalesListed::All);
    if (!index) return;
    // The server doesn't name the cancellations, so that these would stand in the sum.
    std::erase_if(*index, [](auto& one) { return JournalEvent{one.Event} == JournalEvent::CancelledBill; });
    // The till is not part of the key, as only summaries of this till are looked up in it.
    std::set<std::pair<uint16_t, uint32_t>> own;
    for (const ListedDocument& document : list) own.emplace(document.Id().Type, document.Id().Number);
    // The index runs from the oldest, the list from the newest. The stable sort keeps this order
    // where date, time and origin are equal.
    for (const Net::DocumentSummary& summary : *index | std::views::reverse)
        if (TillOf(summary) != Setup().PosNumber || !own.contains({summary.Type, summary.CloseStamp}))
            list.push_back(JournalBrowserEntry_FromIndex(summary));
    // Journals know no seconds of what was sold, and each till has numbers of its own: of a minute, what was sold here
    // comes first.
    std::ranges::stable_sort(list, std::greater(), [](const ListedDocument& document) {
        return std::tuple(+document.Bill.OpenDate, Document_Time(document.Bill), !document.IsRemote);
    });
}

} // namespace

char ListedDocument::State() const {
    const char state = CapitalState(*this);
    // Capitals stand for table bills, small letters for counter sales.
    return IsTableBill(Bill) ? state : static_cast<char>(std::tolower(state));
}

bool DocumentFilter::Passes(const ListedDocument& document) const {
    using enum DocumentKinds;
    const TrackRecord& bill = document.Bill;
    if (Waiter && bill.Waiter != Waiter) return false;
    if (Kinds == DocumentKinds::Number) return bill.CloseStamp == this->Number;
    // Within this block plain Number is the enumerator, so the number looked for needs this->.
    // Searches by number or table return before the dates are compared.
    if (Kinds == Table) return bill.Number == this->Number;
    if (bill.OpenDate < From || bill.OpenDate > To) return false;
    if (Kinds == All) return true;
    const bool isOffer = bill.ServiceMode == BillOffer::Whole || bill.ReasonIndex;
    // Offers appear only under their own kinds: a paid sale with a reason has isOffer true, so it
    // fails for Paid and passes this test for Offered.
    if (!document.IsSale() || (bill.ServiceMode == BillOffer::Self) != (Kinds == SelfOffered) ||
        isOffer != (Kinds == Offered))
        return false;
    switch (Kinds) {
    case Paid: return bill.Paid;
    case NotPaid: return !bill.Paid;
    case Tables: return IsTableBill(bill);
    case Counter: return !IsTableBill(bill);
    // A remote entry without its rows is not Settled and so doesn't count as cash.
    case Cash: return document.Settled && !document.OnAccount;
    default: return true;
    }
}

std::vector<ListedDocument> JournalDocList_Load(Journal journal) {
    std::vector<ListedDocument> list;
    const std::vector<JournalDocEntry> own = JournalList_Fill(journal, MostTransactions);
    list.reserve(own.size());
    for (const JournalDocEntry& entry : own) list.push_back({entry});
    // The server's documents come on top of the 1000 of this till, and only for the main journal.
    if (Till_IsClient() && journal == Journal::Main) AddThoseOfTheServer(list);
    return list;
}

void ListedDocument_FetchRows(ListedDocument& document) {
    if (document.HasRows) return;
    const auto reply =
        Server().Ask<Net::FetchJournalDocument>({static_cast<uint8_t>(document.Store), document.Bill.JournalPosition});
    if (!reply || reply->Data.size() < sizeof(JournalRecord)) return;
    std::vector<JournalRecord> records(reply->Data.size() / sizeof(JournalRecord));
    std::memcpy(records.data(), reply->Data.data(), records.size() * sizeof(JournalRecord));
    // Records that don't end with a closing are no whole document. Then the entry is left as it
    // was, still without rows.
    if (records.back().Kind != JournalKind::Closing) return;
    // Replaces only the journal part, so IsMarked and IsRemote survive.
    static_cast<JournalDocEntry&>(document) = Journal_ReadRecords(records, 0, OrderLog::Rows);
    document.HasRows = true;
}

std::optional<TrackRecord> Document_AtServer(DocumentId id) {
    for (const Net::DocumentSummary& summary : FetchIndex(SalesListed::All).value_or(DocumentSummaries())) {
        if (TillOf(summary) != id.Terminal || summary.Type != id.Type || summary.CloseStamp != id.Number) continue;
        ListedDocument document = JournalBrowserEntry_FromIndex(summary);
        ListedDocument_FetchRows(document);
        // Must follow the fetching, which overwrites the whole bill.
        document.Bill.Reopened = 0; // as it was sold
        document.Bill.PaysByParts = document.Event == JournalEvent::SettledBill;
        return document.HasRows ? std::optional(document.Bill) : std::nullopt;
    }
    return {};
}

// An older server lists its newest documents only, and no room's. One that is older than all of its kind there may
// stand all the same.
std::optional<bool> Document_StandsAtServer(DocumentId id) {
    constexpr size_t surelyAll = 500;
    const auto index = PosLink_FetchJournalIndex();
    if (!index) return {};
    // Whether a document missing from the index is surely gone. A list of fewer than 500 counts as
    // complete.
    bool reachesBack = index->size() < surelyAll || id.Type == HotelDocument;
    for (const Net::DocumentSummary& sale : *index) {
        if (TillOf(sale) != id.Terminal || sale.Type != id.Type) continue;
        if (sale.CloseStamp == id.Number) return true;
        // A lower number of the same till and type proves that the list goes back far enough. If
        // 120 is sought and 118 is listed, 120 is gone; if a long list begins at 130, the answer
        // stays open.
        reachesBack |= sale.CloseStamp < id.Number;
    }
    return reachesBack ? std::optional(false) : std::nullopt;
}
