/*
 * Searches a journal backwards, newest transaction first, for documents by number, table, waiter
 * or time, and turns the hits into entries through Journal_ReadRecords. The searches by content
 * hand Journal_Walk a callback that sees one transaction and its opening number and answers
 * whether to go on. A transaction is read by place: the opening in front, the heading or the
 * event's own record at index 1, the closing at the back. FindNewest looks through one journal,
 * while FindOfTable goes on from the main one into its closed copies under a single lock.
 */
#include "journal/reader/Lookup.h"
#include "bill/BillName.h"
#include "core/file/Folder.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "journal/store/Maintenance.h"

#include <ranges>

namespace {

// Gives the first record of the kind, or nothing when the transaction has none. R must be the type
// that belongs to the kind, as the cast relies on the caller for it.
template<class R> std::optional<R> Find(std::span<const JournalRecord> transaction, JournalKind kind) {
    const auto found = std::ranges::find(transaction, kind, &JournalRecord::Kind);
    if (found == transaction.end()) return {};
    return As<R>(*found);
}

// What a transaction was stands in its closing record, so the span must not be empty.
JournalEvent EventOf(std::span<const JournalRecord> transaction) {
    return static_cast<JournalEvent>(As<JournalClosing>(transaction.back()).Event);
}

bool IsSale(JournalEvent event) {
    return event == JournalEvent::Bill || event == JournalEvent::OfferedBill || event == JournalEvent::SelfOfferedBill;
}

// Shares count where the last sale of a waiter or table is sought, but MatchOf takes IsSale alone
// and passes them over.
bool IsSaleOrShare(JournalEvent event) { return IsSale(event) || event == JournalEvent::SettledBill; }

// Numbers of one terminal and type only grow: behind a lower one the document can't come any more.
enum class Match { Other, Found, Passed };
// Made for a walk backwards: with 120 wanted, 125 is Other and the walk goes on, while 118 is
// Passed and ends it.
Match Compare(uint32_t number, uint32_t wanted) {
    return number == wanted ? Match::Found : number < wanted ? Match::Passed : Match::Other;
}

Match MatchOf(std::span<const JournalRecord> transaction, const DocumentId& id) {
    const JournalEvent event = EventOf(transaction);
    if (id.Type == HotelDocument) { // its numbers begin anew each year
        // A lower number proves nothing here, so the answer is never Passed, and a missing charge
        // costs a walk to the journal's start. The terminal isn't compared.
        const auto charge = Find<JournalHotelCharge>(transaction, JournalKind::HotelCharge);
        const bool isIt = event == JournalEvent::HotelCharge && charge && charge->Number == id.Number;
        return isIt ? Match::Found : Match::Other;
    }
    const auto document = Find<JournalDocument>(transaction, JournalKind::Document);
    // Terminal and type must agree before the numbers are compared, otherwise a low number of
    // another terminal would end the search too early.
    if (!IsSale(event) || !document || document->Terminal != id.Terminal || document->Type != id.Type)
        return Match::Other;
    return Compare(document->Number, id.Number);
}

bool IsListed(JournalEvent event) {
    switch (event) {
    case JournalEvent::SettledCopy:
    case JournalEvent::AccountOperation:
    case JournalEvent::CardCharge:
    case JournalEvent::Attendance:
    case JournalEvent::PaymentList:
    case JournalEvent::OpenBills:
    case JournalEvent::CashMovement: return false;
    // An event that isn't named above shows up in the lists.
    default: return true;
    }
}

// The date decides first, then the time. An equal moment is not before, so a transaction opened at
// the very stamp of the bill is still looked at.
bool IsBefore(std::span<const JournalRecord> transaction, const TrackHeader& closed) {
    const auto opening = As<JournalOpening>(transaction.front());
    return std::pair<uint32_t, uint32_t>(opening.Date, opening.Time) <
           std::pair<uint32_t, uint32_t>(closed.StampDate, closed.StampTime);
}

// The main one, and the copies that each closing of it leaves.
std::vector<Path> NewestJournals() {
    std::vector<Path> journals{Journal_Path(Journal::Main)};
    const Path folder = journals[0].FolderPart();
    const std::vector<FolderEntry> closed = Folder_Entries(folder + "\\EJ_*.raw", Look::Files);
    // The reversal puts the newest copy first, counting on a listing from old to new. FindOfTable
    // needs this order, because it opens no further file once it has met an older transaction.
    for (const FolderEntry& copy : closed | std::views::reverse) journals.push_back(copy.Full());
    return journals;
}

template<class P>
std::optional<JournalDocEntry> FindOfTable(uint8_t kind, uint16_t table, JournalStamp opened, P isWanted) {
    const auto isIt = [&](std::span<const JournalRecord> records) {
        // The closing repeats when the table was opened. Date and time must both be equal, which
        // keeps earlier and later guests of the same table apart.
        const JournalStamp begun = As<JournalClosing>(records.back()).Opened;
        if (!isWanted(EventOf(records)) || begun.Date != opened.Date || begun.Time != opened.Time) return false;
        // Read only after the event has fitted, since other events keep a different record at
        // index 1.
        const auto heading = As<JournalHeading>(records[1]);
        return heading.TrackKind == kind && IsSameOrPart(heading.Track, table);
    };
    std::optional<JournalDocEntry> found;
    bool isOlder = false; // than the table's guests
    const auto look = [&](uint32_t opening, std::span<const JournalRecord> records) {
        if (isIt(records)) found = Journal_ReadRecords(records, opening);
        // Compares dates alone, so transactions of the opening day itself never count as older.
        // The flag doesn't end the walk of the present file, it only keeps the next ones from
        // being opened.
        isOlder |= As<JournalOpening>(records.front()).Date < opened.Date;
        return found ? Walk::Stop : Walk::Go;
    };
    // Held across all files, so that the list of copies and their contents belong together for the
    // whole search.
    const Held held(JournalLock);
    for (const Path& path : NewestJournals())
        if (!found && !isOlder) Journal_Walk(held, path, Direction::Backward, look);
    return found;
}

// How a transaction matches tells whether to look further back.
template<class M> std::optional<JournalDocEntry> FindNewest(Journal journal, M matchOf) {
    std::optional<JournalDocEntry> found;
    Journal_Walk(journal, Direction::Backward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        const Match match = matchOf(records);
        if (match == Match::Found) found = Journal_ReadRecords(records, opening);
        // Found and Passed both end the walk, but only Found has filled the result.
        return match == Match::Other ? Walk::Go : Walk::Stop;
    });
    // Journal_ReadRecords sees only the records and can't know which journal they came from.
    if (found) found->Store = journal;
    return found;
}

