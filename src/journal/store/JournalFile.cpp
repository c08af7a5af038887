/*
 * Keeps each journal as a file of one header and records of equal size, counted from 1, and puts
 * it in order after a power cut. Transactions are appended at the end; a single record is changed
 * in place through a log that can be repeated. JournalView finds transactions by their opening and
 * closing records. The next transaction number is kept in memory, and 0 makes Journal_NextNumber
 * repair the file and work it out again, so it must have succeeded before anything is appended.
 * This state is shared, which is why the functions that change it ask for the lock as Held.
 */
#include "journal/store/JournalFile.h"
#include "core/store/PageStore.h"
#include "core/store/WriteLog.h"
#include "data/system/SetupRecord.h"
#include "platform/BoardTraits.h"
#include "platform/Network.h"

namespace {

constexpr uint32_t HeaderSize = sizeof(JournalHeader), RecordSize = sizeof(JournalRecord);
constexpr uint32_t MostTorn = 2000; // records of one transaction; more than that isn't one that a power cut tore

// Record 1 lies right behind the header. With a header of 64 bytes and records of 32, record 3
// would begin at 128. For one past the last record, this is the size of the whole file.
uint32_t PlaceOf(uint32_t n) { return HeaderSize + RecordSize * (n - 1); }

struct JournalState {
    uint32_t NextNumber = 0; // 0: not known yet
};
JournalState States[2];
JournalState& StateOf(Journal journal) { return States[journal == Journal::Main ? 0 : 1]; }

// A changed record goes there first: the change is repeated if a power cut tears it.
Path ChangesOf(const Path& journal) { return journal + ".chg"; }

bool WriteAt(const Path& path, uint32_t at, Bytes bytes) {
    _CFile file;
    // The flush belongs to the success: the log may be closed only once the change is on the disk.
    return file.Open(path, ShareAll) && file.Seek(at) && file.Write(bytes) && file.Flush();
}

bool RepeatChanges(const Path& path) {
    if (!Disk_Look(ChangesOf(path).View())) return true;
    WriteLog changes;
    const auto torn = changes.Open(ChangesOf(path));
    if (!torn) return false;
    for (const StoreWrite& change : *torn) {
        // Leaves before the log is closed, so that the changes can be tried again. Repeating those
        // already made does no harm, as the same bytes go to the same places.
        if (!WriteAt(path, change.At, change.Data)) return false;
    }
    return changes.Close();
}

bool CutTo(const Path& path, uint32_t records) {
    const int64_t size = PlaceOf(records + 1);
    if (File_GetSize(path) == size) return true;
    const int file = TheDisk().Open(path.View(), ShareAll);
    if (file == -1) return false;
    const bool cut = TheDisk().Cut(file, size) == 0 && TheDisk().Flush(file) == 0;
    TheDisk().Close(file);
    return cut;
}

// Whole records behind the last closing may be a sale whose closing was damaged later. They go into the day's archive.
void KeepCutOff(const Path& path, JournalView& reader, uint32_t end) {
    std::vector<JournalRecord> rest(reader.Count() - end);
    // If not one record is whole, there is nothing worth keeping.
    if (rest.empty() || !reader.Read(end + 1, rest) || std::ranges::none_of(rest, Journal_IsWhole)) return;
    File_Append(path + ".bad", {reinterpret_cast<const uint8_t*>(rest.data()), rest.size() * RecordSize});
}

// Cuts off what a power cut left of the last transaction, and gives the number of the next one.
std::optional<uint32_t> Recover(const Path& path) {
    if (!RepeatChanges(path)) return {};
    JournalView reader(path);
    uint32_t end = reader.Count();
    // Moves end back to the closing it finds, or to 0 if there is none. What lies between end and
    // the count is the torn rest.
    const auto last = reader.TransactionBefore(end);
    if (reader.HasFailed()) { // what can't be read now is no reason to cut it off
        File_Read(path);      // if that fails, too, the next start puts it aside
        return {};
    }
    const bool isTorn = reader.Count() - end <= MostTorn;
    if (isTorn) KeepCutOff(path, reader, end);
    // With the last closing at 500 and 512 records, 12 are cut off. With 9000 records the rest is
    // too long to be torn and stays; the cut then removes only a part of a record at the very end.
    if (!CutTo(path, isTorn ? end : reader.Count())) return {};
    // After transaction 417 the next is 418.
    return last.empty() ? 1 : As<JournalClosing>(last.back()).Number + 1;
}

} // namespace

Path Journal_Path(Journal journal) { return PageStore_Path(static_cast<uint8_t>(journal)); }

bool Journal_IsWhole(const JournalRecord& record) { return Record_Crc(record) == record.Crc; }
// Must follow the last change to a record, or Journal_IsWhole will reject it.
void Journal_Seal(JournalRecord& record) { record.Crc = Record_Crc(record); }

