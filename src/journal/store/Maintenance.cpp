/*
 * Looks after whole journals and alters single records in their place. The functions given a
 * Journal take JournalLock themselves, the marking ones inside Journal_Edit; those given a Path
 * leave locking to their caller. Reading goes through JournalView, which hands out whole
 * transactions. Journal_RepairCopy works on the raw bytes instead, since it has to get past
 * damage, and lets Journal_Resync find where whole records begin again.
 */
#include "journal/store/Maintenance.h"
#include "data/system/SetupRecord.h"

namespace {

constexpr uint32_t UsualTransaction = 17 * sizeof(JournalRecord), Reserve = 100; // transactions

} // namespace

bool Journal_CreateFile(Journal journal) {
    const Held held(JournalLock);
    return Journal_Create(held, journal);
}

bool Journal_IsEmpty(Journal journal) {
    const Held held(JournalLock);
    return JournalView(Journal_Path(journal)).Count() == 0;
}

// Counts in transactions of 17 records and warns when fewer than 100 would still fit: with a
// Capacity of 1000, 900 of them give false and 901 give true. A file that can't be opened or read
// counts as not nearly full.
bool Journal_IsNearlyFull(const Path& path) {
    JournalHeader header;
    _CFile file;
    uint64_t size;
    if (!file.Open(path, ReadOnly | ShareAll) || !file.ReadExact(RoomOf(header)) || !file.GetSize(size)) return false;
    // The header was read, so size is at least its length and the unsigned difference can't wrap.
    return (size - sizeof header) / UsualTransaction + Reserve > header.Capacity;
}

void Journal_CheckFull() {
    const Held held(JournalLock);
    if (Setup().TrainingJournal) JournalIsNearlyFull.Training = Journal_IsNearlyFull(Journal_Path(Journal::Training));
    if (Setup().JournalKind != JournalType::None)
        JournalIsNearlyFull.Main = Journal_IsNearlyFull(Journal_Path(Journal::Main));
}

bool Journal_MarkDocument(Journal journal, uint32_t heading, bool mark) {
    return Journal_Edit<JournalHeading>(journal, heading, [mark](JournalHeading& record) {
        // Set before the kind is tested; Journal_Edit works on a copy and drops it when this
        // answers false.
        record.Marked = mark;
        return record.Kind == JournalKind::TableBill || record.Kind == JournalKind::CounterBill;
    });
}

bool Journal_MarkDocumentCancelled(Journal journal, uint32_t closing, uint8_t reason) {
    return Journal_Edit<JournalClosing>(journal, closing, [reason](JournalClosing& record) {
        record.Event = static_cast<uint8_t>(JournalEvent::CancelledBill);
        // MovedBill sets Moved and leaves VoidReason 0; a reason of 3 clears Moved and is stored
        // as 3.
        record.Moved = reason == MovedBill;
        record.VoidReason = reason == MovedBill ? 0 : reason;
        return record.Kind == JournalKind::Closing;
    });
}

bool Journal_SetDocumentFlag(Journal journal, uint32_t closing, bool printed) {
    return Journal_Edit<JournalClosing>(journal, closing, [printed](JournalClosing& record) {
        record.DocumentPrinted = printed;
        return record.Kind == JournalKind::Closing;
    });
}

std::vector<JournalRecord> Journal_ReadTransaction(Journal journal, uint32_t opening) {
    const Held held(JournalLock);
    uint32_t first = opening;
    auto records = JournalView(Journal_Path(journal)).TransactionFrom(first);
    // TransactionFrom moves first on to the next whole transaction, so another number means that
    // none begins at opening.
    if (records.empty() || first != opening) return {};
    records.erase(records.begin());
    return records;
}

bool Journal_Walk(Journal journal, Direction direction, const JournalVisitor& visit) {
    // The temporary lock lives until the call has returned, so visit runs with JournalLock held.
    return Journal_Walk(Held(JournalLock), Journal_Path(journal), direction, visit);
}

bool Journal_Walk(const Held&, const Path& path, Direction direction, const JournalVisitor& visit) {
    if (!File_Exists(path)) return false;
    JournalView reader(path);
    const bool forward = direction == Direction::Forward;
    for (uint32_t n = forward ? 1 : reader.Count();;) {
        const auto records = forward ? reader.TransactionFrom(n) : reader.TransactionBefore(n);
        const uint32_t count = static_cast<uint32_t>(records.size());
        // Going backward, n is the last record: 5 records ending at 20 began at 16, and the search
        // goes on at 15. Forward from 16 it goes on at 21.
        if (count == 0 || visit(forward ? n : n + 1 - count, records) == Walk::Stop) return true;
        n = forward ? n + count : n - count;
    }
}

bool Journal_RepairCopy(const Path& target, const Path& source) {
    const auto journal = File_Read(source);
    if (!journal || journal->size() < sizeof(JournalHeader)) return false;
    Buffer good(journal->begin(), journal->begin() + sizeof(JournalHeader));
    std::vector<JournalRecord> transaction;
    const auto keep = [&] {
        const Bytes bytes = ArrayBytes(transaction);
        good.insert(good.end(), bytes.begin(), bytes.end());
        transaction.clear();
    };
    bool isComplete = true;
    for (Bytes rest = Bytes(*journal).subspan(sizeof(JournalHeader)); rest.size() >= sizeof(JournalRecord);) {
        JournalRecord record;
        std::copy_n(rest.begin(), sizeof record, RoomOf(record).begin());
        if (Journal_IsWhole(record)) {
            transaction.push_back(record);
            if (record.Kind == JournalKind::Closing) keep();
            rest = rest.subspan(sizeof record);
            continue;
        }
        // The whole records before the damage go too, as their transaction has lost a part.
        transaction.clear();
        const auto skipped = Journal_Resync(rest.subspan(1));
        isComplete = skipped.has_value();
        if (!isComplete) break;
        // The search began one byte past the refused record: an opening found at 39 moves rest by
        // 40.
        rest = rest.subspan(1 + *skipped);
    }
    keep(); // a last transaction that only lacks its end
    return File_Replace(target, good) && isComplete;
}

// Tries every byte, since damage may have shifted the records. The first byte of a record is its
// kind, which rules out a place before a record is copied and its checksum worked out.
std::optional<size_t> Journal_Resync(Bytes damaged) {
    for (size_t at = 0; at + sizeof(JournalRecord) <= damaged.size(); at++) {
        JournalRecord record;
        if (damaged[at] != static_cast<uint8_t>(JournalKind::Opening)) continue;
        std::copy_n(damaged.begin() + static_cast<ptrdiff_t>(at), sizeof record, RoomOf(record).begin());
        // A Crc of 0 proves too little here, so such a record is passed over even if its checksum
        // fits.
        if (record.Crc != 0 && Journal_IsWhole(record)) return at;
    }
    return {};
}