// For the lists and the search by number, which also want the rows of voided bills. FindNewest
// leaves them out.
JournalDocEntry EntryOf(Journal journal, std::span<const JournalRecord> records, uint32_t opening) {
    JournalDocEntry entry = Journal_ReadRecords(records, opening, OrderLog::Rows);
    entry.Store = journal;
    return entry;
}

} // namespace

DocumentId DocumentId_Of(const TrackHeader& closed) {
    // A hotel order number goes before the document's own. Otherwise CloseStamp serves as the
    // document number, which MatchOf compares with the journal's.
    if (closed.HotelOrderNumber) return {closed.EntryTerminal, HotelDocument, closed.HotelOrderNumber};
    return {closed.EntryTerminal, closed.DocumentType, closed.CloseStamp};
}

// An erased bill has no number: its history is found by the time when it was opened, perhaps days before.
uint32_t Document_Time(const TrackHeader& closed) {
    // The division drops the last two digits: 143059 becomes 1430.
    return (closed.StampDate ? closed.StampTime : closed.OpenTime) / 100;
}

std::vector<JournalDocEntry> JournalList_Fill(Journal journal, int transactions) {
    std::vector<JournalDocEntry> list;
    // Without this a count of 0 would go to -1 at the first transaction, miss the test for 0 and
    // run on through the journal.
    if (transactions <= 0) return list;
    Journal_Walk(journal, Direction::Backward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        if (IsListed(EventOf(records))) list.push_back(EntryOf(journal, records, opening));
        // Counts what was walked, not what was listed: of 10 transactions with 3 card charges, 7
        // entries come back.
        return --transactions == 0 ? Walk::Stop : Walk::Go;
    });
    return list;
}