JournalView::JournalView(const Path& path) {
    uint64_t size = 0;
    Failed = !File.Open(path, ReadOnly | ShareAll) || !File.GetSize(size);
    // Counts whole records at the time of opening. Those appended later aren't seen by this view.
    if (size > HeaderSize) Records = static_cast<uint32_t>((size - HeaderSize) / RecordSize);
}

bool JournalView::Read(uint32_t first, std::span<JournalRecord> records) {
    // With 10 records, reading 2 from 9 gives 11 and just passes. A request out of range isn't
    // marked as a failure, since Recover takes that mark to mean that the disk couldn't be read.
    if (first < 1 || first + records.size() > Records + size_t(1)) return false;
    const Room room(reinterpret_cast<uint8_t*>(records.data()), records.size_bytes());
    const bool done = File.Seek(PlaceOf(first)) && File.ReadExact(room);
    Failed |= !done;
    return done;
}

std::optional<JournalRecord> JournalView::Read(uint32_t n) {
    JournalRecord record;
    if (!Read(n, {&record, 1})) return {};
    return record;
}

std::vector<JournalRecord> JournalView::TransactionBefore(uint32_t& last) {
    for (; last > 0; last--) {
        const auto closing = Read(last);
        if (!closing || closing->Kind != JournalKind::Closing || !Journal_IsWhole(*closing)) continue;
        const uint32_t count = As<JournalClosing>(*closing).Count;
        // The count leaves out the closing itself: one at 20 with a count of 5 begins at 15 and
        // makes six records. A count as large as last would begin before record 1.
        if (count == 0 || count >= last) continue;
        std::vector<JournalRecord> records(count + 1);
        if (Read(last - count, records) && records.front().Kind == JournalKind::Opening) return records;
    }
    return {};
}

std::vector<JournalRecord> JournalView::TransactionFrom(uint32_t& first) {
    std::vector<JournalRecord> records;
    for (uint32_t n = first; n <= Records; n++) {
        const auto record = Read(n);
        if (!record) break;
        // An opening found before any closing means that the transaction before it was never
        // finished, so its records are dropped and first moves here.
        if (record->Kind == JournalKind::Opening && Journal_IsWhole(*record)) {
            records.clear();
            first = n;
        } else if (records.empty()) {
            continue; // what is left of a damaged one
        }
        records.push_back(*record);
        if (record->Kind == JournalKind::Closing) return records;
    }
    return {};
}

void Journal_LookAnew(const Held&, Journal journal) { StateOf(journal).NextNumber = 0; }

bool Journal_Create(const Held& held, Journal journal) {
    JournalHeader header{};
    Stringx("03.33.109NF").CopyTo(header.Release);
    header.Terminal = Setup().PosNumber;
    header.Version = 1;
    header.Capacity = 10000;
    header.Board = Board_GetType();
    std::string address = Network_Adapter().value_or(NetworkAdapter()).Mac;
    std::erase(address, '-');
    address.copy(header.Mac, sizeof header.Mac);
    // Comes last, since the checksum has to cover the fields filled above.
    header.Crc = Record_Crc(header);

    Journal_LookAnew(held, journal);
    const Path path = Journal_Path(journal);
    File_Delete(ChangesOf(path)); // they were meant for the old one
    return File_Replace(path, BytesOf(header));
}

std::optional<uint32_t> Journal_NextNumber(const Held& held, Journal journal) {
    JournalState& state = StateOf(journal);
    const Path path = Journal_Path(journal);
    if (state.NextNumber == 0) {
        // A file too short for its header holds no records, so it is made anew like a missing one.
        const auto file = Disk_Look(path.View());
        if ((!file || file->Size < HeaderSize) && !Journal_Create(held, journal)) return {};
        // A failed repair leaves 0 here, and the next call tries again.
        state.NextNumber = Recover(path).value_or(0);
    }
    if (state.NextNumber == 0) return {};
    return state.NextNumber;
}

bool Journal_Append(const Held&, Journal journal, Bytes transaction) {
    JournalState& state = StateOf(journal);
    const bool written = File_Append(Journal_Path(journal), transaction);
    state.NextNumber = written ? state.NextNumber + 1 : 0; // after a failure the file is looked through again
    return written;
}

bool Journal_Rewrite(const Held& held, Journal journal, uint32_t n, const JournalRecord& record) {
    // Makes sure the journal has been repaired since the start, so a change left in the log is
    // repeated before a new one is logged.
    if (!Journal_NextNumber(held, journal)) return false;
    const Path path = Journal_Path(journal);
    const StoreWrite change{PlaceOf(n), Buffer(BytesOf(record).begin(), BytesOf(record).end())};
    WriteLog changes;
    // The order protects the record: the change is logged, then written, and only then is the log
    // closed. A cut in between leaves the log for RepeatChanges. The record is written as it
    // comes, so the caller must have sealed it.
    return changes.Open(ChangesOf(path)) && changes.Add({&change, 1}) && WriteAt(path, change.At, change.Data) &&
           changes.Close();
}