std::vector<JournalDocEntry> JournalList_WithNumber(Journal journal, uint32_t number) {
    std::vector<JournalDocEntry> list;
    Journal_Walk(journal, Direction::Backward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        const auto document = Find<JournalDocument>(records, JournalKind::Document);
        if (document && document->Number == number && IsListed(EventOf(records)))
            list.push_back(EntryOf(journal, records, opening));
        // Goes on after a hit, as other terminals and document types may have used the same
        // number.
        return Walk::Go;
    });
    return list;
}

std::optional<JournalDocEntry> Journal_FindDocument(Journal journal, const DocumentId& id) {
    return FindNewest(journal, [&](std::span<const JournalRecord> records) { return MatchOf(records, id); });
}

std::optional<JournalDocEntry> Journal_ReadEntryAt(const Path& path, Journal journal, uint32_t heading) {
    const Held held(JournalLock);
    // The heading follows its opening record directly, so the opening lies one before it.
    const uint32_t opening = heading - 1;
    uint32_t first = opening;
    const auto records = JournalView(path).TransactionFrom(first);
    // TransactionFrom may move first. If it no longer equals the opening, the given number was not
    // that of a heading, and nothing is returned.
    if (records.empty() || first != opening) return {};
    JournalDocEntry entry = Journal_ReadRecords(records, opening, OrderLog::Rows);
    entry.Store = journal;
    return entry;
}

// A position alone doesn't prove that the same document still stands there, so type and number are
// compared as well.
bool Journal_StillHas(Journal journal, const TrackRecord& read) {
    const auto there = Journal_ReadEntryAt(Journal_Path(journal), journal, read.JournalPosition);
    return there && there->Bill.DocumentType == read.DocumentType && there->Bill.CloseStamp == read.CloseStamp;
}

std::optional<JournalDocEntry> Journal_FindLastSaleOfWaiter(Journal journal, uint16_t waiter) {
    return FindNewest(journal, [&](std::span<const JournalRecord> records) {
        // The event is tested first, because only then is the record at index 1 read as a heading.
        // A waiter without a sale costs the whole walk.
        const bool isHis = IsSaleOrShare(EventOf(records)) && As<JournalHeading>(records[1]).Waiter == waiter;
        return isHis ? Match::Found : Match::Other;
    });
}

std::optional<JournalClosing> Journal_FindSince(uint32_t transaction, JournalEvent event, Journal journal) {
    std::optional<JournalClosing> found;
    Journal_Walk(journal, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
        const auto closing = As<JournalClosing>(records.back());
        // The given transaction itself still counts: with 40, number 40 is examined and 39 ends
        // the walk. The newest fitting closing wins.
        if (closing.Number < transaction) return Walk::Stop;
        if (EventOf(records) == event) found = closing;
        return found ? Walk::Stop : Walk::Go;
    });
    return found;
}

std::optional<JournalDocEntry> Journal_FindLastSaleOfTable(uint8_t kind, uint16_t table, JournalStamp opened) {
    return FindOfTable(kind, table, opened, IsSaleOrShare);
}

bool Journal_WasVoided(uint8_t kind, uint16_t table, JournalStamp opened) {
    const auto isVoided = [](JournalEvent event) { return event == JournalEvent::SpecialBill; };
    // A voided bill alone isn't enough: one sale or share with the same opening, whether before or
    // after it, makes the answer false.
    return FindOfTable(kind, table, opened, isVoided) && !Journal_FindLastSaleOfTable(kind, table, opened);
}

bool IsSameOrPart(uint16_t bill, uint16_t other) {
    // A table fits its parts and a part its table, in either order, but two different parts of one
    // table don't fit each other.
    return bill == other || (MayBePart(bill) != MayBePart(other) && TableOfPart(bill) == TableOfPart(other));
}

bool Journal_SetPaidMark(Journal journal, const DocumentId& id, bool paid) {
    const auto document = Journal_FindDocument(journal, id);
    // The document is marked through the position of its heading. If it isn't found, nothing is
    // written and the answer is false.
    return document && Journal_MarkDocument(journal, document->Bill.JournalPosition, paid);
}

std::optional<JournalDocEntry> Journal_FindTrack(const TrackRecord& bill, Journal journal) {
    // A bill without an entry terminal is taken as one of this terminal.
    const uint8_t terminal = bill.EntryTerminal ? bill.EntryTerminal : Setup().PosNumber;
    const uint16_t table = Bill_SoldAt(bill).Number;
    const auto isIt = [&](std::span<const JournalRecord> records) {
        if (bill.Voided) // it has no document
            return EventOf(records) == JournalEvent::SpecialBill && As<JournalHeading>(records[1]).Track == table;
        const auto document = Find<JournalDocument>(records, JournalKind::Document);
        return document && document->Type == bill.DocumentType && document->Number == bill.CloseStamp &&
               document->Terminal == terminal && As<JournalHeading>(records[1]).Track == table;
    };
    const bool isNumbered =
        bill.CloseStamp && !bill.Voided; // else its time must tell, if the clock was set back or not
    return FindNewest(journal, [&](std::span<const JournalRecord> records) {
        // Only bills without a usable number are bounded by time. A numbered one is sought to the
        // journal's start, so a clock that was set back can't hide it.
        if (!isNumbered && IsBefore(records, bill)) return Match::Passed;
        return isIt(records) ? Match::Found : Match::Other;
    });
}

bool Journal_HasTrack(const TrackRecord& bill, Journal journal) { return Journal_FindTrack(bill, journal).has_value(); }

// Looks for an event from the closing of the bill onwards. The event is tested before isIt, so
// isIt may read the record at index 1 as the type belonging to that event.
template<class P> static bool HasSince(const TrackRecord& closed, Journal journal, JournalEvent event, P isIt) {
    bool found = false;
    Journal_Walk(journal, Direction::Backward, [&](uint32_t, std::span<const JournalRecord> records) {
        if (IsBefore(records, closed)) return Walk::Stop;
        found = EventOf(records) == event && isIt(records);
        return found ? Walk::Stop : Walk::Go;
    });
    return found;
}

bool Journal_HasItemsOf(const TrackRecord& table, const TrackRecord& closed, Journal journal) {
    return HasSince(closed, journal, JournalEvent::SettledCopy, [&](std::span<const JournalRecord> records) {
        const auto heading = As<JournalHeading>(records[1]);
        return heading.Track == table.Number && heading.TrackKind == table.Kind;
    });
}

bool Journal_HasCreditOf(const TrackRecord& closed, Journal journal) {
    return HasSince(closed, journal, JournalEvent::AccountOperation, [&](std::span<const JournalRecord> records) {
        // Any account operation of this customer since the closing is enough, whatever its amount.
        return As<JournalAccountOperation>(records[1]).Customer == closed.Customer;
    });
}

bool Journal_HasWinningsOf(const TrackRecord& closed, Journal journal) {
    return HasSince(closed, journal, JournalEvent::CashMovement, [&](std::span<const JournalRecord> records) {
        const auto paidOut = As<JournalCashMovement>(records[1]);
        // Operator and amount must both be equal; a payout of another sum doesn't count.
        return paidOut.Code == closed.CurrentOperator && paidOut.Amount == closed.ExcludedPayments;
    });
}
